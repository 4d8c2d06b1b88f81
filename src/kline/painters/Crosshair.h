#pragma once

#include "controls/chart/Crosshair.h"
#include "kline/Chart.h"

#include <optional>

namespace kline {

/// Nothing while it is off or the cursor is outside the plots.
std::optional<controls::TCrosshair> LayoutCrosshair(const TChart& chart);

/// The date tag of a bar time; empty for a period that has none.
QString BarTimeText(datacenter::EPeriodKind kind, quint32 time);

}  // namespace kline
