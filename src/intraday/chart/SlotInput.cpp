#include "intraday/chart/SlotInput.h"

#include "controls/XGraphic.h"
#include "intraday/chart/MouseGesture.h"

namespace intraday {

using controls::ERepaint;
using controls::TPointer;

namespace {

/// Draws a gesture with the right mouse button, and shows its trail.
class TGestureDrag : public controls::TChartDrag {
public:
    TGestureDrag(TSlotChart& chart, const QPointF& at) : chart_(chart), trail_{at} { gesture_.Start(at); }

    bool IsFarEnough(const QPointF& way) const override { return TMouseGesture::IsStroke(way); }
    void Move(const TPointer& pointer) override {
        gesture_.Move(pointer.At);
        trail_.push_back(pointer.At);
        chart_.MarkForRepaint(ERepaint::Screen);
    }
    void Release(const TPointer& pointer) override {
        if (const int gesture = gesture_.Finish(); gesture != 0 && chart_.Events.OnGesture) {
            chart_.Events.OnGesture(gesture);
        } else if (chart_.Events.OnMenu) {
            chart_.Events.OnMenu(pointer.At);
        }
    }
    void Paint(controls::TXGraphic& graphic) const override {
        graphic.SetGdiPlus(true);
        graphic.SetPenColor(QColor(255, 255, 0));
        graphic.SetPenWidth(4);
        graphic.DrawPolyline(trail_);
        graphic.SetPenWidth(1);
        graphic.SetGdiPlus(false);
    }
    QRegion Area() const override {
        QRectF area(trail_.front(), trail_.front());
        for (const QPointF& point : trail_)
            area |= QRectF(point, QSizeF(1, 1));
        return area.toAlignedRect().adjusted(-4, -4, 4, 4);
    }

private:
    TSlotChart& chart_;
    TMouseGesture gesture_;
    std::vector<QPointF> trail_;
};

}  // namespace

void TSlotInput::MoveCursor(const QPointF& at) {
    chart_.Cursor = at;
    chart_.TellCursor();
    chart_.MarkForRepaint(ERepaint::Screen);
}

void TSlotInput::Left() {
    if (!chart_.CrosshairShown) MoveCursor({-1, -1});
}

void TSlotInput::Pressed(const TPointer& pointer) {
    chart_.Active = true;
    if (chart_.Events.OnPressed) chart_.Events.OnPressed();
    if (!std::exchange(chart_.FollowMouse, true)) MoveCursor(pointer.At);
}

std::unique_ptr<controls::TChartDrag> TSlotInput::StartDrag(const TPointer& pointer) {
    if (pointer.Button != Qt::RightButton || pointer.Modifiers != Qt::NoModifier) return nullptr;
    return std::make_unique<TGestureDrag>(chart_, pointer.At);
}

void TSlotInput::Hover(const TPointer& pointer) {
    if (chart_.FollowMouse) MoveCursor(pointer.At);
}

void TSlotInput::Click(const TPointer& pointer) {
    if (!chart_.PaneAt(pointer.At)) return;
    chart_.Cursor = pointer.At;
    chart_.SetCrosshairShown(!chart_.CrosshairShown);
}

void TSlotInput::DoubleClick(const TPointer& pointer) {
    const TDailySubGraphic* price = chart_.PricePane();
    if (!price || !price->OuterRect.contains(pointer.At)) return;
    const QRectF& plot = price->PlotRect;
    const bool onScale = pointer.At.x() < plot.left() || pointer.At.x() > plot.right();
    if (onScale && pointer.At.y() >= plot.top() && chart_.Events.OnBasePrice)
        chart_.Events.OnBasePrice(
            std::round(chart_.TopPane(*chart_.PricePane()).Left.YToValue(pointer.At.y())));
}

void TSlotInput::RightClick(const TPointer& pointer) {
    TDailySubGraphic* found = chart_.PaneAt(pointer.At);
    if (found) {
        TDailySubGraphic& pane = chart_.TopPane(*found);
        auto* series = dynamic_cast<TDailySeries*>(pane.SeriesAtPoint(pointer.At));
        if (series && chart_.Events.OnSeriesRightClick)
            return chart_.Events.OnSeriesRightClick(pane, *series);
        if (chart_.Events.OnPaneRightClick && chart_.Events.OnPaneRightClick(pane)) return;
    }
    if (chart_.Events.OnMenu) chart_.Events.OnMenu(pointer.At);
}

void TSlotInput::WheelStep(bool up) {
    if (chart_.Events.OnWheel) chart_.Events.OnWheel(up);
}

bool TSlotInput::KeyDown(int key, Qt::KeyboardModifiers modifiers) {
    const auto raise = [](const auto& event) {
        if (event) event();
        return true;
    };
    if (chart_.Panes.empty()) return false;
    switch (key) {
        case Qt::Key_M:
            return modifiers == Qt::ControlModifier && raise(chart_.Events.OnCornerClick);
        case Qt::Key_Escape:
            if (!chart_.CrosshairShown) return false;
            chart_.SetCrosshairShown(false);
            return true;
        case Qt::Key_Left:
        case Qt::Key_Right:
            chart_.StepCursor(key == Qt::Key_Left ? -1 : 1);
            return true;
        case Qt::Key_Up:
        case Qt::Key_Down:
            if (chart_.Events.OnUpDownKey) chart_.Events.OnUpDownKey(key == Qt::Key_Up);
            return true;
        default:
            return false;
    }
}

}  // namespace intraday
