#pragma once

#include "trading/auto/AutoSender.h"

namespace trading {

/// An account's positions and today's orders. The positions were asked for first: a deal that they contain
/// stands in the orders too.
struct TCounterLists {
    TTradeAnswer Positions, Orders;
    qint64 PositionsAskedAt = 0, OrdersAskedAt = 0;
};

/// Keeps the machine's orders and positions in step with what the counter tells, and the user informed of
/// what went off watched positions.
class TCounterCompare {
public:
    /// `isForeign`: somebody else sent the order of that number, since then.
    using TIsForeign = std::function<bool(const QString& orderNo, qint64 since)>;
    TCounterCompare(IAutoPort& port, TOrderBook& book, TAutoTables& tables, TOrderTracker& rules,
                    TIsForeign isForeign);

    /// False: the lists are wanted.
    bool TakeReport(const TOrderReport& report, qint64 arrivedAt);
    /// False: ask again.
    bool TakeLists(const QString& account, const TCounterLists& lists);
    /// Now and then. False when the lists are wanted: a trading day has ended, trading goes on, or something
    /// that they lacked may be back.
    bool Tick();
    /// Reports may be missing, or numbers may have begun anew.
    void Doubt() { book_.Doubt(port_.Clock()); }

private:
    bool TakePositions(const QString& account, const TCounterLists& lists);
    bool IsListDue();
    void TellNews();

    IAutoPort& port_;
    TOrderBook& book_;
    TAutoTables& tables_;
    TOrderTracker& rules_;
    const TIsForeign isForeign_;
    QDate date_, day_;
    bool isOwed_ = false;  // positions were listed while nothing was traded
    qint64 listedAt_ = 0;
};

}  // namespace trading
