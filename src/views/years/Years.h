#pragma once

#include <optional>
#include <vector>

#include "datacenter/Records.h"

namespace views {

/// A point of a year's line: a trading day, or a day without trades with the values of the last one.
struct TYearPoint {
    int Date = 0;  // yyyymmdd, also of a day without trades
    datacenter::TKLineBar Bar;
    std::optional<qint32> Reference;  // previous close; nothing for the code's first bar
};

struct TYear {
    int Year = 0;
    qint32 High = 0, Low = 0;  // of its bars
    std::vector<TYearPoint> Points;
    size_t First = 0;  // where the line begins; in the code's first year, at the first trade
    bool IsVisible = true;
};

/// Splits daily bars by calendar year, the oldest first. With `all365`, every year has its days at the same
/// places: the n-th point is the n-th day of a year without 29 February, up to `today` (yyyymmdd).
std::vector<TYear> SplitYears(const std::vector<datacenter::TKLineBar>& bars, bool all365, int today);

}  // namespace views
