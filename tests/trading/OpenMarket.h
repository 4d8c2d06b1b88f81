#pragma once

#include "trading/MarketDay.h"

namespace trading {

/// A market that is always open, and has last closed at `ClosedOn`.
struct TOpenMarket : ITradeHours {
    bool IsOpen(const QString&) const override { return true; }
    bool HasClosed(const QString&, const QDateTime& since) const override { return since < ClosedOn; }
    bool HasLapsed(const QString&, const QDateTime& placed, const QDateTime& named) const override {
        return named < ClosedOn && placed.date() < ClosedOn.date();
    }

    QDateTime ClosedOn{QDate(2026, 1, 4), QTime(15, 0), Qt::UTC};
};

}  // namespace trading
