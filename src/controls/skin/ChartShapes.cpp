#include "controls/skin/ChartShapes.h"

#include <QPainter>

namespace controls::shapes {

namespace {

constexpr QColor Line{196, 200, 205};

/// Scales the painter, so that a sign of any size can be drawn on a field of 16 x 16 units.
class TField {
public:
    TField(QPainter& painter, const QRectF& rect) : painter_(painter) {
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        const double side = std::min(rect.width(), rect.height());
        painter.translate(rect.center() - QPointF(side, side) / 2);
        painter.scale(side / 16, side / 16);
        painter.setBrush(Qt::NoBrush);
        SetPen(Line, 1.4);
    }
    ~TField() { painter_.restore(); }
    TField(const TField&) = delete;
    TField& operator=(const TField&) = delete;

    void SetPen(const QColor& color, double width) {
        painter_.setPen(QPen(color, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    }

private:
    QPainter& painter_;
};

}  // namespace

void DrawOwnCodeCorner(QPainter& painter, const QRectF& rect, bool lit) {
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(lit ? QColor(255, 152, 0) : QColor(92, 96, 102));
    painter.drawPolygon(QPolygonF({rect.topLeft(), rect.topRight(), rect.bottomLeft()}));
    const double side = std::min(rect.width(), rect.height());
    painter.setBrush(lit ? QColor(Qt::white) : QColor(40, 42, 46));
    painter.drawEllipse(rect.topLeft() + QPointF(side, side) * 0.31, side * 0.14, side * 0.14);
}

void DrawActiveMark(QPainter& painter, const QRectF& rect) {
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(47, 140, 255));
    const double slant = rect.height();
    painter.drawPolygon(QPolygonF({rect.topLeft(), rect.topRight(), rect.bottomRight() - QPointF(slant, 0),
                                   rect.bottomLeft() + QPointF(slant, 0)}));
}

void DrawTitleGround(QPainter& painter, const QRectF& rect) {
    QLinearGradient ground(rect.topLeft(), rect.bottomLeft());
    ground.setColorAt(0, QColor(70, 74, 80));
    ground.setColorAt(0.5, QColor(52, 55, 60));
    ground.setColorAt(1, QColor(38, 40, 44));
    painter.fillRect(rect, ground);
}

void DrawTradeSign(QPainter& painter, const QRectF& rect) {
    const TField field(painter, rect);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(240, 60, 50));
    painter.drawPolygon(QPolygonF({{4.5, 1.5}, {8, 6.5}, {6, 6.5}, {6, 14}, {3, 14}, {3, 6.5}, {1, 6.5}}));
    painter.setBrush(QColor(40, 180, 90));
    painter.drawPolygon(
        QPolygonF({{11.5, 14.5}, {8, 9.5}, {10, 9.5}, {10, 2}, {13, 2}, {13, 9.5}, {15, 9.5}}));
}

void DrawCloseSign(QPainter& painter, const QRectF& rect) {
    TField field(painter, rect);
    field.SetPen(Line, 2);
    painter.drawLine(QPointF(4, 4), QPointF(12, 12));
    painter.drawLine(QPointF(12, 4), QPointF(4, 12));
}

void DrawReshowSign(QPainter& painter, const QRectF& rect) {
    const TField field(painter, rect);
    painter.drawRoundedRect(QRectF(1.5, 2.5, 13, 11), 1.5, 1.5);
    painter.setBrush(Line);
    painter.drawPolygon(QPolygonF({{9.5, 5.5}, {9.5, 10.5}, {6, 8}}));
}

void DrawEraser(QPainter& painter, const QRectF& rect) {
    TField field(painter, rect);
    field.SetPen(Line, 1.2);
    painter.setBrush(QColor(232, 112, 120));
    painter.drawPolygon(QPolygonF({{2, 9.5}, {6, 5.5}, {10, 9.5}, {6, 13.5}}));
    painter.setBrush(QColor(90, 130, 200));
    painter.drawPolygon(QPolygonF({{6, 5.5}, {10, 1.5}, {14, 5.5}, {10, 9.5}}));
    painter.drawLine(QPointF(7, 14), QPointF(14, 14));
}

void DrawRefreshSign(QPainter& painter, const QRectF& rect) {
    TField field(painter, rect);
    field.SetPen(Line, 1.8);
    painter.drawArc(QRectF(3, 3, 10, 10), 60 * 16, 285 * 16);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Line);
    painter.drawPolygon(QPolygonF({{8.5, 0.5}, {14, 3}, {9.5, 7}}));
}

void DrawSpeechBubble(QPainter& painter, const QRectF& rect) {
    const TField field(painter, rect);
    painter.drawPolygon(
        QPolygonF({{1.5, 2}, {14.5, 2}, {14.5, 11}, {7.5, 11}, {4, 14.5}, {4, 11}, {1.5, 11}}));
    painter.drawLine(QPointF(4.5, 5), QPointF(11.5, 5));
    painter.drawLine(QPointF(4.5, 8), QPointF(9.5, 8));
}

void DrawSettingsSign(QPainter& painter, const QRectF& rect, bool lit) {
    TField field(painter, rect);
    field.SetPen(lit ? QColor(Qt::white) : QColor(165, 167, 170), 1.5);
    const double knobs[] = {10.5, 5, 9};
    for (int i = 0; i < 3; ++i) {
        const double y = 3 + i * 5;
        painter.drawLine(QPointF(1.5, y), QPointF(14.5, y));
        painter.setBrush(lit ? QColor(47, 140, 255) : QColor(60, 62, 66));
        painter.drawEllipse(QPointF(knobs[i], y), 1.8, 1.8);
    }
}

void DrawPen(QPainter& painter, const QRectF& rect) {
    TField field(painter, rect);
    field.SetPen(QColor(30, 30, 30), 1);
    painter.setBrush(QColor(255, 204, 0));
    painter.drawPolygon(QPolygonF({{3, 10}, {11, 2}, {14, 5}, {6, 13}}));
    painter.setBrush(Qt::white);
    painter.drawPolygon(QPolygonF({{0.5, 15.5}, {3, 10}, {6, 13}}));
}

}  // namespace controls::shapes
