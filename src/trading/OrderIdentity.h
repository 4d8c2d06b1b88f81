#pragma once

#include <QDateTime>
#include <QString>

#include "trading/Sides.h"

namespace trading {

/// Which order it is: its number and what it says. Counters begin their numbers anew, some every night, so a
/// number alone may be another order's by now.
struct TOrderIdentity {
    QString OrderNo;
    QString Account;
    QString Code;
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    int Quantity = 0;  // 0: not named
    QTime Time = {};   // as the counter lists it; invalid: not named
};

/// Whether both may be the same order. What one of them doesn't name is not compared.
bool IsSameOrder(const TOrderIdentity& one, const TOrderIdentity& other);

/// The time of a list in any of its forms: 21:00:03, 210003, 90003 or with a date before it; invalid for
/// any other text.
QTime ParseOrderTime(const QString& text);

/// Seconds between this clock and the counter's, at most.
constexpr int ClockError = 300;
/// Lists name only the time of day: the last moment that had it.
QDateTime MomentOf(QTime time, const QDateTime& now);

}  // namespace trading
