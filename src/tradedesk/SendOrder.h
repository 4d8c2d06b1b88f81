#pragma once

#include <QString>

#include "tradedesk/TradeDesk.h"

namespace tradedesk {

/// The question before an order goes out. `order` names its account.
QString ConfirmOrderText(const trading::TPlacedOrder& order);

/// In one line, for the log and for what is said about it later.
QString OrderText(const trading::TPlacedOrder& order);

struct TSentOrder {
    trading::TPlacedOrder Order;  // with the number that the counter gave it
    trading::TTradeAnswer Answer;
    QString Text;  // what to tell the user
};

/// Sends the order that the user confirmed from that account, once, in the background. An accepted one stands
/// in the list before any report of it counts; then `done` runs on the user-interface thread, where it may
/// open a window.
void SendOrder(ITradeDesk& desk, int account, trading::TPlacedOrder order,
               std::function<void(const TSentOrder&)> done = {});

/// The counter's answer, or what the user has to know when none came or an empty one. `what` names the
/// request: 委托. `page` is where the user can see what became of it.
QString GetResultText(const trading::TTradeAnswer& answer, const QString& what,
                      const QString& page = QStringLiteral("委托查询"));

/// That result for a message, under the name of its request: the user may have sent others meanwhile, also
/// from another account.
QString NamedResult(const QString& what, const QString& result);
QString NamedResult(const trading::TPlacedOrder& order, const QString& result);

}  // namespace tradedesk
