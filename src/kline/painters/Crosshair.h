#pragma once

#include "controls/chart/Crosshair.h"
#include "kline/Chart.h"

#include <optional>

namespace kline {

/// Finds the places of the crosshair's lines and tags; nothing if it is off or outside the plots.
std::optional<controls::TCrosshair> LayoutCrosshair(const TChart& chart);

/// The text of the crosshair's date tag for a bar; empty for a period that has none.
QString BarTimeText(datacenter::EPeriodKind kind, quint32 time);

}  // namespace kline
