#pragma once

#include "kline/BaseGraphic.h"
#include "kline/tools/DrawingMode.h"

namespace kline {

/// The floating palette of the chart's drawing tools; they are armed until it is closed.
QWidget& ShowDrawLinePalette(TXBaseGaphic& chart);
void CloseDrawLinePalette(TXBaseGaphic& chart);

/// The window for the text of a callout; nothing when it was cancelled or left empty.
std::optional<TCalloutText> AskCalloutText(QWidget* parent, const QColor& color);

}  // namespace kline
