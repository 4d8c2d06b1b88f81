#pragma once

#include "kline/Chart.h"

namespace kline {

/// Mouse and keyboard of a chart, without a window: what a press, a drag or a key does to the chart.
class TChartInput {
public:
    explicit TChartInput(TChart& chart) : chart_(chart) {}

    void MouseDown(Qt::MouseButton button, const QPointF& point);
    void MouseMove(const QPointF& point);
    /// `click`: pressed and released within the chart, and no second press of a double click.
    void MouseUp(Qt::MouseButton button, const QPointF& point, Qt::KeyboardModifiers modifiers, bool click);
    /// False: not for the chart.
    bool Wheel(int delta);
    bool KeyDown(int key, Qt::KeyboardModifiers modifiers);
    void KeyUp(int key, Qt::KeyboardModifiers modifiers);

    Qt::CursorShape Pointer() const { return pointer_; }

private:
    TDrag StartDrag(Qt::MouseButton button, const QPointF& point) const;
    const THotArea* HotAreaAt(const QPointF& point) const;
    int SplitterAt(const QPointF& point) const;
    void Hover(const QPointF& point);
    void ScrollDrag(TDrag& drag);
    void DropSplitter(int upperPane, double y);
    void ZoomToDrag(const TDrag& drag);
    void Click(const QPointF& point);
    void RightClick(const QPointF& point);
    void ToggleCrosshair(int pane, const QPointF& point);
    bool SelectSeriesNear(TSubGraphic& pane, const QPointF& point);
    bool ChartKey(int key, Qt::KeyboardModifiers modifiers);
    void StepCursor(int direction);
    void Scroll(int direction);
    void ToggleSimTradeMode();

    // The bar that the user projects.
    bool IsEditingBar() const;
    bool EditingKey(int key);
    void SelectHandle(int handle);
    void StartEditing();
    void EndEditing(bool keepBar);
    void SetHandlePrice(double scaledPrice);
    void NudgeHandle(int direction);

    TChart& chart_;
    int wheelTurn_ = 0;
    Qt::CursorShape pointer_ = Qt::ArrowCursor;
};

}  // namespace kline
