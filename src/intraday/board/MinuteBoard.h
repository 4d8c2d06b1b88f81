#pragma once

#include "intraday/minutes/LineCalculator.h"
#include "pages/ValueBoard.h"

namespace intraday {

/// The value window of the intraday chart.
class TDailyEGHintForm : public pages::TValueBoard {
public:
    TDailyEGHintForm(const datacenter::TCodeHandler& codes, QWidget* parent);

    /// Rows, colours and fonts for the code.
    void ApplyCode(const datacenter::TQuoteCode& code);
    /// The small page's narrow form.
    void SetCompact(bool compact);
    /// `timeShift`: seconds from the market's clock to the shown one.
    void ShowMinute(const datacenter::TQuoteCode& code, const TDailyCARecord& minute, double reference,
                    int timeShift);

private:
    const datacenter::TCodeHandler& codes_;
    bool compact_ = false;
};

}  // namespace intraday
