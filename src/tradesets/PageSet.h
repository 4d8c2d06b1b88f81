#pragma once

#include <QDateTime>

#include <functional>

#include "trading/sets/PageSetSession.h"

namespace tradesets {

/// What differs between the two servers: their requests, and some texts on the pages that both have. The
/// requests run on other threads.
struct TPageSet {
    QString Section;  // the server's section in ClientTradeServer.ini
    QString Caption;

    /// Tests the password with a harmless query. `code` is any trading code.
    std::function<trading::TTradeAnswer(const trading::TPageSetSession&, const QString& code)> Login;
    std::function<trading::TTradeAnswer(const trading::TPageSetSession&, const trading::TPlacedOrder&)>
        PlaceOrder, QueryMaxAmount;
    std::function<trading::TTradeAnswer(const trading::TPageSetSession&, const QString& beginDate,
                                        const QString& endDate, const platform::TCancelFlag*)>
        QueryBill;

    /// The cells behind the dealt quantity in the row of a new order.
    std::function<QStringList(const QDateTime& now)> NewOrderCells;

    int MostRows = 0;  // that the server sends; 0: all

    /// Columns of the order list: when an order was placed, and how much of it was cancelled; -1: there is
    /// none.
    int TimeCell = -1, CancelledCell = -1;

    QString TransferOwner;    // column title in the list of transfers
    QStringList Directions;   // from the bank, to the bank
    QString TransferCaption;  // on the button that sends a transfer
};

}  // namespace tradesets
