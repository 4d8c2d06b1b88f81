#pragma once

#include "controls/chart/Surface.h"

namespace controls {

/// Draws the mark in the top left corner: whether the page keeps a code of its own. `click` has to change
/// that.
void PaintOwnCodeMark(TXGraphic& graphic, TChartSurface& chart, bool ownCode, std::function<void()> click);
/// Draws the mark in the middle of the top edge, if the chart is active. To be called on the screen layer, as
/// the mark comes and goes without a new buffer.
void PaintActiveMark(TXGraphic& graphic, const TChartSurface& chart);
QRect ActiveMarkRect(const TChartSurface& chart);

}  // namespace controls
