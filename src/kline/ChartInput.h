#pragma once

#include "kline/Chart.h"

#include <optional>

namespace kline {

/// Mouse and keyboard of a chart, without a window: what a press, a drag or a key does to the chart.
class TChartInput {
public:
    explicit TChartInput(TChart& chart) : chart_(chart) {}

    bool Active = false;          // keys and wheel go to the active page alone
    bool LRMove = false;          // left and right arrows scroll instead of moving the crosshair
    bool WheelForChange = false;  // the wheel asks the page for another code instead of zooming

    void MouseDown(Qt::MouseButton button, const QPointF& point);
    void MouseMove(const QPointF& point);
    /// `click`: pressed and released within the chart, and no second press of a double click.
    void MouseUp(Qt::MouseButton button, const QPointF& point, Qt::KeyboardModifiers modifiers, bool click);
    /// False: not for the chart.
    bool Wheel(int delta);
    bool KeyDown(int key, Qt::KeyboardModifiers modifiers);
    void KeyUp(int key, Qt::KeyboardModifiers modifiers);

    Qt::CursorShape Pointer() const { return pointer_; }
    /// The row to which a border between two panes is being dragged.
    std::optional<double> SplitterY() const;

private:
    enum class EPress { None, Plot, Scroll, Splitter };

    int SplitterAt(const QPointF& point) const;
    void Hover(const QPointF& point);
    void DropSplitter(double y);
    void ZoomToDrag(const QPointF& end);
    void Click(const QPointF& point);
    void ToggleCrosshair(int pane, const QPointF& point);
    bool SelectSeriesNear(TSubGraphic& pane, const QPointF& point);
    void OpenMenu(const QPointF& point);
    bool ToggleSwitchAt(const QPointF& point);
    void StepCursor(int direction);
    void Scroll(int direction);

    // The bar that the user projects.
    bool IsEditingBar() const;
    void StartEditing();
    void EndEditing(bool keepBar);
    void SetHandlePrice(double scaledPrice);
    void NudgeHandle(int direction);

    TChart& chart_;
    EPress press_ = EPress::None;
    QPointF pressPoint_;
    int pressPane_ = -1;
    bool dragged_ = false;
    int dragStartBar_ = 0;
    int splitter_ = -1;  // pane above the border
    double splitterY_ = 0;
    int wheelTurn_ = 0;
    Qt::CursorShape pointer_ = Qt::ArrowCursor;
};

}  // namespace kline
