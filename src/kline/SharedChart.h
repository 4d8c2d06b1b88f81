#pragma once

#include "datacenter/Records.h"

namespace kline {

/// What all K-line charts of the process have in common.
struct TSharedChart {
    int KMode = 0;               // candles and sticks: 0 flat, 1 three-dimensional blocks
    bool LastPriceLine = false;  // a line across the main pane at the newest close
    bool SignalTexts = true;     // texts of the trading signals at their bars (setting "JYSHint")

    /// Simulated trading: the user projects one more bar behind the newest visible one.
    bool SimTradeMode = false;
    bool EditingBar = false;             // its four handles are shown
    datacenter::TKLineBar SimulatedBar;  // scaled prices; time 0: there is none
    int SimulatedPosition = 0;           // FirstBar when the editing started: the bar stands in that slot
    int PeriodSeconds = 0;               // length of one bar, kept by the chart page
};

TSharedChart& SharedChart();

}  // namespace kline
