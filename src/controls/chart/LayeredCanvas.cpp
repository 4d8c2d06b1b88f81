#include "controls/chart/LayeredCanvas.h"

#include "controls/XGraphic.h"

#include <QPaintEvent>

namespace controls {

TLayeredCanvas::TLayeredCanvas(QWidget* parent) : QWidget(parent) {
    constexpr int HoldTime = 250;
    setAttribute(Qt::WA_OpaquePaintEvent);
    hold_.setSingleShot(true);
    hold_.setInterval(HoldTime);
    connect(&hold_, &QTimer::timeout, this, [this] {
        isHeldEnough_ = true;
        update();
    });
}

void TLayeredCanvas::RequestRepaint(bool now) {
    rebuildPending_ = true;
    if (now)
        repaint();
    else
        update();
}

bool TLayeredCanvas::IsHeld() {
    isHeldEnough_ = isHeldEnough_ && IsLoading();
    if (!IsLoading() || isHeldEnough_)
        hold_.stop();
    else if (!hold_.isActive())
        hold_.start();
    return hold_.isActive();
}

void TLayeredCanvas::hideEvent(QHideEvent* event) {
    buffer_ = {};  // the page may return with another code
    QWidget::hideEvent(event);
}

void TLayeredCanvas::paintEvent(QPaintEvent* event) {
    const double ratio = devicePixelRatioF();
    const QSize pixels = (QSizeF(size()) * ratio).toSize();
    if (buffer_.size() != pixels || buffer_.devicePixelRatio() != ratio) {
        buffer_ = QImage(pixels, QImage::Format_RGB32);
        buffer_.setDevicePixelRatio(ratio);
        rebuildPending_ = isHeldEnough_ = true;
    }
    if (rebuildPending_ && !IsHeld()) {
        rebuildPending_ = false;
        TXGraphic graphic(&buffer_);
        PaintBuffer(graphic);
    }
    QPainter painter(this);
    // Rectangle by rectangle, as the copy is many times faster if the clip region is only one.
    for (const QRect& piece : event->region()) {
        painter.setClipRect(piece);
        painter.drawImage(0, 0, buffer_);
    }
    painter.setClipping(false);
    TXGraphic graphic(painter);
    PaintScreen(graphic);
}

void TLayeredCanvas::PaintPressed(TXGraphic& graphic, const QRectF& area) const {
    const QRect place = area.toAlignedRect() & rect();
    const double ratio = buffer_.devicePixelRatio();
    const QRectF seen(QPointF(place.topLeft()) * ratio, QSizeF(place.size() - QSize(1, 1)) * ratio);
    graphic.FillRect(place, Qt::black);
    graphic.Painter().drawImage(QRectF(place.adjusted(1, 1, 0, 0)), buffer_, seen);
}

}  // namespace controls
