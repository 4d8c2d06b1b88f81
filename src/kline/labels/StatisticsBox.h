#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// Statistics of the bars between two offsets: dates and number of bars, average, change, volume. Empty
/// without bars.
QStringList StatisticsLines(const TChart& chart, int oldestOffset, int newestOffset);

/// Paints the range across which the mouse is dragged as a box, with its statistics in or below it.
void PaintStatistics(controls::TXGraphic& graphic, const TChart& chart, const QPointF& from,
                     const QPointF& to);

}  // namespace kline
