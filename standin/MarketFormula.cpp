#include "standin/MarketFormula.h"

#include <algorithm>

#include "datacenter/TradingTimes.h"
#include "standin/lifelike/LifelikeCourse.h"
#include "standin/ZigzagCourse.h"

namespace standin {

using datacenter::EPeriodKind;
using datacenter::TKLineBar;
using datacenter::TMinuteRecord;
using datacenter::TQuoteRecord;
using datacenter::TTickRecord;
using foundation::SecondsPerDay;

namespace {

constexpr int Levels = 5;
constexpr int EndOfMinute = 59;
constexpr quint32 StockTurnoverBase = 1000000;

int CountAll(const IDayTrades& trades, const TDayClock& clock) {
    return trades.CountUntil(clock.Minutes(), -1);
}

int CountUntil(const IDayTrades& trades, const TDayClock& clock, TSec1900 now) {
    const int begun = clock.MinutesBegun(now);
    if (begun == 0) return 0;
    const TSec1900 second = now - clock.TimeOf(begun - 1);
    return trades.CountUntil(begun - 1, std::min<int>(second, EndOfMinute));
}

qint32 Average(const TTradeSums& sums, const TTradeSums& night) {
    const quint32 volume = sums.Volume + night.Volume;
    return volume == 0 ? 0 : static_cast<qint32>((sums.Turnover + night.Turnover) / volume);
}

}  // namespace

int TDayClock::Minutes() const {
    int minutes = 0;
    for (const auto& session : Sessions)
        minutes += std::max(0, session.Stop - session.Start);
    return minutes;
}

TSec1900 TDayClock::TimeOf(int minute) const {
    for (const auto& session : Sessions) {
        const int length = std::max(0, session.Stop - session.Start);
        if (minute < length) return Day + (session.Start + minute) * 60;
        minute -= length;
    }
    return Day;
}

int TDayClock::MinutesBegun(TSec1900 time) const {
    if (time < Day) return 0;
    const int now = static_cast<int>(std::min(time - Day, SecondsPerDay)) / 60;
    int minutes = 0;
    for (const auto& session : Sessions)
        if (session.Stop > session.Start && now >= session.Start)
            minutes += std::min(now - session.Start + 1, session.Stop - session.Start);
    return minutes;
}

TMarketFormula::TMarketFormula(const TInstrument& instrument, const datacenter::TProductTradeTime& times,
                               EMarketKind kind)
    : instrument_(instrument), times_(times) {
    if (kind == EMarketKind::Lifelike)
        course_ = std::make_shared<TLifelikeCourse>(instrument, times);
    else
        course_ = std::make_shared<TZigzagCourse>(instrument);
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

TDayClock TMarketFormula::ClockOf(TSec1900 day) const {
    TDayClock clock{day, times_.Sessions};
    if (times_.TradeJoint && foundation::DayOfWeek(day) == 6) clock.Sessions = {times_.Sessions[0]};
    if (IsJoinedMonday(day)) clock.Sessions[0] = {};
    return clock;
}

TSec1900 TMarketFormula::SettledDayBefore(TSec1900 day) const {
    TSec1900 before = TradingDayBefore(day);
    const auto isPart = [&] { return IsJoinedMonday(day) && foundation::DayOfWeek(before) == 6; };
    for (int i = 0; i < 7 && (isPart() || ClockOf(before).Minutes() == 0); ++i)
        before = TradingDayBefore(before);
    return before;
}

int TMarketFormula::TradeCount(TSec1900 day, TSec1900 now) const {
    return now < day ? 0 : CountUntil(*TradesOf(day), ClockOf(day), now);
}

quint8 TMarketFormula::State(TSec1900 day, TSec1900 now) const {
    const TDayClock clock = ClockOf(day);
    const int begun = clock.MinutesBegun(now);
    if (begun == 0) return 0;
    if (now < clock.TimeOf(begun - 1) + 60) return 1;
    return begun < clock.Minutes() ? 2 : 3;
}

TTradeSums TMarketFormula::NightBefore(TSec1900 day) const {
    if (!IsJoinedMonday(day)) return {};
    const TSec1900 saturday = day - 2 * SecondsPerDay;
    if (TradingDay(saturday) != saturday) return {};
    const TDay trades = TradesOf(saturday);
    return trades->Sum(CountAll(*trades, ClockOf(saturday)));
}

TKLineBar TMarketFormula::Bar(const IDayTrades& day, int from, int to) const {
    const TTrade last = day.Trade(to - 1);
    const TTradeSums before = day.Sum(from), after = day.Sum(to);
    const TPriceRange range = day.Range(from, to);
    TKLineBar bar;
    bar.Open = day.Trade(from).Price;
    bar.High = range.High;
    bar.Low = range.Low;
    bar.Close = last.Price;
    bar.OpenInterest = last.OpenInterest;
    bar.Volume = after.Volume - before.Volume;
    bar.Amount = static_cast<qint32>((after.Turnover - before.Turnover) / amountUnit_);
    bar.Average = static_cast<qint32>((after.Turnover - before.Turnover) / bar.Volume);
    return bar;
}

TQuoteRecord TMarketFormula::Quote(TSec1900 now) const {
    const TSec1900 day = TradingDay(now), dayBefore = SettledDayBefore(day);
    const TDay tradesBefore = TradesOf(dayBefore);
    const int fullDay = CountAll(*tradesBefore, ClockOf(dayBefore));
    TQuoteRecord quote;
    quote.LocalIndex = instrument_.Record.LocalIndex;
    if (fullDay == 0) return quote;

    const TTrade lastBefore = tradesBefore->Trade(fullDay - 1);
    quote.State = State(day, now);
    quote.PrevClose = lastBefore.Price;
    quote.PrevOpenInterest = quote.OpenInterest = lastBefore.OpenInterest;
    const bool isStock = instrument_.Server == datacenter::EServerKind::Stock;
    quote.PrevSettlement = isStock ? quote.PrevClose  // stocks have no settlement price
                                   : Average(tradesBefore->Sum(fullDay), NightBefore(dayBefore));
    quote.LimitUp = quote.PrevSettlement + quote.PrevSettlement / 10;
    quote.LimitDown = quote.PrevSettlement - quote.PrevSettlement / 10;
    if (isStock) quote.TurnoverBase1 = quote.TurnoverBase2 = StockTurnoverBase;
    const TTradeSums nightSums = NightBefore(day);
    const bool hasNight = nightSums.Volume > 0;
    const TQuoteRecord night = hasNight ? Quote(day - SecondsPerDay - 1) : TQuoteRecord();
    const TDay trades = TradesOf(day);
    const int count = CountUntil(*trades, ClockOf(day), now);
    if (count == 0) return hasNight ? night : quote;

    const TTrade last = trades->Trade(count - 1);
    const TKLineBar bar = Bar(*trades, 0, count);
    const TTradeSums sums = trades->Sum(count);
    const quint32 before = count > 1 ? trades->Trade(count - 2).OpenInterest : quote.PrevOpenInterest;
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
    // Trades between bid and ask count half as outer and half as inner volume; an odd lot is inner.
    quote.OuterVolume = sums.AtAsk + (sums.Volume - sums.AtAsk - sums.AtBid) / 2;
    quote.InnerVolume = sums.Volume - quote.OuterVolume;
    if (hasNight) {
        quote.Open = night.Open;
        quote.High = std::max(quote.High, night.High);
        quote.Low = std::min(quote.Low, night.Low);
        quote.Volume += night.Volume;
        quote.Amount += night.Amount;
        quote.Average = Average(sums, nightSums);
        quote.OuterVolume += night.OuterVolume;
        quote.InnerVolume += night.InnerVolume;
    }
    for (int level = 0; level < Levels; ++level) {
        quote.Bid[level] = {last.Bid - level * instrument_.PriceStep,
                            trades->Waiting(count - 1, false, level)};
        quote.Ask[level] = {last.Ask + level * instrument_.PriceStep,
                            trades->Waiting(count - 1, true, level)};
    }
    return quote;
}

std::vector<TTickRecord> TMarketFormula::Ticks(TSec1900 day, TSec1900 now) const {
    const TDay trades = TradesOf(day);
    const int count = CountUntil(*trades, ClockOf(day), now);
    if (count == 0) return {};
    std::vector<TTickRecord> ticks(count + 1);
    const TQuoteRecord quote = Quote(day);
    const TTradeSums night = NightBefore(day);
    ticks[0].Time = ClockOf(day).TimeOf(0);
    ticks[0].OpenInterest = static_cast<qint32>(quote.OpenInterest);  // includes the night session
    ticks[0].Last = quote.PrevSettlement;
    ticks[0].Volume = night.Volume;
    for (int i = 0; i < count; ++i) {
        const TTrade trade = trades->Trade(i);
        TTickRecord& tick = ticks[i + 1];
        tick.Time = trade.Time;
        tick.Volume = ticks[i].Volume + trade.Volume;
        tick.OpenInterest = static_cast<qint32>(trade.OpenInterest);
        tick.Last = trade.Price;
        tick.AverageOffset = static_cast<qint16>(Average(trades->Sum(i + 1), night) - trade.Price);
        tick.BidOffset = static_cast<qint16>(trade.Price - trade.Bid);
        tick.AskOffset = static_cast<qint16>(trade.Ask - trade.Price);
        tick.BidVolume = trades->Waiting(i, false, 0);
        tick.AskVolume = trades->Waiting(i, true, 0);
    }
    return ticks;
}

std::vector<TMinuteRecord> TMarketFormula::Minutes(TSec1900 day, TSec1900 now) const {
    const TDay trades = TradesOf(day);
    const TDayClock clock = ClockOf(day);
    const int count = CountUntil(*trades, clock, now);
    if (count == 0) return {};
    std::vector<TMinuteRecord> minutes(1);
    minutes[0].Last = Quote(day).PrevSettlement;
    const TTradeSums night = NightBefore(day);
    for (int number = 0, from = 0; from < count; ++number) {
        const int to = std::min(trades->CountUntil(number, EndOfMinute), count);
        if (to == from) continue;
        const TTrade last = trades->Trade(to - 1);
        const TTradeSums before = trades->Sum(from), after = trades->Sum(to);
        TMinuteRecord minute;
        minute.Time = clock.TimeOf(number);
        minute.Volume = night.Volume + after.Volume;
        minute.OpenInterest = last.OpenInterest;
        minute.Last = last.Price;
        minute.AverageOffset = static_cast<qint16>(Average(after, night) - last.Price);
        minute.BidOffset = static_cast<qint16>(last.Price - last.Bid);
        minute.AskOffset = static_cast<qint16>(last.Ask - last.Price);
        minute.SignedVolume =
            static_cast<qint32>(after.AtAsk - before.AtAsk) - static_cast<qint32>(after.AtBid - before.AtBid);
        minutes.push_back(minute);
        from = to;
    }
    return minutes;
}

std::vector<TSec1900> TMarketFormula::DaysWithBar(TSec1900 now, int days) const {
    std::vector<TSec1900> list;
    TSec1900 day = TradingDay(now), later = 0;
    for (int i = 0; i < days; ++i, day = TradingDayBefore(day)) {
        const bool hasTrades = i > 0 ? ClockOf(day).Minutes() > 0 : TradeCount(day, now) > 0;
        // Friday night has no day bar of its own once the joined Monday has begun.
        const bool isPart = IsJoinedMonday(later) && day == later - 2 * SecondsPerDay;
        if (!hasTrades || isPart) continue;
        list.push_back(day);
        later = day;
    }
    std::reverse(list.begin(), list.end());
    return list;
}

TKLineBar TMarketFormula::DayBar(TSec1900 day, TSec1900 now) const {
    const bool isFinished = now >= day + SecondsPerDay;
    if (const auto known = finishedDays_.find(day); isFinished && known != finishedDays_.end())
        return known->second;
    const TDay trades = TradesOf(day);
    const int count = CountUntil(*trades, ClockOf(day), now);
    TKLineBar bar = Bar(*trades, 0, count);
    bar.Time = day;
    if (const TTradeSums night = NightBefore(day); night.Volume > 0) {
        const TKLineBar first = DayBar(day - 2 * SecondsPerDay, now);
        bar.Open = first.Open;
        bar.High = std::max(bar.High, first.High);
        bar.Low = std::min(bar.Low, first.Low);
        bar.Volume += first.Volume;
        bar.Amount += first.Amount;
        bar.Average = Average(trades->Sum(count), night);
    }
    bar.Settlement = bar.Average;
    if (isFinished) finishedDays_[day] = bar;
    return bar;
}

std::vector<TKLineBar> TMarketFormula::Bars(EPeriodKind kind, TSec1900 now, int days) const {
    std::vector<TKLineBar> bars;
    if (kind == EPeriodKind::Day) {
        for (const TSec1900 day : DaysWithBar(now, days))
            bars.push_back(DayBar(day, now));
        return bars;
    }

    std::vector<TSec1900> list;
    for (TSec1900 day = TradingDay(now); static_cast<int>(list.size()) < days; day = TradingDayBefore(day))
        list.push_back(day);
    const int length = kind == EPeriodKind::MinuteBars ? 1 : 5;
    for (auto day = list.rbegin(); day != list.rend(); ++day) {
        const TDay trades = TradesOf(*day);
        const TDayClock clock = ClockOf(*day);
        const int count = CountUntil(*trades, clock, now), minutes = clock.Minutes();
        for (int number = 0, from = 0; from < count; number += length) {
            const int end = std::min(number + length, minutes);
            const int to = std::min(trades->CountUntil(end, -1), count);
            if (to == from) continue;
            bars.push_back(Bar(*trades, from, to));
            bars.back().Time = clock.TimeOf(number);
            from = to;
        }
    }
    return bars;
}

}  // namespace standin
