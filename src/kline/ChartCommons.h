#pragma once

#include "kline/Practice.h"
#include "pages/SharedState.h"

#include <memory>
#include <optional>
#include <vector>

namespace kline {

/// What all K-line charts of a program have in common; each gets it when it is made. Their settings files all
/// hold the saved part (`ReadChartCommons`).
struct TChartCommons {
    std::optional<int> KMode;    // candles and sticks: 0 flat, 1 three-dimensional blocks; unset: flat as yet
    bool SignalTexts = true;     // texts of the trading signals at their bars (setting "JYSHint")
    bool PeriodLayouts = false;  // each period keeps its own panes
    bool KeepView = true;        // the number of visible bars is remembered by code and period
    bool AskForWheel = true;     // what the mouse wheel should do
    bool FirstShow = true;       // the hint at the first chart is still to come
    bool FirstDraw = true;       // the same with the drawing tools

    bool LastPriceLine = false;              // a line across the main pane at the newest close
    bool ViewsChanged = false;               // numbers of visible bars, since they were saved
    bool AreRead = false;                    // from the settings
    std::vector<TSimTradeRecord> SimTrades;  // until the user clears them

    std::shared_ptr<pages::TLastChart> Last = std::make_shared<pages::TLastChart>();
};

}  // namespace kline
