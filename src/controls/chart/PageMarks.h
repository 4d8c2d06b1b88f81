#pragma once

#include "controls/chart/Surface.h"

namespace controls {

/// In the top left corner: whether the page keeps a code of its own. The click changes that.
void PaintOwnCodeMark(TXGraphic& graphic, TChartSurface& chart, bool ownCode, std::function<void()> click);
/// In the middle of the top edge while the chart is active. Call it on the screen layer: it comes and goes
/// without a new picture.
void PaintActiveMark(TXGraphic& graphic, const TChartSurface& chart);
QRect ActiveMarkRect(const TChartSurface& chart);

}  // namespace controls
