#pragma once

#include <QString>

#include "tradedesk/TradeDesk.h"

namespace tradedesk {

/// The question before an order goes out.
QString ConfirmOrderText(const trading::TPlacedOrder& order);

/// Sends the order that the user confirmed, once, from that account, and returns when the counter has
/// answered: a report of a deal can't overtake the order's line in the list. The result is what to tell the
/// user.
QString SendOrder(ITradeDesk& desk, int account, trading::TPlacedOrder order);

/// The counter's answer, or what the user has to know when none came or an empty one. `what` names the
/// request: 委托.
QString GetResultText(const trading::TTradeAnswer& answer, const QString& what);

}  // namespace tradedesk
