#include "kline/painters/SeriesPainters.h"

namespace kline {

namespace {

/// The colour with its strongest channel reduced to `share`.
QColor Shade(const QColor& color, double share) {
    QColor shade = color;
    if (color.red() > color.green() && color.red() > color.blue())
        shade.setRed(int(color.red() * share));
    else if (color.blue() >= color.green())
        shade.setBlue(int(color.blue() * share));
    else
        shade.setGreen(int(color.green() * share));
    return shade;
}

}  // namespace

void PaintBlock(controls::TXGraphic& graphic, const QRectF& rect, const QColor& color, bool highlighted) {
    const double front = rect.width() * 0.75;
    const double depth = std::max((front - 1) / 3, 0.0);
    const QRectF face = graphic.Snap(QRectF(rect.left(), rect.top(), front, rect.height()));
    const QPointF back(depth, -depth);
    const QPointF top[] = {face.topLeft(), face.topLeft() + back, face.topRight() + back, face.topRight()};
    const QPointF side[] = {face.topRight(), face.topRight() + back, face.bottomRight() + back,
                            face.bottomRight()};
    graphic.SetGdiPlus(false);
    graphic.SetBrushColor(Shade(color, 0.5));
    graphic.FillPolygon(top);
    graphic.FillPolygon(side);
    graphic.FillGradient(face, {{0, Shade(color, 0.2)}, {1, color}});
    graphic.SetPenColor(highlighted ? QColor(255, 255, 0) : Shade(color, 0.8));
    graphic.DrawFrame(face);
}

}  // namespace kline
