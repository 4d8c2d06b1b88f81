#include "controls/chart/Crosshair.h"

#include "controls/TextFont.h"

namespace controls {

void TChartTag::Fit() {
    const auto prepared = TTextFont::Get(Font);
    Rect = Text.isEmpty() ? QRectF() : QRectF(0, 0, prepared->Width(Text) + 4, prepared->Height() + 2);
}

void TChartTag::Paint(TXGraphic& graphic) const {
    if (Text.isEmpty()) return;
    graphic.FillRect(Rect, Ground);
    graphic.DrawFrame(Rect);
    graphic.SetFontColor(Ink);
    graphic.TextOutAt(Font, Text, Rect.topLeft() + QPointF(2, 1));
}

void TCrosshair::Place(const QRectF& plot, const QRectF& plots, const QSizeF& window) {
    const double x = Point.x(), y = Point.y();
    Second.Fit();
    Second.Rect.moveTopLeft(
        {std::min(plot.right() + 1, window.width() - Second.Rect.width()), y - Second.Rect.height() / 2});
    if (IsOff) {
        Value.Fit();
        const QSizeF size = Value.Rect.size();
        const bool fitsLeft = size.width() <= plot.left();
        Value.Rect.moveTopLeft({fitsLeft ? plot.left() - size.width()
                                         : std::min(plot.right() + 1, window.width() - size.width()),
                                y - size.height() / 2});
        return;
    }
    Across = QRectF(plot.left(), y, plot.width(), 1);
    Upright = QRectF(x, plots.top(), 1, plots.height());

    Value.Fit();
    const double right = x + 2 + Value.Rect.width();
    const double above = y - 2 - Value.Rect.height();
    Value.Rect.moveTopLeft(
        {right < plot.right() ? x + 2 : x - 2 - Value.Rect.width(), above < plots.top() ? y + 3 : above});

    Moment.Fit();
    const QSizeF size = Moment.Rect.size();
    Moment.Rect.moveTopLeft({std::max(std::min(x + 2, plot.right() - 1 - size.width()), 0.0),
                             std::min(plots.bottom() + 1, window.height() - size.height())});
}

QRegion TCrosshair::Area() const {
    QRegion area;
    for (const QRectF& part : {Across, Upright, Value.Rect, Moment.Rect, Second.Rect}) {
        if (!part.isEmpty()) area += part.toAlignedRect().adjusted(-1, -1, 1, 1);
    }
    return area;
}

void TCrosshair::Paint(TXGraphic& graphic) const {
    graphic.SetGdiPlus(false);
    graphic.SetPenColor(Color);
    if (!IsOff) {
        graphic.DrawLine(Across.left(), Point.y(), Across.right(), Point.y());
        graphic.DrawLine(Point.x(), Upright.top(), Point.x(), Upright.bottom());
    }
    Value.Paint(graphic);
    Second.Paint(graphic);
    Moment.Paint(graphic);
}

}  // namespace controls
