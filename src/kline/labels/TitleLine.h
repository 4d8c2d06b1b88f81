#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// The line above all panes: period, indicators and codes, and the dates of the window. Everything keeps
/// clear of the buttons at its right end; what finds no room is left out, the code last.
void PaintTitleLine(controls::TXGraphic& graphic, TChart& chart);

/// "5分钟", "日线"; empty for periods without a name.
QString PeriodCaption(datacenter::EPeriodKind kind, int multiplier);
/// First and last date of the window with the time between them; only for some periods.
QString RangeText(const TChart& chart);

/// The label's font, made smaller where its texts would be higher than that.
QFont FittingFont(const TLabelFont& label, int height);

/// The look of a text under the mouse that can be clicked.
std::function<void(controls::TXGraphic&)> HoverFrame(const TChart& chart, const QRectF& area);

/// Left end of the buttons in the top right corner.
double TitleLineEnd(const TChart& chart);

}  // namespace kline
