#pragma once

#include "kline/Chart.h"

namespace kline {

/// With the right button: the bars follow the mouse.
std::unique_ptr<controls::TChartDrag> MakeScrollDrag(TChart& chart, const controls::TPointer& press);

/// Across a plot with the left button; with Ctrl at its end the chart shows the bars that it crossed.
std::unique_ptr<controls::TChartDrag> MakeRangeDrag(TChart& chart, const controls::TPointer& press);

}  // namespace kline
