#pragma once

#include <QColor>
#include <QString>

namespace tradedesk {

class ITradeDesk;

/// The colour for an order's row, by the words for its state and side: dealt orders have the colour of their
/// side. Invalid: the list's own colour.
QColor OrderColor(const QString& state, const QString& side);

/// A price with the decimals of its contract; "-" for 0, and any text that is no number as it is.
QString OrderPriceText(ITradeDesk& desk, const QString& tradeCode, const QString& price);

}  // namespace tradedesk
