#pragma once

#include <QColor>
#include <QString>

namespace tradedesk {

class ITradeDesk;

/// Of an order's row, by the words of its state and its side: dealt ones have the colour of their side.
/// Invalid: the list's own.
QColor OrderColor(const QString& state, const QString& side);

/// A price of that contract with its decimals, wherever it came from; "-" for none, anything else as it is.
QString OrderPriceText(ITradeDesk& desk, const QString& tradeCode, const QString& price);

}  // namespace tradedesk
