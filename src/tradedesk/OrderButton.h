#pragma once

#include <QString>

class QColor;
class QPushButton;

namespace tradedesk {

/// Makes a high button that sends an order, with its caption in this colour. A double click presses it only
/// once, and Enter in another field doesn't press it.
QPushButton* MakeOrderButton(const QString& caption, const QColor& color);

}  // namespace tradedesk
