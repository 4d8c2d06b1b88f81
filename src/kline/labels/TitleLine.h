#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// Paints the line above all panes, left of the buttons: period, indicators, codes and visible dates. Dates
/// and indicators are left out if they don't fit.
void PaintTitleLine(controls::TXGraphic& graphic, TChart& chart);

/// "5分钟", "日线"; empty for periods without a name.
QString PeriodCaption(datacenter::EPeriodKind kind, int multiplier);
/// First and last visible date and the time between them; empty for some periods.
QString RangeText(const TChart& chart);

/// The label's font, in a smaller size if its texts would be higher than `height`.
QFont FittingFont(const TLabelFont& label, int height);

/// Returns a painter for the frame that a clickable text gets while the mouse is over it.
std::function<void(controls::TXGraphic&)> HoverFrame(const TChart& chart, const QRectF& area);

/// Left end of the buttons in the top right corner.
double TitleLineEnd(const TChart& chart);

}  // namespace kline
