#include "controls/skin/PictureShapes.h"

#include <QPainter>
#include <QPainterPath>

#include "controls/skin/Theme.h"

namespace controls::shapes {

namespace {

void Prepare(QPainter& painter) {
    painter.setRenderHint(QPainter::Antialiasing);
}

/// A solid triangle around the centre; `size` is its length from base to tip.
QPolygonF Triangle(const QPointF& centre, double size, bool pointsRight) {
    const double tip = pointsRight ? size / 2 : -size / 2;
    return QPolygonF({centre + QPointF(-tip, -size), centre + QPointF(tip, 0), centre + QPointF(-tip, size)});
}

void FillShape(QPainter& painter, const QPolygonF& shape, const QColor& color) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawPolygon(shape);
}

/// A box with a line around it, on whole pixels.
void DrawBox(QPainter& painter, const QRectF& rect, const QColor& top, const QColor& bottom,
             const QColor& line) {
    QLinearGradient face(rect.topLeft(), rect.bottomLeft());
    face.setColorAt(0, top);
    face.setColorAt(1, bottom);
    painter.setPen(QPen(line, 1));
    painter.setBrush(face);
    painter.drawRoundedRect(rect.adjusted(0.5, 0.5, -0.5, -0.5), 2, 2);
}

constexpr QColor Light{200, 200, 200};

void DrawTab(QPainter& painter, const QRectF& rect, const QColor& top, const QColor& bottom,
             const QColor& line) {
    Prepare(painter);
    const QRectF r = rect.adjusted(0.5, 0, -0.5, -0.5);
    const double slant = 12;
    const double round = 3;
    QPainterPath tab(r.topLeft());
    tab.lineTo(r.left() + slant - round / 2, r.bottom() - round);
    tab.quadTo(r.left() + slant, r.bottom(), r.left() + slant + round, r.bottom());
    tab.lineTo(r.right() - slant - round, r.bottom());
    tab.quadTo(r.right() - slant, r.bottom(), r.right() - slant + round / 2, r.bottom() - round);
    tab.lineTo(r.topRight());
    QLinearGradient face(r.topLeft(), r.bottomLeft());
    face.setColorAt(0, top);
    face.setColorAt(1, bottom);
    painter.fillPath(tab, face);
    painter.strokePath(tab, QPen(line, 1));
}

}  // namespace

void DrawScrollButton(QPainter& painter, const QRectF& rect, bool pointsRight, bool pushed) {
    Prepare(painter);
    if (pushed)
        DrawBox(painter, rect, QColor(30, 30, 30), QColor(40, 40, 40), theme::Accent);
    else
        DrawBox(painter, rect, QColor(70, 70, 70), QColor(53, 53, 53), QColor(77, 77, 77));
    FillShape(painter, Triangle(rect.center(), 4.5, pointsRight), pushed ? QColor(theme::BrightText) : Light);
}

void DrawUnselectedTab(QPainter& painter, const QRectF& rect) {
    DrawTab(painter, rect, QColor(58, 58, 58), QColor(44, 44, 44), QColor(92, 92, 92));
}

void DrawSelectedTab(QPainter& painter, const QRectF& rect) {
    DrawTab(painter, rect, QColor(44, 92, 152), QColor(58, 118, 190), QColor(110, 160, 222));
}

void DrawAddTab(QPainter& painter, const QRectF& rect) {
    Prepare(painter);
    DrawBox(painter, rect, QColor(58, 58, 58), QColor(44, 44, 44), QColor(92, 92, 92));
    const QPointF centre = rect.center();
    painter.setPen(QPen(Light, 1.6));
    painter.drawLine(centre - QPointF(4.5, 0), centre + QPointF(4.5, 0));
    painter.drawLine(centre - QPointF(0, 4.5), centre + QPointF(0, 4.5));
}

void DrawBarArrow(QPainter& painter, const QRectF& rect, bool pointsRight) {
    Prepare(painter);
    FillShape(painter, Triangle(rect.center(), 4.5, pointsRight), QColor(160, 160, 160));
}

void DrawBarThumb(QPainter& painter, const QRectF& rect) {
    Prepare(painter);
    DrawBox(painter, rect, QColor(70, 70, 70), QColor(53, 53, 53), QColor(96, 96, 96));
    for (const int shift : {-3, 0, 3})
        painter.fillRect(QRectF(qRound(rect.center().x()) + shift, rect.top() + 6, 1, rect.height() - 12),
                         QColor(130, 130, 130));
}

void DrawDropDownButton(QPainter& painter, const QRectF& rect) {
    Prepare(painter);
    DrawBox(painter, rect, QColor(70, 70, 70), QColor(53, 53, 53), QColor(77, 77, 77));
    const QPointF centre = rect.center();
    FillShape(
        painter,
        QPolygonF({centre + QPointF(-4.5, -2.25), centre + QPointF(4.5, -2.25), centre + QPointF(0, 2.25)}),
        Light);
}

void DrawClassicArrow(QPainter& painter, const QRectF& rect, bool pointsRight, bool pushed, bool enabled) {
    Prepare(painter);
    const QColor lime(0, 255, 0);
    painter.setPen(QPen(enabled ? lime : QColor(0, 150, 0), enabled ? 1.6 : 1, Qt::SolidLine, Qt::RoundCap,
                        Qt::RoundJoin));
    painter.setBrush(pushed ? QBrush(Qt::white) : QBrush(Qt::NoBrush));
    painter.drawPolygon(Triangle(rect.center(), 6, pointsRight));
}

}  // namespace controls::shapes
