#pragma once

#include "controls/chart/SurfaceInput.h"
#include "kline/BarEditor.h"

namespace kline {

/// What clicks, drags, wheel and keys do to a K-line chart.
class TChartInput : public controls::TSurfaceInput {
public:
    explicit TChartInput(TChart& chart) : TSurfaceInput(chart), chart_(chart) {}

    bool KeyDown(int key, Qt::KeyboardModifiers modifiers) override;

protected:
    void Pressed(const controls::TPointer& pointer) override;
    std::unique_ptr<controls::TChartDrag> StartDrag(const controls::TPointer& pointer) override;
    void Hover(const controls::TPointer& pointer) override;
    void Left() override;
    void Clicking(const controls::TPointer& pointer) override;
    void Click(const controls::TPointer& pointer) override;
    void RightClick(const controls::TPointer& pointer) override;
    void WheelStep(bool up) override;

private:
    void ToggleCrosshair(int pane, const QPointF& point);
    bool ChartKey(int key, Qt::KeyboardModifiers modifiers);
    void StepCursor(int direction);
    void Scroll(int direction);

    TChart& chart_;
    TBarEditor barEditor_{chart_};
};

}  // namespace kline
