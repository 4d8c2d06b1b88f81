#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// Values of the trading-system indicator's averages at a bar and the one after it, in the pane's title.
void PaintSignalLegend(controls::TXGraphic& graphic, const TChart& chart, const TSubGraphic& pane, int bar,
                       const QFont& font);

/// The signals as texts at their bars, and a box with what the indicator knows of the newest visible bar.
void PaintSignalTexts(controls::TXGraphic& graphic, TChart& chart);

}  // namespace kline
