#include "foundation/TextTables.h"
#include "kline/painters/SeriesPainters.h"

namespace kline {

using controls::HasValue;
using controls::TSeriesPlot;
using controls::TSingleSeries;

void PaintLastValueMark(const TSeriesView& view, const controls::TValueAxis& axis, double value,
                        const QColor& color) {
    const QRectF& plot = view.Pane.PlotRect;
    const double y = axis.ValueToY(value);
    if (y < plot.top() || y > plot.bottom()) return;
    // Two compared codes have no second scale.
    const bool isSecond = &axis == &view.Pane.Right && !view.Chart.Compares();
    const double x = view.Chart.HasScaleAtRight(view.Pane) != isSecond ? plot.right() + 1 : plot.left() - 9;
    const QPointF corners[] = {{x, y}, {x + 4, y - 4}, {x + 8, y}, {x + 4, y + 4}};
    view.Graphic.ResetClip();
    view.Graphic.SetBrushColor(color);
    view.Graphic.FillPolygon(corners);
    view.Graphic.SetClipRect(plot);
}

void PaintLine(const TSeriesView& view, const TSingleSeries& series) {
    const TSeriesPlot plot = view.Plot(series);
    const QString highlighted = foundation::K("str33");
    const bool isHighlighted = !highlighted.isEmpty() && series.Name == highlighted;
    // The line "close" stands for the candles: it is thicker, and green for a compared code.
    const bool isClose = series.Name == QLatin1String("close");
    const QColor color = isHighlighted                    ? view.Chart.Look.HighlightColor
                         : isClose && view.Pane.IsOverlay ? QColor(0, 255, 0)
                                                          : series.Color;
    view.UseLinePen(color, isClose ? 2 : series.GetPenWidth());
    plot.PaintLine(view.Graphic, TSeriesPlot::EGaps::Hold);
    if (!view.Chart.Look.ShowLastValueMarks || plot.Last < plot.First) return;
    if (const double value = plot.Values[size_t(plot.Last)]; HasValue(value))
        PaintLastValueMark(view, plot.Axis, value, color);
}

void PaintDashedLine(const TSeriesView& view, const TSingleSeries& series) {
    view.UseLinePen(series.Color, series.GetPenWidth());
    view.Graphic.SetDotted(view.Chart.BarSpacing >= 1);  // dots need at least a pixel for each bar
    view.Plot(series).PaintLine(view.Graphic, TSeriesPlot::EGaps::Join);
    view.Graphic.SetDotted(false);
}

void PaintSegments(const TSeriesView& view, const controls::TDblValueSeries& series) {
    const std::span<const double> ends = series.Values.Values(), starts = series.SecondValues.Values();
    if (starts.size() != ends.size()) return;
    view.UseLinePen(series.Color, series.GetPenWidth());
    const TSeriesPlot plot = view.Plot(series);
    const auto hasSegment = [&](int i) { return HasValue(ends[size_t(i)]) && HasValue(starts[size_t(i)]); };
    std::vector<double> line;
    for (int i = std::max(plot.First, 1); i <= plot.Last; ++i) {
        if (!hasSegment(i)) continue;
        // Neighbouring segments make one line: the start of the first one, then all ends.
        TSeriesPlot run = plot;
        run.Start += (i - 1) * plot.Step;
        line = {starts[size_t(i)]};
        for (; i <= plot.Last && hasSegment(i); ++i)
            line.push_back(ends[size_t(i)]);
        run.Values = line;
        run.First = 0;
        run.Last = int(line.size()) - 1;
        run.PaintLine(view.Graphic, TSeriesPlot::EGaps::Join);
    }
}

}  // namespace kline
