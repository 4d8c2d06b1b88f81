#pragma once

#include <QDateTime>

#include <vector>

#include "datacenter/QuoteCode.h"
#include "trading/Sides.h"

/// What the user hands to the machine: immediate orders with stops, trigger orders, spreads.
namespace trading {

/// Things that were armed, and the orders that came out of them, by their places: types of their own, so that
/// none can stand for the other.
enum class TEntryId : int { None = -1 };
enum class TOrderId : int { None = -1 };

enum class EAutoKind { Order, Trigger, Spread };

enum class EAutoState : quint8 {
    Queued = 0,   // never sent
    Sending = 1,  // on its way, or taken by the counter without a number
    Placed = 2,
    Held = 3,
    Closed = 4,
    Refused = 5,
    Unknown = 6,    // sent, and no answer came
    Cancelled = 7,  // ended with a rest that was not dealt
    Expired = 8,
    Passed = 9,  // its own stop or profit had been passed when it was to go out
};

/// An order, a leg of a spread, a position or what was closed of one: a row of the lists.
struct TAutoOrderRecord {
    QString Account;
    QString Market;  // the product group chosen in the window
    datacenter::TQuoteCode QuoteCode;
    QString TradeCode;  // what the user confirmed and the counter gets
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::Open;
    int Amount = 0;
    int Filled = 0;
    int Watched = 0;      // of a position: what the machine will close by itself
    double Price = 0;     // of the order; of positions and closed ones the first deal's
    double Turnover = 0;  // quantity times price of all deals
    EAutoState State = EAutoState::Queued;
    QString OrderNo;
    QString Link;    // the same for all rows that came out of one thing that was armed
    QDateTime Time;  // Beijing's, like every time here; without a zone

    double AveragePrice() const { return Filled > 0 ? Turnover / Filled : 0; }
};

struct TAutoStopRecord {
    bool IsStop = false, IsProfit = false;
    double StopPrice = 0, ProfitPrice = 0;
    int StopOffset = 0, ProfitOffset = 0;  // added to the prices

    double StopLevel() const { return StopPrice + StopOffset; }
    double ProfitLevel() const { return ProfitPrice + ProfitOffset; }
};

struct TAutoPriceRecord {
    bool IsBidAsk = false;  // the window took the best price
    bool IsOffset = false;
    double Price = 0;
    int Offset = 0;

    double OrderPrice() const { return IsOffset ? Price + Offset : Price; }
};

enum class ETrack : quint8 { Auto = 0, BuyLow = 1, BuyHigh = 2, SellHigh = 3, SellLow = 4 };

struct TTriggerRecord {
    ETrack Track = ETrack::Auto;
    double TriggerPrice = 0;
    double ExecutionPrice = 0;  // kept and shown only
    bool IsLocal = true;
    bool HasExpiry = false, HasStart = false;
    QDateTime Expiry, Start;
};

enum class ESpreadKind : quint8 { Bull = 1, Bear = 2 };

/// Thresholds for the value that SpreadValue gives; only those of the kind count.
struct TSpreadRecord {
    ESpreadKind Kind = ESpreadKind::Bull;
    double LongOpen = 0, LongClose = 0, ShortOpen = 0, ShortClose = 0;

    double Open() const { return Kind == ESpreadKind::Bull ? LongOpen : ShortOpen; }
    double Close() const { return Kind == ESpreadKind::Bull ? LongClose : ShortClose; }
};

/// One thing to arm. An order or trigger has one leg; a spread two, or three as a butterfly: A and C are
/// bought and B is sold, whatever its kind.
struct TAutoEntry {
    EAutoKind Kind = EAutoKind::Order;
    std::vector<TAutoOrderRecord> Legs;
    TAutoStopRecord Stop = {};
    TAutoPriceRecord Price = {};  // of an immediate order
    TTriggerRecord Trigger = {};  // of a trigger order
    TSpreadRecord Spread = {};    // of a spread
    QString Link = {};            // given when it is armed
};

}  // namespace trading
