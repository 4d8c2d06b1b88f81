#pragma once

#include <QString>

class QColor;
class QPushButton;

namespace tradedesk {

/// A button that sends an order: high, its caption in the colour of its side. It counts one press at a time,
/// and Enter in another field doesn't press it.
QPushButton* MakeOrderButton(const QString& caption, const QColor& color);

}  // namespace tradedesk
