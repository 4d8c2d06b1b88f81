#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// Buttons at the edges: own code, legend menu, settings, side panel, callouts, eraser, practice trading.
void PaintTopStrip(controls::TXGraphic& graphic, TChart& chart);

/// Below the header, each where it is switched on: tabs of the chosen indicators, and the trading signals of
/// all periods. They take `TChart::TopMargin`.
void PaintStrips(controls::TXGraphic& graphic, TChart& chart);

/// Deals of the practice trading at the bars and prices where they were made. A click draws a line at the
/// price.
void PaintTradeMarks(controls::TXGraphic& graphic, TChart& chart);

/// "12分 5秒", as wide for every time.
QString CountdownText(int seconds);
/// Empty while there is none.
QRect CountdownArea(const TChart& chart);
/// On the screen layer.
void PaintCountdown(controls::TXGraphic& graphic, const TChart& chart);

}  // namespace kline
