#include "controls/chart/SurfaceCanvas.h"

#include <QHelpEvent>
#include <QMouseEvent>
#include <QToolTip>

#include "controls/WheelNotches.h"

namespace controls {

TSurfaceCanvas::TSurfaceCanvas(QWidget* parent) : TLayeredCanvas(parent) {
    setFocusPolicy(Qt::StrongFocus);
    setMouseTracking(true);
}

QRegion TSurfaceCanvas::LayoutScreen() {
    crosshair_ = LayoutCrosshair();
    if (Input().Surface().Tool) return rect();
    QRegion area = crosshair_ ? crosshair_->Area() : QRegion();
    if (const TChartDrag* drag = Input().Drag()) area += drag->Area();
    if (const THotArea* hot = Input().HoveredArea(); hot && hot->Hover)
        area += hot->Rect.toAlignedRect().adjusted(-1, -1, 1, 1);
    if (const THotArea* pressed = Input().PressedArea()) area += pressed->Rect.toAlignedRect();
    return area;
}

void TSurfaceCanvas::PaintScreen(TXGraphic& graphic) {
    screenArea_ = LayoutScreen();
    if (const THotArea* hot = Input().HoveredArea(); hot && hot->Hover) hot->Hover(graphic);
    if (const THotArea* pressed = Input().PressedArea()) PaintPressed(graphic, pressed->Rect);
    if (crosshair_) crosshair_->Paint(graphic);
    if (const TChartDrag* drag = Input().Drag()) drag->Paint(graphic);
    if (Input().Surface().Tool) Input().Surface().Tool->Paint(graphic);
}

void TSurfaceCanvas::Redraw() {
    if (Input().Cursor() != cursor()) setCursor(Input().Cursor());
    switch (std::exchange(Input().Surface().Repaint, ERepaint::Nothing)) {
        case ERepaint::Everything:
            RequestRepaint();
            break;
        case ERepaint::Screen: {
            const QRegion before = screenArea_;
            screenArea_ = LayoutScreen();
            UpdateScreen(before + screenArea_);
            break;
        }
        case ERepaint::Nothing:
            break;
    }
}

TPointer TSurfaceCanvas::PointerOf(const QMouseEvent& event) const {
    return {event.position(), event.button(), event.modifiers(), isSecond_};
}

void TSurfaceCanvas::mousePressEvent(QMouseEvent* event) {
    isSecond_ = event->type() == QEvent::MouseButtonDblClick;
    Input().MouseDown(PointerOf(*event));
    Redraw();
}

void TSurfaceCanvas::mouseDoubleClickEvent(QMouseEvent* event) {
    mousePressEvent(event);
}

void TSurfaceCanvas::mouseMoveEvent(QMouseEvent* event) {
    Input().MouseMove(PointerOf(*event));
    Redraw();
}

void TSurfaceCanvas::mouseReleaseEvent(QMouseEvent* event) {
    Input().MouseUp(PointerOf(*event));
    Redraw();
}

void TSurfaceCanvas::leaveEvent(QEvent*) {
    Input().MouseLeave();
    Redraw();
}

void TSurfaceCanvas::hideEvent(QHideEvent* event) {
    Input().CancelDrag();
    TLayeredCanvas::hideEvent(event);
}

void TSurfaceCanvas::wheelEvent(QWheelEvent* event) {
    event->setAccepted(Input().Wheel(TakeNotches(*this, *event)));
    Redraw();
}

bool TSurfaceCanvas::TakeKey(int key, Qt::KeyboardModifiers modifiers) {
    const bool taken = (key == Qt::Key_Escape && Input().CancelDrag()) || Input().KeyDown(key, modifiers);
    Redraw();
    return taken;
}

void TSurfaceCanvas::keyPressEvent(QKeyEvent* event) {
    event->setAccepted(TakeKey(event->key(), event->modifiers()));
}

bool TSurfaceCanvas::event(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return TLayeredCanvas::event(event);
    const auto& help = static_cast<const QHelpEvent&>(*event);
    const THotArea* area = Input().Surface().HotAreaAt(help.pos());
    // It closes when the mouse leaves the area. Elsewhere, a hint that the page has opened must stay.
    if (area && !area->Hint.isEmpty())
        QToolTip::showText(help.globalPos(), area->Hint, this, area->Rect.toAlignedRect());
    return true;
}

}  // namespace controls
