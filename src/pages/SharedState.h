#pragma once

#include "datacenter/Records.h"
#include "foundation/Files.h"

namespace pages {

struct TChartPeriod {
    int Kind = 0;
    int Multiplier = 0;
};

/// What the pages of one program know of its charts. They get it from the registry when they are made.
struct TLastChart {
    datacenter::TQuoteCode Code;  // of the chart used last; the desk's code until a chart page sets another
    TChartPeriod Period;          // that a K-line page applied last; the trade-detail page follows it
};

using foundation::GetPageCssPath;

}  // namespace pages
