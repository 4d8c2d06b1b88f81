#pragma once

#include <QRectF>

#include <vector>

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

/// A deal of the simulated trading, marked in the chart at the bar of its time.
struct TSimulatedDeal {
    quint32 BarTime = 0;
    double Price = 0;
    bool Sell = false;
    bool Highlighted = false;
    QRectF Dot = {};  // where the chart drew it last
};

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
    std::vector<TSimulatedDeal> SimulatedDeals;
};
TSharedChart& SharedChart();

using foundation::GetPageCssPath;

}  // namespace pages
