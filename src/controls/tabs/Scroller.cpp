#include "controls/tabs/Scroller.h"

#include <QMouseEvent>
#include <QPainter>

#include "controls/skin/Pictures.h"
#include "controls/skin/PictureShapes.h"

namespace controls {

namespace {

constexpr int ButtonWidth = 19;
constexpr int ButtonDistance = ButtonWidth - 1;

bool IsRightHalf(const QPoint& point) {
    return point.x() >= ButtonWidth;
}

}  // namespace

TScroller::TScroller(QWidget* parent) : QWidget(parent) {
    setFixedSize(ButtonDistance + ButtonWidth, 20);
}

void TScroller::SetImageStyle(bool on) {
    imageStyle_ = on;
    update();
}

void TScroller::SetMax(int max) {
    if (max_ == max) return;
    max_ = qMax(0, max);
    update();
}

void TScroller::SetPosition(int position) {
    position = qBound(0, position, max_);
    if (position_ == position) return;
    position_ = position;
    update();
    Q_EMIT Click();
}

void TScroller::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    right_ = IsRightHalf(event->position().toPoint());
    pressed_ = down_ = CanMove(right_);
    update();
}

void TScroller::mouseMoveEvent(QMouseEvent* event) {
    if (!pressed_) return;
    const QPoint point = event->position().toPoint();
    const bool over = rect().contains(point) && IsRightHalf(point) == right_;
    if (over == down_) return;
    down_ = over;
    update();
}

void TScroller::mouseReleaseEvent(QMouseEvent*) {
    const bool moves = pressed_ && down_;
    pressed_ = down_ = false;
    update();
    if (moves) SetPosition(position_ + (right_ ? 1 : -1));
}

void TScroller::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    for (const bool right : {false, true}) {
        const bool pushed = down_ && right_ == right;
        const int left = right ? ButtonDistance : 0;
        if (imageStyle_) {
            const TPicture picture = right ? (pushed ? TPicture::rightafter : TPicture::rightbefore)
                                           : (pushed ? TPicture::leftafter : TPicture::leftbefore);
            painter.setOpacity(CanMove(right) ? 1 : 0.5);
            DrawPicture(painter, picture, QRectF(QPointF(left, 0), PictureSize(TPicture::leftbefore)));
        } else {
            shapes::DrawClassicArrow(painter, QRectF(left, 0, 16, 16), right, pushed, CanMove(right));
        }
    }
}

}  // namespace controls
