#pragma once

#include <array>
#include <memory>

#include "datacenter/CodeTables.h"
#include "datacenter/Records.h"
#include "foundation/Times.h"

/// The trades of a code. They are all that differs between the kinds of market; quotes and history are
/// computed from them.
namespace standin {

using foundation::TSec1900;

/// A code with the constants for its prices.
struct TInstrument {
    datacenter::TCodeFileRecord Record;
    datacenter::EServerKind Server = datacenter::EServerKind::Futures;
    qint32 BasePrice = 0;
    qint32 PriceStep = 1;
    quint32 OpenInterest = 0;  // unused for stocks
};

struct TTrade {
    TSec1900 Time = 0;
    qint32 Price = 0;
    quint32 Volume = 0;
    quint32 OpenInterest = 0;
    qint32 Bid = 0, Ask = 0;
};

struct TTradeSums {
    quint32 Volume = 0, AtAsk = 0, AtBid = 0;
    qint64 Turnover = 0;  // price times volume
};

struct TPriceRange {
    qint32 High = 0, Low = 0;
};

/// The sessions of one day. Their minutes are numbered consecutively.
struct TDayClock {
    TSec1900 Day = 0;
    std::array<datacenter::TProductTradeTime::TSession, 5> Sessions{};

    int Minutes() const;
    TSec1900 TimeOf(int minute) const;
    /// How many trading minutes have begun by `time`.
    int MinutesBegun(TSec1900 time) const;
};

/// All trades of one code on one day.
class IDayTrades {
public:
    virtual ~IDayTrades() = default;

    /// The number of trades up to and including this second of a trading minute; with second -1, up to the
    /// start of the minute.
    virtual int CountUntil(int minute, int second) const = 0;
    virtual TTrade Trade(int index) const = 0;
    /// The sums of the first `count` trades.
    virtual TTradeSums Sum(int count) const = 0;
    /// Highest and lowest price of the trades from `from` up to but not including `to`.
    virtual TPriceRange Range(int from, int to) const = 0;
    /// Lots that wait at a price level (0 to 4) right after a trade.
    virtual quint32 Waiting(int index, bool isAsk, int level) const = 0;
};

/// The trades of one code on any day, past or future.
class ITradeCourse {
public:
    virtual ~ITradeCourse() = default;

    virtual std::shared_ptr<const IDayTrades> Day(const TDayClock& clock) const = 0;
    /// How many trading days of history there are.
    virtual int DaysKept(datacenter::EPeriodKind kind) const = 0;
    /// Seconds between two possible changes.
    virtual int Pace() const = 0;
};

enum class EMarketKind {
    Zigzag,    // simple arithmetic, so that tests can name exact numbers
    Lifelike,  // looks like a real market: trends, gaps, busy and quiet hours
};

}  // namespace standin
