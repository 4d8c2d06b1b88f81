#include "kline/tools/Figure.h"

#include "controls/TextFont.h"
#include "controls/XGraphic.h"
#include "foundation/TextTables.h"
#include "kline/tools/DrawingMode.h"
#include "kline/tools/Drawings.h"
#include "kline/tools/ToolKinds.h"

namespace kline {

namespace {

constexpr double HitReach = 3;

double DistanceTo(const QPointF& point, const QPointF& a, const QPointF& b) {
    const QPointF along = b - a;
    const double length = QPointF::dotProduct(along, along);
    const double part =
        length == 0 ? 0 : std::clamp(QPointF::dotProduct(point - a, along) / length, 0.0, 1.0);
    const QPointF gap = point - a - along * part;
    return std::hypot(gap.x(), gap.y());
}

void PaintLabels(controls::TXGraphic& graphic, const TFigure& figure, const QColor& color,
                 TLabelPlaces& labels) {
    const auto font = controls::TTextFont::Get(QFont(foundation::K("StrConst400"), 9));
    for (const TFigure::TLabel& label : figure.Labels) {
        const QSizeF size(font->Width(label.Text), font->Height());
        QPointF at = label.At;
        if (label.Corner & Qt::AlignRight) at.rx() -= size.width();
        if (label.Corner & Qt::AlignHCenter) at.rx() -= size.width() / 2;
        if (label.Corner & Qt::AlignBottom) at.ry() -= size.height();
        const QRectF area(at, size);
        if (!labels.Take(area)) continue;
        graphic.TextOutAt(*font, label.Text, at, color);
    }
}

}  // namespace

QFont TToolView::TextFont() const {
    return {foundation::K("StrConst400"), Item.FontSize};
}

TDrawPoint PointAt(const TChart& chart, const TSubGraphic& pane, const QPointF& pixel) {
    const TChartBars bars = chart.Bars();
    const int index = std::clamp(chart.FirstBar + chart.XToBar(pixel.x()), 0, std::max(bars.Count() - 1, 0));
    const datacenter::TKLineBar* bar = bars.Bar(index);
    return {bar ? bar->Time : 0, pane.Left.YToValue(pixel.y())};
}

std::optional<QPointF> PixelOf(const TChart& chart, const TSubGraphic& pane, const TDrawPoint& point) {
    const int bar = chart.Bars().FindBarByTime(point.Time);
    if (bar < 0 || !std::isfinite(point.Value)) return std::nullopt;
    return QPointF(chart.BarToX(bar - chart.FirstBar) + (chart.BodyWidth - 1) * 0.5,
                   pane.Left.ValueToY(point.Value));
}

std::optional<TFigure> FigureOf(const TChart& chart, const TDrawItem& item, bool isStored,
                                bool hasAllPoints) {
    const TToolKind* kind = FindToolKind(item.Kind);
    const TSubGraphic* pane = chart.Pane(item.Pane);
    if (!kind || !pane || pane->PlotRect.isEmpty()) return std::nullopt;
    TToolView view{chart, *pane, item, isStored, hasAllPoints, {}, {}, {}};
    QPointF* const pixels[] = {&view.P1, &view.P2, &view.P3};
    for (int i = 0; i < (kind->Points == 3 && hasAllPoints ? 3 : 2); ++i) {
        // Arrows and level lines don't use their first point, whose bar may not even be loaded.
        if (i == 0 && kind->Points == 1) continue;
        const TDrawPoint& point = item.Points[size_t(i)];
        std::optional<QPointF> pixel = PixelOf(chart, *pane, point);
        // The bar may not be loaded yet, as on a minute chart on the next day.
        if (!pixel && kind->OnlyHeights && std::isfinite(point.Value))
            pixel = QPointF(pane->PlotRect.left(), pane->Left.ValueToY(point.Value));
        if (!pixel) return std::nullopt;
        *pixels[i] = *pixel;
    }
    TFigure figure;
    if (!kind->Make(view, figure)) return std::nullopt;
    return figure;
}

bool IsHit(const TFigure& figure, const QPointF& point) {
    if (!figure.Box.isEmpty() && controls::PointInRect(point, figure.Box)) return true;
    for (const TFigure::TStroke& stroke : figure.Strokes) {
        for (size_t i = 1; i < stroke.Points.size(); ++i) {
            if (DistanceTo(point, stroke.Points[i - 1], stroke.Points[i]) <= HitReach) return true;
        }
    }
    return false;
}

void PaintFigure(controls::TXGraphic& graphic, const TChart& chart, const TDrawItem& item,
                 const TFigure& figure, const QColor& color, TLabelPlaces& labels) {
    const TSubGraphic& pane = *chart.Pane(item.Pane);
    graphic.SetClipRect(pane.PlotRect);
    graphic.SetGdiPlus(true);
    graphic.SetSmoothing(true);
    graphic.Alpha = 255;
    graphic.SetPenWidth(1);
    if (!figure.Lines.isEmpty()) {
        QColor ground = chart.Look.BackColor;
        ground.setAlpha(200);
        graphic.Painter().fillRect(graphic.Snap(figure.Box), ground);
    }
    for (const TFigure::TStroke& stroke : figure.Strokes) {
        const QColor ink = stroke.Color.isValid() ? stroke.Color : color;
        graphic.SetDotted(stroke.Dotted);
        if (stroke.Filled) {
            graphic.SetBrushColor(ink);
            graphic.FillPolygon(stroke.Points);
        } else {
            graphic.SetPenColor(ink);
            graphic.DrawPolyline(stroke.Points);
        }
    }
    graphic.SetDotted(false);
    if (!figure.Lines.isEmpty()) {
        const auto font = controls::TTextFont::Get(QFont(foundation::K("StrConst400"), item.FontSize));
        QPointF at = figure.Box.topLeft() + QPointF(5, 3);
        for (const QString& line : figure.Lines) {
            graphic.TextOutAt(*font, line, at, color);
            at.ry() += font->Height();
        }
    }
    PaintLabels(graphic, figure, chart.Look.ValueColor, labels);
    graphic.SetGdiPlus(false);
    graphic.ResetClip();
}

void PaintDrawings(controls::TXGraphic& graphic, TChart& chart) {
    for (const TDrawItem& item : chart.Drawing->Items()) {
        const std::optional<TFigure> figure = FigureOf(chart, item);
        if (!figure) continue;
        const bool isMoving = item.Id == chart.Drawing->MovingId();
        PaintFigure(graphic, chart, item, *figure, isMoving ? QColor(~item.Color.rgb()) : item.Color,
                    chart.Labels);
    }
}

}  // namespace kline
