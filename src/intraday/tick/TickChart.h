#pragma once

#include "intraday/chart/SlotChart.h"

namespace intraday {

/// The tick chart, with a slot for each trade. It shows the newest ones.
class TTickChart : public TSlotChart {
public:
    static constexpr int UsualCapacity = 200;
    bool HasCode = false;
    /// Number of trades across the chart, if there are as many.
    int Capacity = UsualCapacity;
    /// Shows a twentieth fewer trades, or more.
    void Zoom(bool in);

    bool IsEmpty() const override { return !HasCode; }
    TWindow Window() const override;
    std::vector<TTimeMark> TimeMarks() const override;
    /// Makes the first visible trade the reference price.
    void PrepareScales() override;
};

}  // namespace intraday
