#pragma once

#include "controls/chart/Crosshair.h"
#include "controls/XGraphic.h"
#include "intraday/chart/SlotChart.h"

#include <optional>

/// What the charts draw, from the ground up.
namespace intraday {

/// Ground, frames, time axis, grid and scales.
void PaintAxes(controls::TXGraphic& graphic, TSlotChart& chart);
/// The lines of all panes, the compared code's below those of the main code or above them.
void PaintSeries(controls::TXGraphic& graphic, const TSlotChart& chart);
/// Names of the codes, marks, order book and the newest price.
void PaintExtras(controls::TXGraphic& graphic, TSlotChart& chart);
/// At the top right: the page fills the desk, or goes back to its cell.
void PaintCornerMark(controls::TXGraphic& graphic, TSlotChart& chart);
/// Names and values of the first lower pane at a minute; -1: without values.
void PaintValueTexts(controls::TXGraphic& graphic, const TSlotChart& chart, int slot);
/// Where they stand.
QRectF ValueTextsRect(const TSlotChart& chart);

std::optional<controls::TCrosshair> LayoutCrosshair(const TSlotChart& chart);

/// A value of a pane as its scale and its crosshair show it.
QString PaneValueText(const TSlotChart& chart, const TDailySubGraphic& pane, double value);

}  // namespace intraday
