#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

#include <QRegion>

namespace kline {

/// Paints the titles of all panes, and sets the places of the values after them (`TSeries::LegendRect`), with
/// arrows to scroll if they don't all fit.
void PaintPaneTitles(controls::TXGraphic& graphic, TChart& chart);

/// Paints names and values of the series at the crosshair's bar, on the screen layer.
void PaintLegends(controls::TXGraphic& graphic, const TChart& chart);
/// The area that `PaintLegends` may paint.
QRegion LegendArea(const TChart& chart);

/// "MA5: 3501.2000"; the value is that of the bar, else of the next older one that has a value.
QString LegendText(const controls::TSingleSeries& series, int bar, int decimals);

}  // namespace kline
