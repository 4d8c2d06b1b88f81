#include "datacenter/LiveBars.h"

#include <algorithm>
#include <cmath>

#include "datacenter/BarFolding.h"
#include "datacenter/SessionAxis.h"
#include "datacenter/TradingTimes.h"

namespace datacenter {

using foundation::TSec1900;

void TLiveBars::Start(const TDataID& base, const std::vector<TKLineBar>& bars, quint32 heldVolume,
                      const TQuoteRecord& now) {
    base_ = base;
    times_ = {};
    codes_.GetProductTradeTime(base.Code, times_);
    held_.Day = GetTradingDayOf(times_, bars.empty() ? now.Time : bars.back().Time);
    held_.Volume = heldVolume;
    turnover_ = bars.empty() ? 0 : double(bars.back().Average) * bars.back().Volume;
    if (now.Volume && GetTradingDayOf(times_, now.Time) == held_.Day)
        held_.Amount = qint64(double(ReadAmount(now.Amount)) * heldVolume / now.Volume);
}

quint32 TLiveBars::HeldVolume(const TQuoteCode& code, const std::vector<TKLineBar>& bars,
                              const TQuoteRecord& asked, const TQuoteRecord& now) const {
    if (bars.empty()) return asked.Volume;  // all volume so far counts as known, not as a new trade
    TProductTradeTime times;
    codes_.GetProductTradeTime(code, times);
    const TSec1900 day = GetTradingDayOf(times, bars.back().Time);
    const auto volumeOf = [&](const TQuoteRecord& quote) {
        return GetTradingDayOf(times, quote.Time) == day ? quote.Volume : 0;
    };
    quint32 held = 0;
    auto bar = bars.rbegin();
    for (; bar != bars.rend() && GetTradingDayOf(times, bar->Time) == day; ++bar)
        held += bar->Volume;
    // The bars may begin after the day's first trade, or the exchange may count volumes differently.
    const bool isWhole = bar != bars.rend();
    return isWhole && held >= volumeOf(asked) ? held : std::max(held, volumeOf(now));
}

TKLineBar& TLiveBars::BarOf(std::vector<TKLineBar>& bars, const TQuoteRecord& quote) {
    const TBarMatch match =
        IsSameKLineBar(codes_, base_, bars.empty() ? quote.Time : bars.back().Time, quote.Time);
    if (bars.empty() || (!match.Same && quote.Time > bars.back().Time)) {
        TKLineBar bar;
        bar.Time = match.Start ? match.Start : quote.Time;
        bar.Open = bar.High = bar.Low = quote.Last;
        bars.push_back(bar);
        turnover_ = 0;
    }
    return bars.back();
}

bool TLiveBars::Take(std::vector<TKLineBar>& bars, const TQuoteRecord& quote) {
    const auto has = [this](int field, qint32 price) { return codes_.HasPrice(base_.Code, field, price); };
    if (quote.Time == 0 || !has(FieldLast, quote.Last)) return false;
    const TSec1900 day = GetTradingDayOf(times_, quote.Time);
    if (day < held_.Day) return false;
    if (day > held_.Day) held_ = {day};

    if (quote.Volume < held_.Volume) {
        // A smaller volume means that the quote is older than the loaded bars. But if it belongs to a later
        // bar, the exchange counts volumes differently.
        if (bars.empty() || quote.Time <= bars.back().Time ||
            IsSameKLineBar(codes_, base_, bars.back().Time, quote.Time).Same)
            return false;
        held_.Volume = quote.Volume - std::min<quint32>(quote.LastVolume, quote.Volume);
    }
    const quint32 traded = quote.Volume - held_.Volume;
    if (traded == 0 && !bars.empty() && bars.back().Close == quote.Last) return false;

    TKLineBar& bar = BarOf(bars, quote);
    bar.High = std::max(bar.High, quote.Last);
    bar.Low = std::min(bar.Low, quote.Last);
    bar.Close = quote.Last;
    bar.OpenInterest = quote.OpenInterest;
    if (base_.Kind == EPeriodKind::Day) {
        if (has(FieldOpen, quote.Open)) bar.Open = quote.Open;
        if (has(FieldHigh, quote.High)) bar.High = std::max(bar.High, quote.High);
        if (has(FieldLow, quote.Low)) bar.Low = std::min(bar.Low, quote.Low);
        bar.Volume = quote.Volume;
        bar.Amount = quote.Amount;
        bar.Average = bar.Settlement = has(FieldAverage, quote.Average) ? quote.Average : quote.Last;
    } else {
        bar.Volume += traded;
        turnover_ += double(quote.Last) * traded;
        bar.Amount = base_.Kind == EPeriodKind::Ticks
                         ? AmountOf(turnover_, codes_.GetPriceDecimals(base_.Code))
                         : StoreAmount(ReadAmount(bar.Amount) + ReadAmount(quote.Amount) - held_.Amount);
        bar.Average = bar.Volume ? qint32(std::floor(turnover_ / bar.Volume)) : quote.Last;
    }
    held_ = {day, quote.Volume, ReadAmount(quote.Amount)};
    return true;
}

}  // namespace datacenter
