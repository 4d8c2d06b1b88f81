#pragma once

#include <optional>
#include <vector>

#include "datacenter/Records.h"

namespace views {

/// One place on a year's line: a trading day, or a day without trade that shows the last one before it.
struct TYearPoint {
    int Date = 0;  // yyyymmdd, its own
    datacenter::TKLineBar Bar;
    std::optional<qint32> Reference;  // what its close is compared with; nothing for the code's first bar
};

struct TYear {
    int Year = 0;
    qint32 High = 0, Low = 0;  // of its bars
    std::vector<TYearPoint> Points;
    size_t First = 0;  // where the line begins: the code's first year has no trade in front of it
    bool IsVisible = true;
};

/// Day bars by calendar year, the oldest first. With `all365`, every year has its days at the same places:
/// the n-th point is the n-th day of a year without 29 February, up to `today` (yyyymmdd).
std::vector<TYear> SplitYears(const std::vector<datacenter::TKLineBar>& bars, bool all365, int today);

}  // namespace views
