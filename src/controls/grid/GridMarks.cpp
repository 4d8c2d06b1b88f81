#include "controls/grid/GridMarks.h"

#include "controls/XGraphic.h"

namespace controls {

namespace {

constexpr int MarkSize = 11;
constexpr int Phases = 6;

}  // namespace

void DrawWaitingMark(TXGraphic& graphic, const QPoint& at, int countdown) {
    const QRectF circle(at, QSizeF(MarkSize, MarkSize));
    QPainterPath ring;
    ring.addEllipse(circle);
    ring.addEllipse(circle.adjusted(1.5, 1.5, -1.5, -1.5));
    const double step = 360.0 / Phases;
    QPainterPath hand(circle.center());
    hand.arcTo(circle.adjusted(1, 1, -1, -1), 90 + step * (countdown % Phases), step);
    graphic.SetBrushColor(Qt::red);
    graphic.FillPath(ring);
    graphic.FillPath(hand);
}

}  // namespace controls
