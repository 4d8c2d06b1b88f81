#include "standin/MarketFormula.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>

#include "datacenter/TradingTimes.h"

namespace standin {

using datacenter::EPeriodKind;
using datacenter::TKLineBar;
using datacenter::TMinuteRecord;
using datacenter::TQuoteRecord;
using datacenter::TTickRecord;
using foundation::Sec1900ToDayNumber;
using foundation::SecondsPerDay;

namespace {

constexpr int TradesPerMinute = 6;
constexpr int SecondsPerTrade = 60 / TradesPerMinute;
constexpr int Levels = 5;
constexpr quint32 StockTurnoverBase = 1000000;

/// Goes down from n to 0 and up again.
constexpr int Triangle(int x, int n) {
    return std::abs(x % (2 * n) - n);
}

/// Prices and volumes repeat every hour of trading, and all days and codes share 5 x 9 such hours. So the
/// sums over any part of a day come from a small table.
constexpr int PatternTrades = 60 * TradesPerMinute;

class TPattern {
public:
    struct TSums {
        quint32 Volume = 0, AtAsk = 0, AtBid = 0;
        quint32 Weighted = 0;  // steps times volume
        int High = 0, Low = 0;
    };

    static const TPattern& Of(int day, int code) {
        static const std::vector<TPattern> all = [] {
            std::vector<TPattern> patterns;
            for (int i = 0; i < 45; ++i)
                patterns.push_back(TPattern(i / 9, i % 9));
            return patterns;
        }();
        return all[(7 * day + code) % 5 * 9 + (day + code) % 9];
    }

    int Steps(int trade) const { return steps_[trade % PatternTrades]; }
    quint32 Volume(int trade) const { return volumes_[trade % PatternTrades]; }
    /// Over the first `count` trades, at most one hour of them.
    const TSums& Sum(int count) const { return sums_[count]; }

private:
    TPattern(int pricePhase, int volumePhase) {
        sums_[0] = {0, 0, 0, 0, INT_MIN, INT_MAX};
        for (int i = 0; i < PatternTrades; ++i) {
            const int minute = i / TradesPerMinute, j = i % TradesPerMinute;
            steps_[i] = Triangle(minute, 30) + (pricePhase + 5 * minute + 3 * j) % 5;
            volumes_[i] = 1 + (volumePhase + 3 * minute + 5 * j) % 9;
            TSums sum = sums_[i];
            sum.Volume += volumes_[i];
            if (j % 3 == 0) sum.AtAsk += volumes_[i];
            if (j % 3 == 1) sum.AtBid += volumes_[i];
            sum.Weighted += steps_[i] * volumes_[i];
            sum.High = std::max(sum.High, steps_[i]);
            sum.Low = std::min(sum.Low, steps_[i]);
            sums_[i + 1] = sum;
        }
    }

