#include "controls/tabs/PanelEx.h"

#include <QMouseEvent>
#include <QPainter>

namespace controls {

TPanelEx::TPanelEx(QWidget* parent) : QWidget(parent) {}

void TPanelEx::SetTransparent(bool on) {
    if (transparent_ == on) return;
    transparent_ = on;
    update();
}

void TPanelEx::SetColor(const QColor& color) {
    QPalette colors = palette();
    colors.setColor(QPalette::Window, color);
    setPalette(colors);
}

void TPanelEx::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    // The parent is already painted there, so a transparent panel paints nothing over it.
    if (!transparent_) painter.fillRect(rect(), palette().window());
    if (OnPaint) OnPaint(painter);
}

TBasePanelEx::TBasePanelEx(QWidget* parent) : QWidget(parent) {
    setFocusPolicy(Qt::StrongFocus);
}

void TBasePanelEx::PanelClick(const QPoint&) {}

void TBasePanelEx::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && !closing_) PanelClick(event->position().toPoint());
}

}  // namespace controls
