#pragma once

#include <map>
#include <vector>

#include "standin/TradeCourse.h"

/// The stand-in exchange: a small market in which every number is a function of code and time.
namespace standin {

/// All trades of one code, past and future, with the quotes, ticks and bars that follow from them. Needs no
/// server: tests can compute the values that they expect. The results depend only on the arguments. All times
/// are in the market's time zone. Not thread-safe.
class TMarketFormula {
public:
    TMarketFormula(const TInstrument& instrument, const datacenter::TProductTradeTime& times,
                   EMarketKind kind = EMarketKind::Zigzag);

    const TInstrument& Instrument() const { return instrument_; }
    TSec1900 ToMarketTime(TSec1900 utc) const;
    /// Whether the night session after a Friday is kept under the Saturday and opens the Monday, which
    /// continues its volumes.
    bool JoinsWeekend() const { return times_.TradeJoint; }
    /// How many trading days of history the exchange has.
    int DaysKept(datacenter::EPeriodKind kind) const { return course_->DaysKept(kind); }

    int Pace() const { return course_->Pace(); }

    /// The start of the trading day that `now` belongs to.
    TSec1900 TradingDay(TSec1900 now) const;
    TSec1900 TradingDayBefore(TSec1900 day) const;
    /// The same, or the day before if the trading day has no trades yet.
    TSec1900 LatestDayWithTrades(TSec1900 now) const;

    /// Number of trades from the start of the day up to and including `now`.
    int TradeCount(TSec1900 day, TSec1900 now) const;

    /// From midnight to the first trade of a trading day, only the values of the day before are set.
    datacenter::TQuoteRecord Quote(TSec1900 now) const;
    /// A header record and the trades. Empty before the first trade.
    std::vector<datacenter::TTickRecord> Ticks(TSec1900 day, TSec1900 now) const;
    std::vector<datacenter::TMinuteRecord> Minutes(TSec1900 day, TSec1900 now) const;
    /// The bars of that many trading days: of one minute, five minutes or a day. The last one may still
    /// change.
    std::vector<datacenter::TKLineBar> Bars(datacenter::EPeriodKind kind, TSec1900 now, int days) const;
    /// Those of the last `days` trading days that have a day bar, the oldest first.
    std::vector<TSec1900> DaysWithBar(TSec1900 now, int days) const;
    datacenter::TKLineBar DayBar(TSec1900 day, TSec1900 now) const;

private:
    using TDay = std::shared_ptr<const IDayTrades>;

    TDayClock ClockOf(TSec1900 day) const;
    TDay TradesOf(TSec1900 day) const { return course_->Day(ClockOf(day)); }
    bool IsJoinedMonday(TSec1900 day) const;
    /// The day whose close and settlement price are yesterday's for `day`.
    TSec1900 SettledDayBefore(TSec1900 day) const;
    /// The sums of the Friday night that a joined Monday continues.
    TTradeSums NightBefore(TSec1900 day) const;
    datacenter::TKLineBar Bar(const IDayTrades& day, int from, int to) const;
    quint8 State(TSec1900 day, TSec1900 now) const;

    TInstrument instrument_;
    datacenter::TProductTradeTime times_;
    std::shared_ptr<const ITradeCourse> course_;
    mutable std::map<TSec1900, datacenter::TKLineBar> finishedDays_;  // cache for requests of years
    qint64 amountUnit_ = 1;
};

}  // namespace standin
