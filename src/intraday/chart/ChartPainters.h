#pragma once

#include "controls/chart/Crosshair.h"
#include "controls/XGraphic.h"
#include "intraday/chart/SlotChart.h"

#include <optional>

/// The painters of the charts, in the order in which they are called.
namespace intraday {

/// Paints background, frames, time axis, grid and scales.
void PaintAxes(controls::TXGraphic& graphic, TSlotChart& chart);
/// Paints the lines of all panes. Of two compared codes, the one that isn't in front is paler.
void PaintSeries(controls::TXGraphic& graphic, const TSlotChart& chart);
/// Paints the names of the codes, marks, order book and the newest price.
void PaintExtras(controls::TXGraphic& graphic, TSlotChart& chart);
/// Paints the button at the top right that enlarges the page or restores its size.
void PaintCornerMark(controls::TXGraphic& graphic, TSlotChart& chart);
/// Paints names and values of the lower pane's lines at a slot; -1: there are no values yet.
void PaintValueTexts(controls::TXGraphic& graphic, const TSlotChart& chart, int slot);
/// The area that `PaintValueTexts` paints.
QRectF ValueTextsRect(const TSlotChart& chart);

std::optional<controls::TCrosshair> LayoutCrosshair(const TSlotChart& chart);

/// A value of a pane as text, for its scale and the crosshair.
QString PaneValueText(const TSlotChart& chart, const TDailySubGraphic& pane, double value);

}  // namespace intraday
