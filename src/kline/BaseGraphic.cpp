#include "kline/BaseGraphic.h"

#include "kline/Axes.h"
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
}

void TXBaseGaphic::PaintScreen(controls::TXGraphic& graphic) {
    crosshair_ = LayoutCrosshair(Chart);
    if (crosshair_) PaintCrosshair(graphic, Chart, *crosshair_);
    splitterY_ = Input.SplitterY();
    if (splitterY_) {
        graphic.SetPenColor(Chart.Look.FrameColor);
        graphic.DrawLine(0, *splitterY_, width(), *splitterY_);
    }
}

QRegion TXBaseGaphic::ScreenArea() const {
    QRegion area = crosshair_ ? crosshair_->Area() : QRegion();
    if (splitterY_) area += QRect(0, int(*splitterY_) - 1, width(), 3);
    return area;
}

void TXBaseGaphic::ShowChanges() {
    setCursor(Input.Pointer());
    switch (std::exchange(Chart.Repaint, ERepaint::Nothing)) {
        case ERepaint::Everything:
            RequestRepaint();
            break;
        case ERepaint::Screen: {
            const QRegion before = ScreenArea();
            crosshair_ = LayoutCrosshair(Chart);
            splitterY_ = Input.SplitterY();
            UpdateScreen(before + ScreenArea());
            break;
        }
        case ERepaint::Nothing:
            break;
    }
}

void TXBaseGaphic::mousePressEvent(QMouseEvent* event) {
    doubleClicked_ = false;
    Input.MouseDown(event->button(), event->position());
    ShowChanges();
}

void TXBaseGaphic::mouseDoubleClickEvent(QMouseEvent* event) {
    mousePressEvent(event);
    doubleClicked_ = true;
}

void TXBaseGaphic::mouseMoveEvent(QMouseEvent* event) {
    Input.MouseMove(event->position());
    ShowChanges();
}

void TXBaseGaphic::mouseReleaseEvent(QMouseEvent* event) {
    const bool click = !doubleClicked_ && rect().contains(event->position().toPoint());
    Input.MouseUp(event->button(), event->position(), event->modifiers(), click);
    ShowChanges();
}

void TXBaseGaphic::wheelEvent(QWheelEvent* event) {
    event->setAccepted(Input.Wheel(event->angleDelta().y()));
    ShowChanges();
}

void TXBaseGaphic::keyPressEvent(QKeyEvent* event) {
    event->setAccepted(Input.KeyDown(event->key(), event->modifiers()));
    ShowChanges();
}

void TXBaseGaphic::keyReleaseEvent(QKeyEvent* event) {
    Input.KeyUp(event->key(), event->modifiers());
    ShowChanges();
}

}  // namespace kline
