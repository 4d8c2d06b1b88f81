#pragma once

#include "datacenter/Records.h"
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

/// What all K-line charts of the process have in common.
struct TSharedChart {
    int KMode = 0;               // candles and sticks: 0 flat, 1 three-dimensional blocks
    bool LastPriceLine = false;  // a line across the main pane at the newest close
    bool SignalTexts = true;     // texts of the trading signals at their bars (setting "JYSHint")
};
TSharedChart& SharedChart();

using foundation::GetPageCssPath;

}  // namespace pages
