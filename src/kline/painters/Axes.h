#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

#include <optional>

namespace kline {

/// Paints background, frames, grid and value labels of all panes, and the date axis, before all others.
void PaintAxes(controls::TXGraphic& graphic, TChart& chart);
void PaintDateAxis(controls::TXGraphic& graphic, const TChart& chart);

/// A mark on a value axis, with its label.
struct TTick {
    double Y = 0;
    QString Text;
};
/// The ticks of an axis from the bottom to the top, with both ends.
std::vector<TTick> ValueTicks(const TSubGraphic& pane, const controls::TValueAxis& axis, int divisions,
                              int decimals);

/// A label of the date axis, below the first bar of its hour, day, month or year.
struct TDateLabel {
    int Offset = 0;
    QString Text;
    bool Major = false;  // for the larger unit, such as days above hours
};
/// The labels of the classic axis, those of the larger unit first.
std::vector<TDateLabel> DateLabels(const TChart& chart);
/// The labels of the new style: times at even distances, and the larger unit in a row of its own.
std::vector<TDateLabel> NewStyleDateLabels(const TChart& chart);
/// Offset of the first bar of the current day, if the bar before it is visible, too.
std::optional<int> TodaysBeginning(const TChart& chart);

}  // namespace kline
