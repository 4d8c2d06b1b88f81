#pragma once

#include <map>
#include <vector>

#include "standin/TradeCourse.h"

/// The stand-in exchange: a small market whose every number is a function of code and time.
namespace standin {

/// All trades of one code, past and future, and what follows from them. Needs no socket, and nothing that
/// it keeps can change an answer, so a test can ask it for what it expects, or for any amount of history.
/// Every time is the market's. One thread.
class TMarketFormula {
public:
    TMarketFormula(const TInstrument& instrument, const datacenter::TProductTradeTime& times,
                   EMarketKind kind = EMarketKind::Zigzag);

    const TInstrument& Instrument() const { return instrument_; }
    TSec1900 ToMarketTime(TSec1900 utc) const;
    /// On such a market the night session after a Friday stands under the Saturday and opens the Monday,
    /// whose volumes go on from there.
    bool JoinsWeekend() const { return times_.TradeJoint; }
    /// How many trading days back the exchange answers.
    int DaysKept(datacenter::EPeriodKind kind) const { return course_->DaysKept(kind); }

    int Pace() const { return course_->Pace(); }

    /// Start of the latest trading day at that time.
    TSec1900 TradingDay(TSec1900 now) const;
    TSec1900 TradingDayBefore(TSec1900 day) const;
    /// The same, or the day before as long as the trading day has no trade yet.
    TSec1900 LatestDayWithTrades(TSec1900 now) const;

    /// Trades from the start of the day up to and including `now`.
    int TradeCount(TSec1900 day, TSec1900 now) const;

    /// From midnight of a trading day to its first trade, only the values of the day before are set.
    datacenter::TQuoteRecord Quote(TSec1900 now) const;
    /// Header and trades; empty before the first trade.
    std::vector<datacenter::TTickRecord> Ticks(TSec1900 day, TSec1900 now) const;
    std::vector<datacenter::TMinuteRecord> Minutes(TSec1900 day, TSec1900 now) const;
    /// One-minute, five-minute or day bars of that many trading days, the last one still growing.
    std::vector<datacenter::TKLineBar> Bars(datacenter::EPeriodKind kind, TSec1900 now, int days) const;
    /// Those of the last trading days that have a day bar, the oldest first.
    std::vector<TSec1900> DaysWithBar(TSec1900 now, int days) const;
    datacenter::TKLineBar DayBar(TSec1900 day, TSec1900 now) const;

private:
    using TDay = std::shared_ptr<const IDayTrades>;

    TDayClock ClockOf(TSec1900 day) const;
    TDay TradesOf(TSec1900 day) const { return course_->Day(ClockOf(day)); }
    bool IsJoinedMonday(TSec1900 day) const;
    /// The day that prices are compared with.
    TSec1900 SettledDayBefore(TSec1900 day) const;
    /// What a joined Monday begins with.
    TTradeSums NightBefore(TSec1900 day) const;
    datacenter::TKLineBar Bar(const IDayTrades& day, int from, int to) const;
    quint8 State(TSec1900 day, TSec1900 now) const;

    TInstrument instrument_;
    datacenter::TProductTradeTime times_;
    std::shared_ptr<const ITradeCourse> course_;
    mutable std::map<TSec1900, datacenter::TKLineBar> finishedDays_;  // so that years are worked out once
    qint64 amountUnit_ = 1;
};

}  // namespace standin
