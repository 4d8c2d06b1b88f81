#include "datacenter/BarFolding.h"

#include <algorithm>
#include <cmath>

#include "datacenter/TradingTimes.h"
#include "foundation/Texts.h"

namespace datacenter {

using foundation::Sec1900ToDayNumber;

bool FoldBar(const TCodeHandler& codes, const TDataID& period, std::vector<TKLineBar>& folded,
             const TKLineBar& bar, TFoldTotals& totals) {
    const TFoldTotals more{double(bar.Average) * bar.Volume, ReadAmount(bar.Amount)};
    const TBarMatch match =
        IsSameKLineBar(codes, period, folded.empty() ? bar.Time : folded.back().Time, bar.Time);
    if (folded.empty() || !match.Same) {
        folded.push_back(bar);
        if (match.Start) folded.back().Time = match.Start;
        totals = more;
        return true;
    }
    TKLineBar& whole = folded.back();
    whole.High = std::max(whole.High, bar.High);
    whole.Low = std::min(whole.Low, bar.Low);
    whole.Close = bar.Close;
    whole.OpenInterest = bar.OpenInterest;
    whole.Settlement = bar.Settlement;
    whole.Volume += bar.Volume;
    totals.Turnover += more.Turnover;
    totals.Amount += more.Amount;
    whole.Average = whole.Volume ? qint32(std::lround(totals.Turnover / whole.Volume)) : bar.Average;
    whole.Amount = StoreAmount(totals.Amount);
    return false;
}

std::vector<TKLineBar> FoldBars(const TCodeHandler& codes, const TDataID& period,
                                std::span<const TKLineBar> bars) {
    std::vector<TKLineBar> folded;
    TFoldTotals totals;
    for (const TKLineBar& bar : bars)
        FoldBar(codes, period, folded, bar, totals);
    return folded;
}

void TFoldedBars::Fold(const TCodeHandler& codes, const TDataID& period, std::span<const TKLineBar> base) {
    period_ = period;
    bars_.clear();
    FoldFrom(codes, base, 0);
}

int TFoldedBars::FoldEnd(const TCodeHandler& codes, std::span<const TKLineBar> base) {
    const size_t before = bars_.size();
    if (bars_.empty()) {
        FoldFrom(codes, base, 0);
        return static_cast<int>(bars_.size());
    }
    bars_.pop_back();
    FoldFrom(codes, base, lastBegin_);
    return static_cast<int>(bars_.size() - before) + 1;
}

void TFoldedBars::FoldFrom(const TCodeHandler& codes, std::span<const TKLineBar> base, size_t position) {
    if (IsBasePeriod(period_)) {
        bars_.insert(bars_.end(), base.begin() + position, base.end());
        lastBegin_ = base.empty() ? 0 : base.size() - 1;
        return;
    }
    TFoldTotals totals;
    for (; position < base.size(); ++position)
        if (FoldBar(codes, period_, bars_, base[position], totals)) lastBegin_ = position;
}

bool IsBasePeriod(const TDataID& period) {
    return period.Kind <= EPeriodKind::Day && period.Multiplier <= 1;
}

TDataID BasePeriod(const TDataID& period) {
    return {period.Code, std::min(period.Kind, EPeriodKind::Day), 1};
}

qint32 AmountOf(double turnover, int priceDecimals) {
    return StoreAmount(qint64(turnover / foundation::PowerOf10(priceDecimals)));
}

std::vector<TKLineBar> MakeSecondBars(std::span<const TTickRecord> ticks, int priceDecimals) {
    std::vector<TKLineBar> bars;
    if (ticks.empty()) return bars;
    // The first record only gives the volume before the second: it is the day's header, or a trade whose own
    // volume is unknown.
    quint32 before = ticks.front().Volume;
    quint32 day = Sec1900ToDayNumber(ticks.front().Time);
    double turnover = 0;
    const bool hasVolumes =
        std::ranges::any_of(ticks, [](const TTickRecord& tick) { return tick.Volume > 0; });
    for (const TTickRecord& tick : ticks.subspan(1)) {
        if (const quint32 itsDay = Sec1900ToDayNumber(tick.Time); itsDay != day) {
            day = itsDay;
            before = 0;
        }
        const quint32 traded = tick.Volume > before ? tick.Volume - before : 0;
        before = std::max(before, tick.Volume);
        if (hasVolumes && tick.Volume == 0) continue;  // the header of another day
        if (bars.empty() || bars.back().Time != tick.Time) {
            TKLineBar bar;
            bar.Time = tick.Time;
            bar.Open = bar.High = bar.Low = tick.Last;
            bars.push_back(bar);
            turnover = 0;
        }
        TKLineBar& bar = bars.back();
        bar.High = std::max(bar.High, tick.Last);
        bar.Low = std::min(bar.Low, tick.Last);
        bar.Close = tick.Last;
        bar.OpenInterest = static_cast<quint32>(tick.OpenInterest);
        bar.Volume += traded;
        turnover += double(tick.Last) * traded;
        bar.Amount = AmountOf(turnover, priceDecimals);
        bar.Average = bar.Volume ? qint32(std::floor(turnover / bar.Volume)) : tick.Last;
    }
    return bars;
}

}  // namespace datacenter