    std::array<int, PatternTrades> steps_;
    std::array<quint32, PatternTrades> volumes_;
    std::array<TSums, PatternTrades + 1> sums_;
};

}  // namespace

TMarketFormula::TMarketFormula(const TInstrument& instrument, const datacenter::TProductTradeTime& times)
    : instrument_(instrument), times_(times) {
    for (int i = 0; i < instrument.Record.Decimals; ++i)
        amountUnit_ *= 10;
}

TSec1900 TMarketFormula::ToMarketTime(TSec1900 utc) const {
    return utc + times_.Timezone * 3600;
}

TSec1900 TMarketFormula::TradingDay(TSec1900 now) const {
    return datacenter::AdjustToTradingDay(times_, now, 1);
}

TSec1900 TMarketFormula::TradingDayBefore(TSec1900 day) const {
    return TradingDay(day - SecondsPerDay);
}

TSec1900 TMarketFormula::LatestDayWithTrades(TSec1900 now) const {
    const TSec1900 day = TradingDay(now);
    return TradeCount(day, now) > 0 ? day : TradingDayBefore(day);
}

bool TMarketFormula::IsJoinedMonday(TSec1900 day) const {
    return times_.TradeJoint && foundation::DayOfWeek(day) == 1;
}

TMarketFormula::TSessions TMarketFormula::SessionsOf(TSec1900 day) const {
    TSessions sessions = times_.Sessions;
    if (times_.TradeJoint && foundation::DayOfWeek(day) == 6) return {sessions[0]};
    if (IsJoinedMonday(day)) sessions[0] = {};
    return sessions;
}

TSec1900 TMarketFormula::SettledDayBefore(TSec1900 day) const {
    TSec1900 before = TradingDayBefore(day);
    const auto isPart = [&] { return IsJoinedMonday(day) && foundation::DayOfWeek(before) == 6; };
    for (int i = 0; i < 7 && (isPart() || MinutesPerDay(before) == 0); ++i)
        before = TradingDayBefore(before);
    return before;
}

int TMarketFormula::MinutesPerDay(TSec1900 day) const {
    int minutes = 0;
    for (const auto& session : SessionsOf(day))
        minutes += std::max(0, session.Stop - session.Start);
    return minutes;
}

TSec1900 TMarketFormula::ClockOfMinute(TSec1900 day, int minute) const {
    for (const auto& session : SessionsOf(day)) {
        const int length = std::max(0, session.Stop - session.Start);
        if (minute < length) return (session.Start + minute) * 60;
        minute -= length;
    }
    return 0;
}

int TMarketFormula::TradeCount(TSec1900 day, TSec1900 now) const {
    if (now < day) return 0;
    const int second = static_cast<int>(std::min(now - day, SecondsPerDay));
    int trades = 0;
    for (const auto& session : SessionsOf(day)) {
        if (session.Stop <= session.Start || second < session.Start * 60) continue;
        trades += std::min((second - session.Start * 60) / SecondsPerTrade + 1,
                           (session.Stop - session.Start) * TradesPerMinute);
    }
    return trades;
}

quint8 TMarketFormula::State(TSec1900 day, TSec1900 now) const {
    const int trades = TradeCount(day, now);
    if (trades == 0) return 0;
    if (now < Trade(day, trades - 1).Time + SecondsPerTrade) return 1;
    return trades < MinutesPerDay(day) * TradesPerMinute ? 2 : 3;
}

qint32 TMarketFormula::DayPrice(TSec1900 day) const {
    return instrument_.BasePrice +
           instrument_.PriceStep * 4 * Triangle(static_cast<int>(Sec1900ToDayNumber(day)), 15);
}

TTrade TMarketFormula::Trade(TSec1900 day, int index) const {
    const int dayNumber = static_cast<int>(Sec1900ToDayNumber(day));
    const int minute = index / TradesPerMinute, j = index % TradesPerMinute;
    const TPattern& pattern = TPattern::Of(dayNumber, instrument_.Record.LocalIndex);
    const qint32 step = instrument_.PriceStep;

    TTrade trade;
    trade.Time = day + ClockOfMinute(day, minute) + j * SecondsPerTrade;
    trade.Price = DayPrice(day) + step * pattern.Steps(index);
    trade.Volume = pattern.Volume(index);
    if (instrument_.Server != datacenter::EServerKind::Stock)
        trade.OpenInterest = instrument_.OpenInterest + 20 * Triangle(dayNumber, 15) + Triangle(minute, 30);
    trade.Bid = j % 3 == 1 ? trade.Price : trade.Price - step;
    trade.Ask = j % 3 == 0 ? trade.Price : trade.Price + step;
    return trade;
}

TMarketFormula::TSums TMarketFormula::Sum(TSec1900 day, int count) const {
    const auto& pattern =
        TPattern::Of(static_cast<int>(Sec1900ToDayNumber(day)), instrument_.Record.LocalIndex);
    const TPattern::TSums &hour = pattern.Sum(PatternTrades), &rest = pattern.Sum(count % PatternTrades);
    const quint32 hours = count / PatternTrades;
    TSums sums{hours * hour.Volume + rest.Volume, hours * hour.AtAsk + rest.AtAsk,
               hours * hour.AtBid + rest.AtBid};
    sums.Turnover = qint64(DayPrice(day)) * sums.Volume +
                    qint64(instrument_.PriceStep) * (hours * hour.Weighted + rest.Weighted);
    return sums;
}

TMarketFormula::TSums TMarketFormula::NightBefore(TSec1900 day) const {
    if (!IsJoinedMonday(day)) return {};
    const TSec1900 saturday = day - 2 * SecondsPerDay;
    if (TradingDay(saturday) != saturday) return {};
    return Sum(saturday, MinutesPerDay(saturday) * TradesPerMinute);
}

qint32 TMarketFormula::AveragePrice(TSec1900 day, int count) const {
    const TSums sums = Sum(day, count), night = NightBefore(day);
    const quint32 volume = sums.Volume + night.Volume;
    return volume == 0 ? 0 : static_cast<qint32>((sums.Turnover + night.Turnover) / volume);
}

TKLineBar TMarketFormula::Bar(TSec1900 day, int from, int to) const {
    const TTrade first = Trade(day, from), last = Trade(day, to - 1);
    const TSums before = Sum(day, from), after = Sum(day, to);
    const auto& pattern =
        TPattern::Of(static_cast<int>(Sec1900ToDayNumber(day)), instrument_.Record.LocalIndex);
    // No pattern is left out after an hour of trades; from the start of the day its sums know the answer.
    const int span = std::min(to - from, PatternTrades);
    int high = pattern.Sum(span).High, low = pattern.Sum(span).Low;
    if (from > 0) {
        high = low = pattern.Steps(from);
        for (int i = from + 1; i < from + span; ++i) {
            high = std::max(high, pattern.Steps(i));
            low = std::min(low, pattern.Steps(i));
        }
    }

    TKLineBar bar;
    bar.Time = first.Time;
    bar.Open = first.Price;
    bar.High = DayPrice(day) + instrument_.PriceStep * high;
    bar.Low = DayPrice(day) + instrument_.PriceStep * low;
    bar.Close = last.Price;
    bar.OpenInterest = last.OpenInterest;
    bar.Volume = after.Volume - before.Volume;
    bar.Amount = static_cast<qint32>((after.Turnover - before.Turnover) / amountUnit_);
    bar.Average = static_cast<qint32>((after.Turnover - before.Turnover) / bar.Volume);
    return bar;
}

TQuoteRecord TMarketFormula::Quote(TSec1900 now) const {
    const TSec1900 day = TradingDay(now), dayBefore = SettledDayBefore(day);
    const int fullDay = MinutesPerDay(dayBefore) * TradesPerMinute, trades = TradeCount(day, now);
    TQuoteRecord quote;
    quote.LocalIndex = instrument_.Record.LocalIndex;
    if (fullDay == 0) return quote;

    const TTrade lastBefore = Trade(dayBefore, fullDay - 1);
    quote.State = State(day, now);
    quote.PrevClose = lastBefore.Price;
    quote.PrevOpenInterest = quote.OpenInterest = lastBefore.OpenInterest;
    quote.PrevSettlement = AveragePrice(dayBefore, fullDay);
    quote.LimitUp = quote.PrevSettlement + quote.PrevSettlement / 10;
    quote.LimitDown = quote.PrevSettlement - quote.PrevSettlement / 10;
    if (instrument_.Server == datacenter::EServerKind::Stock)
        quote.TurnoverBase1 = quote.TurnoverBase2 = StockTurnoverBase;
    const bool hasNight = NightBefore(day).Volume > 0;
    const TQuoteRecord night = hasNight ? Quote(day - SecondsPerDay - 1) : TQuoteRecord();
    if (trades == 0) return hasNight ? night : quote;

    const TTrade last = Trade(day, trades - 1);
    const TKLineBar bar = Bar(day, 0, trades);
    const TSums sums = Sum(day, trades);
    const quint32 before = trades > 1 ? Trade(day, trades - 2).OpenInterest : quote.PrevOpenInterest;
    quote.Time = last.Time;
    quote.Open = bar.Open;
    quote.High = bar.High;
    quote.Low = bar.Low;
    quote.Last = bar.Close;
    quote.Volume = bar.Volume;
    quote.Amount = bar.Amount;
    quote.Average = bar.Average;
    quote.OpenInterest = bar.OpenInterest;
    quote.OpenInterestChange = static_cast<qint16>(last.OpenInterest - before);
    quote.LastVolume = static_cast<quint16>(last.Volume);
    // What was traded between bid and ask is shared out; the odd piece counts as inner.
    quote.OuterVolume = sums.AtAsk + (sums.Volume - sums.AtAsk - sums.AtBid) / 2;
    quote.InnerVolume = sums.Volume - quote.OuterVolume;
    if (hasNight) {
        quote.Open = night.Open;
        quote.High = std::max(quote.High, night.High);
        quote.Low = std::min(quote.Low, night.Low);
        quote.Volume += night.Volume;
        quote.Amount += night.Amount;
        quote.Average = AveragePrice(day, trades);
        quote.OuterVolume += night.OuterVolume;
        quote.InnerVolume += night.InnerVolume;
    }
    for (int level = 0; level < Levels; ++level) {
        const quint32 pieces = 10 * (level + 1);
        quote.Bid[level] = {last.Bid - level * instrument_.PriceStep, pieces};
        quote.Ask[level] = {last.Ask + level * instrument_.PriceStep, pieces};
    }
    return quote;
}

std::vector<TTickRecord> TMarketFormula::Ticks(TSec1900 day, TSec1900 now) const {
    const int count = TradeCount(day, now);
    if (count == 0) return {};
    std::vector<TTickRecord> ticks(count + 1);
    const TQuoteRecord quote = Quote(day);
    ticks[0].Time = day + ClockOfMinute(day, 0);
    ticks[0].OpenInterest = static_cast<qint32>(quote.PrevOpenInterest);
    ticks[0].Last = quote.PrevSettlement;
    ticks[0].Volume = NightBefore(day).Volume;
    for (int i = 0; i < count; ++i) {
        const TTrade trade = Trade(day, i);
        TTickRecord& tick = ticks[i + 1];
        tick.Time = trade.Time;
        tick.Volume = ticks[i].Volume + trade.Volume;
        tick.OpenInterest = static_cast<qint32>(trade.OpenInterest);
        tick.Last = trade.Price;
        tick.AverageOffset = static_cast<qint16>(AveragePrice(day, i + 1) - trade.Price);
        tick.BidOffset = static_cast<qint16>(trade.Price - trade.Bid);
        tick.AskOffset = static_cast<qint16>(trade.Ask - trade.Price);
        tick.BidVolume = tick.AskVolume = 10;
    }
    return ticks;
}

std::vector<TMinuteRecord> TMarketFormula::Minutes(TSec1900 day, TSec1900 now) const {
    const int count = TradeCount(day, now);
    if (count == 0) return {};
    std::vector<TMinuteRecord> minutes(1);
    minutes[0].Last = Quote(day).PrevSettlement;
    const quint32 nightVolume = NightBefore(day).Volume;
    for (int from = 0; from < count; from += TradesPerMinute) {
        const int to = std::min(from + TradesPerMinute, count);
        const TTrade last = Trade(day, to - 1);
        const TSums before = Sum(day, from), after = Sum(day, to);
        TMinuteRecord minute;
        minute.Time = Trade(day, from).Time;
        minute.Volume = nightVolume + after.Volume;
        minute.OpenInterest = last.OpenInterest;
        minute.Last = last.Price;
        minute.AverageOffset = static_cast<qint16>(AveragePrice(day, to) - last.Price);
        minute.BidOffset = static_cast<qint16>(last.Price - last.Bid);
        minute.AskOffset = static_cast<qint16>(last.Ask - last.Price);
        minute.SignedVolume =
            static_cast<qint32>(after.AtAsk - before.AtAsk) - static_cast<qint32>(after.AtBid - before.AtBid);
        minutes.push_back(minute);
    }
    return minutes;
}

std::vector<TKLineBar> TMarketFormula::Bars(EPeriodKind kind, TSec1900 now, int days) const {
    std::vector<TSec1900> list;
    for (TSec1900 day = TradingDay(now); static_cast<int>(list.size()) < days; day = TradingDayBefore(day))
        list.push_back(day);

    std::vector<TKLineBar> bars;
    for (auto day = list.rbegin(); day != list.rend(); ++day) {
        const int count = TradeCount(*day, now);
        const int barTrades = kind == EPeriodKind::MinuteBars       ? TradesPerMinute
                              : kind == EPeriodKind::FiveMinuteBars ? 5 * TradesPerMinute
                                                                    : std::max(count, 1);
        for (int from = 0; from < count; from += barTrades) {
            TKLineBar bar = Bar(*day, from, std::min(from + barTrades, count));
            if (kind == EPeriodKind::Day) {
                bar.Time = *day;
                if (NightBefore(*day).Volume > 0 && !bars.empty()) {
                    const TKLineBar night = bars.back();
                    bars.pop_back();
                    bar.Open = night.Open;
                    bar.High = std::max(bar.High, night.High);
                    bar.Low = std::min(bar.Low, night.Low);
                    bar.Volume += night.Volume;
                    bar.Amount += night.Amount;
                    bar.Average = AveragePrice(*day, count);
                }
                bar.Settlement = bar.Average;
            }
            bars.push_back(bar);
        }
    }
    return bars;
}

}  // namespace standin
