#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// Paints the averages of the trading-system indicator at a bar and the one before it, in the pane's title.
void PaintSignalLegend(controls::TXGraphic& graphic, const TChart& chart, const TSubGraphic& pane, int bar,
                       const QFont& font);

/// Paints the signals as texts at their bars, and a box with the state at the newest visible bar.
void PaintSignalTexts(controls::TXGraphic& graphic, TChart& chart);

}  // namespace kline
