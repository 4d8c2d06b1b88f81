#pragma once

#include <QStringList>

#include "trading/Sides.h"

namespace trading {

/// An order as it is sent to a counter, later with the number that it got there.
struct TPlacedOrder {
    QString OrderNo;  // empty until it is accepted, or if the answer named none
    QString Account;
    QString Code;
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    QString Price = {};
    int Quantity = 0;

    bool operator==(const TPlacedOrder&) const = default;
};

/// The columns of a counter's order list.
struct TOrderList {
    /// Columns with a fixed meaning. What a counter adds behind them is only shown.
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

/// The column titles for orders that are shown before the counter has sent its first list.
QStringList DefaultOrderTitles();

/// The index of the account that a row names; -1: none, -2: several. As lists may drop leading zeros, an
/// account with the same value as a number will do if no name is equal.
int FindAccount(const QStringList& accounts, const QString& name);

}  // namespace trading
