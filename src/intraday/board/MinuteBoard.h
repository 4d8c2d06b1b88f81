#pragma once

#include "intraday/minutes/LineCalculator.h"
#include "pages/ValueBoard.h"

namespace intraday {

/// The window with the values under the crosshair of the intraday chart.
class TDailyEGHintForm : public pages::TValueBoard {
public:
    TDailyEGHintForm(const datacenter::TCodeHandler& codes, QWidget* parent);

    /// Loads rows, colours and fonts for the code.
    void ApplyCode(const datacenter::TQuoteCode& code);
    /// Makes the window narrow, for the small page.
    void SetCompact(bool compact);
    /// `timeShift`: seconds to add to the market's time for the one that is shown.
    void ShowMinute(const datacenter::TQuoteCode& code, const TDailyCARecord& minute, double reference,
                    int timeShift);

private:
    const datacenter::TCodeHandler& codes_;
    bool compact_ = false;
};

}  // namespace intraday
