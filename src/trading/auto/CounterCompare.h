#pragma once

#include "trading/auto/AutoSender.h"

namespace trading {

/// An account's positions and today's orders. The positions were asked for first: a deal that they contain
/// stands in the orders too.
struct TCounterLists {
    TTradeAnswer Positions, Orders;
    qint64 PositionsAskedAt = 0, OrdersAskedAt = 0;
};

/// Keeps the machine's orders and positions in step with what the counter tells.
class TCounterCompare {
public:
    /// `others`: what the program knows of the account's orders that no machine sent.
    using TGetOthers = std::function<TOrderTracker::TOthers()>;
    TCounterCompare(IAutoPort& port, TOrderBook& book, TAutoTables& tables, TOrderTracker& rules,
                    TGetOthers others);

    /// False: the lists are wanted.
    bool TakeReport(const TOrderReport& report, qint64 arrivedAt);
    /// False: ask again.
    bool TakeLists(const QString& account, const TCounterLists& lists);
    /// Now and then. False when the lists are wanted: trading begins, or something that they lacked may be
    /// back.
    bool Tick();
    /// Reports may be missing.
    void Doubt() { book_.Doubt(port_.Clock()); }

private:
    bool TakePositions(const QString& account, const TCounterLists& lists, bool isSure);

    IAutoPort& port_;
    TOrderBook& book_;
    TAutoTables& tables_;
    TOrderTracker& rules_;
    const TGetOthers others_;
    bool wasTrading_ = false;
    qint64 listedAt_ = 0;
};

}  // namespace trading
