#pragma once

#include "datacenter/Records.h"
#include "foundation/Files.h"

namespace pages {

struct TChartPeriod {
    int Kind = 0;
    int Multiplier = 0;
};

/// What the chart pages of a program share. They get it from `TPageRegistry` when they are created.
struct TLastChart {
    datacenter::TQuoteCode Code;  // of the last chart used; at first that of the desktop
    TChartPeriod Period;          // last one chosen in a K-line page; also for the trade details
};

using foundation::GetPageCssPath;

}  // namespace pages
