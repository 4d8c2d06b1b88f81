#pragma once

#include "datacenter/QuoteCode.h"
#include "foundation/Files.h"

/// The few things that pages of different kinds share over the whole process.
namespace pages {

/// The code of the chart that was used last; the desk's code until a chart page sets another.
datacenter::TQuoteCode& ActiveChartCode();

/// The period that a K-line page applied last; the trade-detail page follows it.
struct TChartPeriod {
    int Kind = 0;
    int Multiplier = 0;
};
TChartPeriod& LastChartPeriod();

using foundation::GetPageCssPath;

}  // namespace pages
