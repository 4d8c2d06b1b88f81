#include "controls/TextFont.h"
#include "kline/painters/SeriesPainters.h"

namespace kline {

using controls::HasValue;
using controls::TSeriesPlot;
using controls::TSingleSeries;

namespace {

/// Paints the text at every bar with a value of at least `least`, centred on the bar as far as the plot
/// allows. Of texts that would overlap, only the newest is painted.
void PaintTextMarks(const TSeriesView& view, const TSingleSeries& series, const QFont& font,
                    const QString& text, bool above, double least) {
    if (text.isEmpty()) return;
    const TSeriesPlot plot = view.Plot(series);
    const auto prepared = controls::TTextFont::Get(font);
    const double width = prepared->Width(text), height = prepared->Height();
    const QColor color = view.Ink(series.Color);
    const QRectF& room = view.Pane.PlotRect;
    std::vector<QRectF> taken;
    for (int i = plot.Last; i >= plot.First; --i) {
        const double value = plot.Values[size_t(i)];
        if (!HasValue(value) || value < least) continue;
        const double y = plot.Axis.ValueToY(value);
        const double left = std::clamp(view.MiddleOf(plot, i) - width / 2, room.left(),
                                       std::max(room.left(), room.right() - width));
        const double top =
            std::clamp(above ? y - height : y, room.top(), std::max(room.top(), room.bottom() - height));
        const QRectF box(left, top, width, height);
        if (std::any_of(taken.rbegin(), taken.rend(), [&box](const QRectF& t) { return t.intersects(box); }))
            continue;
        view.Graphic.TextOutAt(*prepared, text, box.topLeft(), color);
        // Texts further to the right can't overlap the older ones that follow.
        std::erase_if(taken, [&box](const QRectF& t) { return t.left() > box.right(); });
        taken.push_back(box);
    }
}

}  // namespace

void PaintArrowHead(controls::TXGraphic& graphic, const TChart& chart, const QPointF& middle, double reach) {
    const QPointF points[] = {middle + QPointF(reach, 0), middle + QPointF(-reach, -4),
                              middle + QPointF(-reach, 4)};
    graphic.SetGdiPlus(true);
    graphic.SetSmoothing(true);
    graphic.SetBrushColor(chart.Look.ValueColor);
    graphic.FillPolygon(points);
    graphic.SetGdiPlus(false);
}

void PaintTexts(const TSeriesView& view, const controls::TDrawTextSeries& series) {
    const QFont font(view.Chart.Look.ScaleFontName, std::min(series.FontSize, 12));
    PaintTextMarks(view, series, font, series.Text, series.Kind != controls::ESeriesKind::RightAxis, 0);
}

void PaintIcons(const TSeriesView& view, const controls::TDrawIconSeries& series) {
    PaintTextMarks(view, series, QFont(view.Chart.Look.ScaleFontName, 16), controls::IconText(series.Icon),
                   false, std::numeric_limits<double>::lowest());
}

void PaintDots(const TSeriesView& view, const TSingleSeries& series) {
    const TSeriesPlot plot = view.Plot(series);
    const double slot = std::max(view.Chart.BarSpacing * view.Chart.SpacingFactor, 1.0);
    const double size = std::max(std::min(series.GetPenWidth(), 10) * slot / 10, 2.0);
    const QColor color = view.Ink(series.Color);
    view.Graphic.SetPenColor(color);
    view.Graphic.SetBrushColor(color);
    plot.ForEachColumn(view.Graphic, [&](int first, int last, double) {
        // Dots in the same pixel column are painted as one shape.
        controls::TValueRange range;
        for (int i = first; i <= last; ++i) {
            if (const double value = plot.Values[size_t(i)]; HasValue(value)) range.Add(value, value);
        }
        if (range.IsEmpty()) return;
        const auto [from, to] = std::minmax({plot.Axis.ValueToY(range.Max), plot.Axis.ValueToY(range.Min)});
        const QRectF dot(view.MiddleOf(plot, first) - size / 2, from - size / 2, size, to - from + size);
        if (size < 3)
            view.Graphic.FillRect(QRectF(view.Graphic.Snap(dot.topLeft()), dot.size()), color);
        else
            view.Graphic.DrawEllipse(dot);
    });
}

}  // namespace kline
