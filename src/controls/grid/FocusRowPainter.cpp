#include "controls/grid/FocusRowPainter.h"

#include "controls/XGraphic.h"

#include <array>

namespace controls {

namespace {

/// A frame in the selection pen, with a translucent colour over the row. On a dark background, it lightens
/// only the background: over the texts, it would dim the very row that the user looks at.
class TPriceGridDrawFocusRectDefault : public TPriceGridDrawFocusRect {
public:
    void DrawFocusRect(const QRect& row, const QColor& color, TXGraphic& graphic) const override {
        if (color.lightness() < 128) {
            graphic.Painter().setCompositionMode(QPainter::CompositionMode_Lighten);
            graphic.FillRect(row, graphic.GetPenColor().darker(400));
            graphic.Painter().setCompositionMode(QPainter::CompositionMode_SourceOver);
        } else {
            graphic.FillRect(row, QColor(45, 45, 45, 75));
        }
        graphic.DrawFrame(row);
    }
};

/// Fills the rectangle with gradients from the four edges to the centre.
void FillTowardsCentre(const QRectF& r, const QGradientStops& centreToEdge, TXGraphic& graphic) {
    const QPointF centre = r.center();
    const std::array corners{r.topLeft(), r.topRight(), r.bottomRight(), r.bottomLeft()};
    QPainter& painter = graphic.Painter();
    painter.setPen(Qt::NoPen);
    for (size_t i = 0; i < corners.size(); ++i) {
        const QPointF& from = corners[i];
        const QPointF& to = corners[(i + 1) % corners.size()];
        const bool level = from.y() == to.y();
        QLinearGradient gradient(centre,
                                 level ? QPointF(centre.x(), from.y()) : QPointF(from.x(), centre.y()));
        gradient.setStops(centreToEdge);
        painter.setBrush(gradient);
        painter.drawPolygon(QPolygonF{centre, from, to});
    }
}

QColor Translucent(QColor color, int alpha) {
    color.setAlpha(alpha);
    return color;
}

class TPriceGridDrawFocusRectPathGradientBrush : public TPriceGridDrawFocusRect {
public:
    void DrawFocusRect(const QRect& row, const QColor& color, TXGraphic& graphic) const override {
        FillTowardsCentre(row, {{0, Translucent(color, 50)}, {1, Translucent(Qt::white, 50)}}, graphic);
    }
};

class TPriceGridDrawFocusRectPathGradientBrush2 : public TPriceGridDrawFocusRect {
public:
    void DrawFocusRect(const QRect& row, const QColor& color, TXGraphic& graphic) const override {
        const QColor white = Translucent(Qt::white, 128);
        FillTowardsCentre(row, {{0, white}, {0.5, Translucent(color, 128)}, {1, white}}, graphic);
    }
};

template <typename TPainter>
std::unique_ptr<TPriceGridDrawFocusRect> Make() {
    return std::make_unique<TPainter>();
}

struct TEntry {
    TFocusRectPainterKind Kind;
    std::unique_ptr<TPriceGridDrawFocusRect> (*Make)();
};

/// All kinds by their index; the first one is the default.
const std::array<TEntry, 3>& Entries() {
    static const std::array<TEntry, 3> entries{{
        {{QStringLiteral("Default"), QStringLiteral("cPriceGridDrawFocusRectDefaultClassNameId"),
          QStringLiteral("默认")},
         Make<TPriceGridDrawFocusRectDefault>},
        {{QStringLiteral("PathGradientBrush"),
          QStringLiteral("cPriceGridDrawFocusRectPathGradientBrushNameId"),
          QStringLiteral("四周向中心渐进色. 默认值: Alpha = 50")},
         Make<TPriceGridDrawFocusRectPathGradientBrush>},
        {{QStringLiteral("PathGradientBrush2"),
          QStringLiteral("cPriceGridDrawFocusRectPathGradientBrush2NameId"),
          QStringLiteral("四周向中心分阶段渐进色. 默认值: Alpha = 128, 阶段=(0, 0.25, 1)")},
         Make<TPriceGridDrawFocusRectPathGradientBrush2>},
    }};
    return entries;
}

}  // namespace

int FocusRectPainterCount() {
    return int(Entries().size());
}

const TFocusRectPainterKind& FocusRectPainterKind(int index) {
    return Entries().at(size_t(index)).Kind;
}

int IndexOfFocusRectPainter(const QString& name) {
    for (int i = 0; i < FocusRectPainterCount(); ++i) {
        if (FocusRectPainterKind(i).Name == name) return i;
    }
    return 0;
}

std::unique_ptr<TPriceGridDrawFocusRect> MakeFocusRectPainter(int index) {
    return Entries()[index >= 0 && index < FocusRectPainterCount() ? size_t(index) : 0].Make();
}

}  // namespace controls
