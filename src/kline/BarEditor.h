#pragma once

#include "kline/Chart.h"

namespace kline {

/// Lets the user project one more bar after the newest visible one, in practice trading. Handles at its open,
/// high, low and close can be moved with the mouse or the keys.
class TBarEditor {
public:
    explicit TBarEditor(TChart& chart) : chart_(chart) {}

    bool IsOn() const;
    void Start();
    /// Selects the handle at the point, if there is one.
    void Press(const QPointF& point);
    /// Moves the selected handle to where the drag ends.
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
