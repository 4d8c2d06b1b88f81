#pragma once

#include "datacenter/Records.h"
#include "pages/ValueBoard.h"

namespace intraday {

/// The window with the values under the crosshair of the tick chart.
class TTickDispForm : public pages::TValueBoard {
public:
    TTickDispForm(const datacenter::TCodeHandler& codes, QWidget* parent);

    /// Loads the rows for the code from the element `node` of the board's settings.
    void ApplyCode(const datacenter::TQuoteCode& code, const QString& node);
    void ShowTick(const datacenter::TQuoteCode& code, const datacenter::TTickRecord& tick,
                  quint32 volumeBefore, double reference, int timeShift);

private:
    const datacenter::TCodeHandler& codes_;
};

}  // namespace intraday
