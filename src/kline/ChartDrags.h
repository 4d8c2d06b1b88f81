#pragma once

#include "kline/Chart.h"

namespace kline {

/// Scrolls the bars with the mouse while the right button is held.
std::unique_ptr<controls::TChartDrag> MakeScrollDrag(TChart& chart, const controls::TPointer& press);

/// Shows statistics of the bars across which the mouse is dragged with the left button. If Ctrl is held at
/// the end, zooms to these bars, or out if the drag went to the left.
std::unique_ptr<controls::TChartDrag> MakeRangeDrag(TChart& chart, const controls::TPointer& press);

}  // namespace kline
