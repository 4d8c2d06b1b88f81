#pragma once

#include <QString>
#include <QTime>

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

}  // namespace trading
