#pragma once

#include "trading/auto/AutoPort.h"
#include "trading/auto/AutoTables.h"

namespace trading {

/// An account's positions and today's orders. The positions are requested first, so that the orders contain
/// each deal that the positions contain.
struct TCounterLists {
    TTradeAnswer Positions, Orders;
    qint64 PositionsAskedAt = 0, OrdersAskedAt = 0;
};

/// Keeps automatic orders and positions in line with the counter's reports and lists.
class TCounterCompare {
public:
    /// Returns what the program knows of the account's orders that were not sent automatically.
    using TGetOthers = std::function<TOrderTracker::TOthers()>;
    TCounterCompare(IAutoPort& port, TOrderLedger& ledger, TAutoTables& tables, TOrderTracker& rules,
                    TGetOthers others);

    /// False if the counter's lists are needed.
    bool TakeReport(const TOrderReport& report, qint64 arrivedAt);
    /// False if the lists should be loaded again.
    bool TakeLists(const QString& account, const TCounterLists& lists);
    /// To be called regularly. False if the lists are needed: trading begins, or something that they lacked
    /// may be back.
    bool Tick();
    /// To be called when reports may be missing.
    void Doubt() { ledger_.Doubt(port_.Clock()); }

private:
    bool TakePositions(const QString& account, const TCounterLists& lists, bool isSure);

    IAutoPort& port_;
    TOrderLedger& ledger_;
    TAutoTables& tables_;
    TOrderTracker& rules_;
    const TGetOthers others_;
    bool wasTrading_ = false;
    qint64 listedAt_ = 0;
};

}  // namespace trading
