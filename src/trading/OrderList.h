#pragma once

#include <QStringList>

#include "trading/Sides.h"

namespace trading {

/// An order that the counter has accepted.
struct TPlacedOrder {
    QString OrderNo;  // empty when the answer named none
    QString Account;
    QString Code;
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    QString Price = {};
    int Quantity = 0;

    bool operator==(const TPlacedOrder&) const = default;
};

/// How a counter lists its orders.
struct TOrderList {
    /// Places of a row's cells; what the counter adds behind them is only shown.
    enum ECell : int {
        State,
        OrderNo,
        Account,
        Code,
        OpenClose,
        BuySell,
        Price,
        Quantity,
        Dealt,
        Cancelled,
        Time,
        DealPrice = 13,
    };
};

/// Titles for a list in which an order stands before the counter has sent its own.
QStringList DefaultOrderTitles();

/// The place of the account that a row names. Lists may drop leading zeros, so a name that only equals it as
/// a number will do when there is no other such name. -1: none, -2: several.
int FindAccount(const QStringList& accounts, const QString& name);

}  // namespace trading
