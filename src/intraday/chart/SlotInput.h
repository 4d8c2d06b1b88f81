#pragma once

#include "controls/chart/SurfaceInput.h"
#include "intraday/chart/SlotChart.h"

namespace intraday {

/// What mouse and keys do to a chart.
class TSlotInput : public controls::TSurfaceInput {
public:
    explicit TSlotInput(TSlotChart& chart) : TSurfaceInput(chart), chart_(chart) {}

    bool KeyDown(int key, Qt::KeyboardModifiers modifiers) override;

protected:
    void Pressed(const controls::TPointer& pointer) override;
    std::unique_ptr<controls::TChartDrag> StartDrag(const controls::TPointer& pointer) override;
    void Left() override;
    void Hover(const controls::TPointer& pointer) override;
    void Click(const controls::TPointer& pointer) override;
    void DoubleClick(const controls::TPointer& pointer) override;
    void RightClick(const controls::TPointer& pointer) override;
    void WheelStep(bool up) override;

private:
    void MoveCursor(const QPointF& at);

    TSlotChart& chart_;
};

}  // namespace intraday
