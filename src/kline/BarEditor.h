#pragma once

#include "kline/Chart.h"

namespace kline {

/// Edits the bar that the user projects behind the newest visible one: four handles at its prices, moved with
/// the mouse or the keys.
class TBarEditor {
public:
    explicit TBarEditor(TChart& chart) : chart_(chart) {}

    bool IsOn() const;
    void Start();
    /// Chooses the handle at the point, if there is one.
    void Press(const QPointF& point);
    /// Brings the chosen handle to where the drag ends.
    std::unique_ptr<controls::TChartDrag> StartDrag();
    bool KeyDown(int key);

private:
    void End(bool keepBar);
    void SelectHandle(int handle);
    void SetHandlePrice(double scaledPrice);
    void NudgeHandle(int direction);

    TChart& chart_;
};

}  // namespace kline
