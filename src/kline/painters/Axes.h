#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

#include <optional>

namespace kline {

/// Ground, frames, grid and value labels of all panes, and the date axis: the first thing that a chart draws.
void PaintAxes(controls::TXGraphic& graphic, TChart& chart);
void PaintDateAxis(controls::TXGraphic& graphic, const TChart& chart);

/// A division of a value axis.
struct TTick {
    double Y = 0;
    QString Text;
};
/// From the bottom to the top, both ends included.
std::vector<TTick> ValueTicks(const TSubGraphic& pane, const controls::TValueAxis& axis, int divisions,
                              int decimals);

/// A date or time below the bar that it begins with.
struct TDateLabel {
    int Offset = 0;
    QString Text;
    bool Major = false;  // of the larger period
};
/// The larger periods first.
std::vector<TDateLabel> DateLabels(const TChart& chart);
/// The new style shows moments at even distances, and the larger period in a row of its own.
std::vector<TDateLabel> NewStyleDateLabels(const TChart& chart);
/// Offset of the first bar of this day, when the window shows it and the bar before it.
std::optional<int> TodaysBeginning(const TChart& chart);

}  // namespace kline
