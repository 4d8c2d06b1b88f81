#pragma once

#include <QDateTime>

#include <functional>

#include "trading/sets/SetSession.h"

namespace tradesets {

/// What one of the two servers understands otherwise than the other, and the words of the pages that both
/// have. The requests run on other threads.
struct TPageSet {
    QString Section;  // of its server in ClientTradeServer.ini
    QString Caption;

    /// Shows whether the password counts. `code`: any trading code.
    std::function<trading::TTradeAnswer(const trading::TSetSession&, const QString& code)> Login;
    std::function<trading::TTradeAnswer(const trading::TSetSession&, const trading::TPlacedOrder&)>
        PlaceOrder, QueryMaxAmount;
    std::function<trading::TTradeAnswer(const trading::TSetSession&, const QString& beginDate,
                                        const QString& endDate, const platform::TCancelFlag*)>
        QueryBill;

    /// What stands behind the dealt quantity in the row of a new order.
    std::function<QStringList(const QDateTime& now)> NewOrderCells;

    /// Of an order: when it was placed, and how much of it was cancelled; -1: the server doesn't tell.
    int TimeCell = -1, CancelledCell = -1;

    QString TransferOwner;    // a title of the money transfers
    QStringList Directions;   // from the bank, to the bank
    QString TransferCaption;  // of the button
};

}  // namespace tradesets
