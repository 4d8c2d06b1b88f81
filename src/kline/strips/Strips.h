#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// Paints the buttons for own code, the user's menu, settings, chart size, callouts, eraser and practice.
void PaintTopStrip(controls::TXGraphic& graphic, TChart& chart);

/// Paints the strips below the header that are switched on: a tab for each indicator in the list, and the
/// trading signals of all periods. Their height is `TChart::TopMargin`.
void PaintStrips(controls::TXGraphic& graphic, TChart& chart);

/// Marks practice deals at their bars and prices. A click on a mark shows or hides a line at its price.
void PaintTradeMarks(controls::TXGraphic& graphic, TChart& chart);

/// "12分 5秒", padded so that every time has the same length.
QString CountdownText(int seconds);
/// Where the countdown is painted; empty if it isn't shown.
QRect CountdownArea(const TChart& chart);
/// Paints the countdown on the screen layer, without repainting the chart.
void PaintCountdown(controls::TXGraphic& graphic, const TChart& chart);

}  // namespace kline
