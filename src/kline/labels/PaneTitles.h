#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

#include <QRegion>

namespace kline {

/// Captions of all panes, and the places of the values behind them (`TSeries::LegendRect`) with arrows where
/// they don't all fit.
void PaintPaneTitles(controls::TXGraphic& graphic, TChart& chart);

/// Names and values of the series at the crosshair's bar, on the screen layer.
void PaintLegends(controls::TXGraphic& graphic, const TChart& chart);
/// All places where those stand.
QRegion LegendArea(const TChart& chart);

/// "MA5: 3501.2000"; the value is that of the bar, else of the next older one that has a value.
QString LegendText(const controls::TSingleSeries& series, int bar, int decimals);

}  // namespace kline
