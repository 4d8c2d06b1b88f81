#pragma once

#include <QDateTime>
#include <QString>

#include "trading/Sides.h"

namespace trading {

/// The number of an order, and what else identifies it. Counters start their numbers again, some every night,
/// so a number alone may mean another order by now.
struct TOrderIdentity {
    QString OrderNo;
    QString Account;
    QString Code;
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    int Quantity = 0;  // 0: unknown
    QTime Time = {};   // as in the counter's list; invalid: unknown
};

/// The number without leading zeros, which lists may add or drop; other texts as they are.
QString WithoutZeros(const QString& number);

/// Whether both may be the same order. Values that one of them lacks are not compared.
bool IsSameOrder(const TOrderIdentity& one, const TOrderIdentity& other);

/// Reads the time of an order in any form that lists have: 21:00:03, 210003, 90003 or with a date before it;
/// invalid for any other text.
QTime ParseOrderTime(const QString& text);

/// The largest difference between this computer's clock and the counter's, in seconds.
constexpr int ClockError = 300;
/// The latest moment with this time of day, as lists contain no date.
QDateTime MomentOf(QTime time, const QDateTime& now);

}  // namespace trading
