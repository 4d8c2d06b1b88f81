#pragma once

#include "intraday/chart/SlotChart.h"

namespace intraday {

/// The tick chart: a slot for each trade, of which the window shows the last ones.
class TTickChart : public TSlotChart {
public:
    bool HasCode = false;
    /// Trades across the window; fewer when there aren't as many.
    int Capacity = 200;
    /// A twentieth more or less.
    void Zoom(bool in);

    bool IsEmpty() const override { return !HasCode; }
    TWindow Window() const override;
    std::vector<TTimeMark> TimeMarks() const override;
    /// Prices are compared with the first trade of the window.
    void PrepareScales() override;
};

}  // namespace intraday
