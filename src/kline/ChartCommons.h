#pragma once

#include "kline/Practice.h"
#include "pages/SharedState.h"

#include <memory>
#include <optional>
#include <vector>

namespace kline {

/// Settings and state that all K-line charts of the program share. Every chart writes the saved part into its
/// own settings file; see `ReadChartCommons`.
struct TChartCommons {
    std::optional<int> KMode;    // look of candles and sticks: 0 or unset flat, 1 three-dimensional
    bool SignalTexts = true;     // texts of the trading signals at their bars (setting "JYSHint")
    bool PeriodLayouts = false;  // each period keeps its own panes
    bool KeepView = true;        // save the number of visible bars by code and period
    bool AskForWheel = true;     // ask what the mouse wheel is for when it is first used
    bool FirstShow = true;       // the hint for the first chart hasn't been shown yet
    bool FirstDraw = true;       // the hint for the drawing tools hasn't been shown yet

    bool TellNoIndicators = true;            // the user doesn't know yet that the catalogue is empty
    bool LastPriceLine = false;              // a line across the main pane at the newest close
    bool ViewsChanged = false;               // some numbers of visible bars aren't saved yet
    bool AreRead = false;                    // the settings files have been read
    std::vector<TSimTradeRecord> SimTrades;  // deals of practice trading, until the user clears them

    std::shared_ptr<pages::TLastChart> Last = std::make_shared<pages::TLastChart>();
};

}  // namespace kline
