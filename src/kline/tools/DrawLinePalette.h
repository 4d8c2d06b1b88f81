#pragma once

#include "kline/BaseGraphic.h"
#include "kline/tools/DrawingMode.h"

namespace kline {

/// Shows the floating palette of the drawing tools. The drawing mode stays on until it is closed.
QWidget& ShowDrawLinePalette(TXBaseGaphic& chart);
void CloseDrawLinePalette(TXBaseGaphic& chart);

/// Asks the user for the text of a callout; nothing if he cancels or leaves it empty.
std::optional<TCalloutText> AskCalloutText(QWidget* parent, const QColor& color);

}  // namespace kline
