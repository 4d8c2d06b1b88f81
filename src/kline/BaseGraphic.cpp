#include "kline/BaseGraphic.h"

#include "kline/Axes.h"
#include "kline/Crosshair.h"
#include "kline/SeriesPainters.h"

#include <QMouseEvent>

namespace kline {

TXBaseGaphic::TXBaseGaphic(QWidget* parent) : TLayeredCanvas(parent) {
    setFocusPolicy(Qt::StrongFocus);
    setMouseTracking(true);
}

void TXBaseGaphic::PaintBuffer(controls::TXGraphic& graphic) {
    Chart.Layout(size());
    PaintAxes(graphic, Chart);
    if (!Chart.CodeText.isEmpty()) PaintPanes(graphic, Chart);
    Chart.Repaint = ERepaint::Nothing;
    // Live bars and scrolling change what stands under a resting crosshair.
    QMetaObject::invokeMethod(
        this, [this] { Chart.TellCursorBar(); }, Qt::QueuedConnection);
}

void TXBaseGaphic::LayoutScreen() {
    crosshair_ = LayoutCrosshair(Chart);
    const TDrag& drag = Chart.Drag;
    splitterY_ = drag.Kind == EDrag::Splitter ? std::optional(drag.To.y()) : std::nullopt;
}

void TXBaseGaphic::PaintScreen(controls::TXGraphic& graphic) {
    LayoutScreen();
    if (crosshair_) crosshair_->Paint(graphic);
    if (splitterY_) {
        graphic.SetPenColor(Chart.Look.FrameColor);
        graphic.DrawLine(0, *splitterY_, width(), *splitterY_);
    }
    if (Chart.Tool) Chart.Tool->Paint(graphic);
}

QRegion TXBaseGaphic::ScreenArea() const {
    if (Chart.Tool) return rect();
    QRegion area = crosshair_ ? crosshair_->Area() : QRegion();
    if (splitterY_) area += QRect(0, int(*splitterY_) - 1, width(), 3);
    return area;
}

void TXBaseGaphic::Redraw() {
    setCursor(input_.Pointer());
    switch (std::exchange(Chart.Repaint, ERepaint::Nothing)) {
        case ERepaint::Everything:
            RequestRepaint();
            break;
        case ERepaint::Screen: {
            const QRegion before = ScreenArea();
            LayoutScreen();
            UpdateScreen(before + ScreenArea());
            break;
        }
        case ERepaint::Nothing:
            break;
    }
}

void TXBaseGaphic::mousePressEvent(QMouseEvent* event) {
    doubleClicked_ = false;
    input_.MouseDown(event->button(), event->position());
    Redraw();
}

void TXBaseGaphic::mouseDoubleClickEvent(QMouseEvent* event) {
    mousePressEvent(event);
    doubleClicked_ = true;
}

void TXBaseGaphic::mouseMoveEvent(QMouseEvent* event) {
    input_.MouseMove(event->position());
    Redraw();
}

void TXBaseGaphic::mouseReleaseEvent(QMouseEvent* event) {
    const bool click = !doubleClicked_ && rect().contains(event->position().toPoint());
    input_.MouseUp(event->button(), event->position(), event->modifiers(), click);
    Redraw();
}

void TXBaseGaphic::wheelEvent(QWheelEvent* event) {
    event->setAccepted(input_.Wheel(event->angleDelta().y()));
    Redraw();
}

void TXBaseGaphic::keyPressEvent(QKeyEvent* event) {
    event->setAccepted(input_.KeyDown(event->key(), event->modifiers()));
    Redraw();
}

void TXBaseGaphic::keyReleaseEvent(QKeyEvent* event) {
    input_.KeyUp(event->key(), event->modifiers());
    Redraw();
}

}  // namespace kline
