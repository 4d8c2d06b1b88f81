#pragma once

#include <array>
#include <vector>

#include "datacenter/CodeTables.h"
#include "datacenter/Records.h"
#include "foundation/Times.h"

/// The stand-in exchange: a small market whose every number is a function of code and time.
namespace standin {

using foundation::TSec1900;

/// A code with the constants that its prices are made of.
struct TInstrument {
    datacenter::TCodeFileRecord Record;
    datacenter::EServerKind Server = datacenter::EServerKind::Futures;
    qint32 BasePrice = 0;
    qint32 PriceStep = 1;
    quint32 OpenInterest = 0;  // of no meaning for stocks, which have none
};

struct TTrade {
    TSec1900 Time = 0;
    qint32 Price = 0;
    quint32 Volume = 0;
    quint32 OpenInterest = 0;
    qint32 Bid = 0, Ask = 0;
};

/// All trades of one code, past and future: one every ten seconds of its sessions. Needs no socket and keeps
/// no state, so a test can ask it for what it expects, or for any amount of history. Every time is the
/// market's.
class TMarketFormula {
public:
    TMarketFormula(const TInstrument& instrument, const datacenter::TProductTradeTime& times);

    const TInstrument& Instrument() const { return instrument_; }
    TSec1900 ToMarketTime(TSec1900 utc) const;
    /// On such a market the night session after a Friday stands under the Saturday and opens the Monday,
    /// whose volumes go on from there.
    bool JoinsWeekend() const { return times_.TradeJoint; }

    /// Start of the latest trading day at that time.
    TSec1900 TradingDay(TSec1900 now) const;
    TSec1900 TradingDayBefore(TSec1900 day) const;
    /// The same, or the day before as long as the trading day has no trade yet.
    TSec1900 LatestDayWithTrades(TSec1900 now) const;

    /// Trades from the start of the day up to and including `now`.
    int TradeCount(TSec1900 day, TSec1900 now) const;
    TTrade Trade(TSec1900 day, int index) const;

    /// From midnight of a trading day to its first trade, only the values of the day before are set.
    datacenter::TQuoteRecord Quote(TSec1900 now) const;
    /// Header and trades; empty before the first trade.
    std::vector<datacenter::TTickRecord> Ticks(TSec1900 day, TSec1900 now) const;
    std::vector<datacenter::TMinuteRecord> Minutes(TSec1900 day, TSec1900 now) const;
    /// One-minute, five-minute or day bars of that many trading days, the last one still growing.
    std::vector<datacenter::TKLineBar> Bars(datacenter::EPeriodKind kind, TSec1900 now, int days) const;

private:
    struct TSums {
        quint32 Volume = 0, AtAsk = 0, AtBid = 0;
        qint64 Turnover = 0;  // price times volume
    };

    using TSessions = std::array<datacenter::TProductTradeTime::TSession, 5>;
    TSessions SessionsOf(TSec1900 day) const;
    bool IsJoinedMonday(TSec1900 day) const;
    /// The day that prices are compared with.
    TSec1900 SettledDayBefore(TSec1900 day) const;
    int MinutesPerDay(TSec1900 day) const;
    TSec1900 ClockOfMinute(TSec1900 day, int minute) const;
    /// Price without the part that moves within the day.
    qint32 DayPrice(TSec1900 day) const;
    /// Over the first `count` trades of the day.
    TSums Sum(TSec1900 day, int count) const;
    /// What a joined Monday begins with.
    TSums NightBefore(TSec1900 day) const;
    qint32 AveragePrice(TSec1900 day, int count) const;
    datacenter::TKLineBar Bar(TSec1900 day, int from, int to) const;
    quint8 State(TSec1900 day, TSec1900 now) const;

    TInstrument instrument_;
    datacenter::TProductTradeTime times_;
    qint64 amountUnit_ = 1;
};

}  // namespace standin
