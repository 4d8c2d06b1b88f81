#pragma once

#include <QString>

#include "tradedesk/TradeDesk.h"

namespace tradedesk {

/// The question to the user before an order is sent. It names `order.Account` and, if given, the server.
QString ConfirmOrderText(const trading::TPlacedOrder& order, const QString& server = {});

/// The order in one line, for the log and for messages about it.
QString OrderText(const trading::TPlacedOrder& order);

struct TSentOrder {
    trading::TPlacedOrder Order;  // with the order number from the counter
    trading::TTradeAnswer Answer;
    QString Text;  // what to tell the user
};

/// Sends an order from the account with this index, once, in the background. An accepted order is added to
/// today's orders before any report on it is handled. Then `done` runs on the user-interface thread, where it
/// may open a window.
void SendOrder(ITradeDesk& desk, int account, trading::TPlacedOrder order,
               std::function<void(const TSentOrder&)> done = {});

/// The counter's answer to a request. If it is missing or empty, a warning that the request may have worked.
/// `what` names the request: 委托. `page` is the list in which the user can check it.
QString GetResultText(const trading::TTradeAnswer& answer, const QString& what,
                      const QString& page = QStringLiteral("委托查询"));

/// The result with the name of its request above it. Otherwise the user could take it for another one's.
QString NamedResult(const QString& what, const QString& result);
QString NamedResult(const trading::TPlacedOrder& order, const QString& result, const QString& server);

/// Tells the user the result of an order, a cancel or the like. He may be typing the next one by now. Only
/// the message that it has worked closes by itself.
void TellResult(bool hasWorked, const QString& text);

}  // namespace tradedesk
