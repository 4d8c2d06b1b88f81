#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// What happened between two bars, named by their places in the window: dates and number of bars, average,
/// change, volume. Empty without bars there.
QStringList StatisticsLines(const TChart& chart, int oldestOffset, int newestOffset);

/// While the mouse is dragged across a plot: the range as a box with its statistics in or below it.
void PaintStatistics(controls::TXGraphic& graphic, const TChart& chart, const QPointF& from,
                     const QPointF& to);

}  // namespace kline
