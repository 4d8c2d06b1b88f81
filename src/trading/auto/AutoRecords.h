#pragma once

#include <QDateTime>

#include <vector>

#include "datacenter/QuoteCode.h"
#include "trading/Sides.h"

/// The data of automatic trading: immediate orders with stops, trigger orders and spreads.
namespace trading {

/// Indexes of armed entries, and of the orders that were sent for them. Separate types, so that they can't be
/// confused.
enum class TEntryId : int { None = -1 };
enum class TOrderId : int { None = -1 };

enum class EAutoKind { Order, Trigger, Spread };

enum class EAutoState : quint8 {
    Queued = 0,   // never sent
    Sending = 1,  // under way, or accepted without a number
    Placed = 2,
    Held = 3,
    Closed = 4,
    Refused = 5,
    Unknown = 6,    // sent, and no answer came
    Cancelled = 7,  // ended before all of it was dealt
    Expired = 8,
    Passed = 9,  // couldn't order at its price; see `TAutoSender::GiveUp`
};

/// A row of the lists: an order, a leg of a spread, a position, or what was closed of one.
struct TAutoOrderRecord {
    QString Account;
    QString Market;  // the product group chosen in the window
    datacenter::TQuoteCode QuoteCode;
    QString TradeCode;  // as confirmed by the user and sent to the counter
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::Open;
    int Amount = 0;
    int Filled = 0;
    int Watched = 0;      // of a position: lots that will be closed automatically
    double Price = 0;     // of the order; of positions and closed lots: that of the first deal
    double Turnover = 0;  // quantity times price of all deals
    EAutoState State = EAutoState::Queued;
    QString OrderNo;
    QString Link;    // the same for all rows that belong to one armed entry
    QDateTime Time;  // Beijing time, like all times here; without a zone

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
    bool IsBidAsk = false;  // the price is the best bid or ask
    bool IsOffset = false;
    double Price = 0;
    int Offset = 0;

    double OrderPrice() const { return IsOffset ? Price + Offset : Price; }
};

enum class ETriggerKind : quint8 { Auto = 0, BuyLow = 1, BuyHigh = 2, SellHigh = 3, SellLow = 4 };

struct TTriggerRecord {
    ETriggerKind Kind = ETriggerKind::Auto;
    double TriggerPrice = 0;
    double ExecutionPrice = 0;  // only stored and shown
    bool IsLocal = true;
    bool HasExpiry = false, HasStart = false;
    QDateTime Expiry, Start;
};

enum class ESpreadKind : quint8 { Bull = 1, Bear = 2 };

/// Thresholds for the value from `SpreadValue`. Only those of its kind are used.
struct TSpreadRecord {
    ESpreadKind Kind = ESpreadKind::Bull;
    double LongOpen = 0, LongClose = 0, ShortOpen = 0, ShortClose = 0;

    double Open() const { return Kind == ESpreadKind::Bull ? LongOpen : ShortOpen; }
    double Close() const { return Kind == ESpreadKind::Bull ? LongClose : ShortClose; }
};

/// One thing to arm. Orders and triggers have one leg, spreads two, or three as a butterfly. Legs A and C are
/// bought and B is sold, whatever the spread's kind.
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
