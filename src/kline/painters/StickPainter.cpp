#include "kline/painters/SeriesPainters.h"

namespace kline {

using controls::HasValue;
using controls::TSeriesPlot;
using controls::TSingleSeries;

void PaintVolumeSticks(const TSeriesView& view, const TSingleSeries& series) {
    const TSeriesPlot plot = view.Plot(series);
    const TChartBars bars = view.Chart.Bars(view.Pane.IsOverlay);
    const auto falls = [&](int position) { return bars.BarFalls(series.GetCount() - 1 - position); };
    const QColor rise = view.Ink(view.Chart.Look.RiseColor), fall = view.Ink(view.Chart.Look.FallColor);
    if (plot.BarWidth == 1) {
        plot.PaintSticks(view.Graphic, rise, fall, [&](int position) { return !falls(position); });
        return;
    }
    const double pixel = view.Graphic.Hairline();
    const double width = view.Graphic.OddWidth(plot.BarWidth);
    const double base = plot.Row(view.Graphic, plot.Axis.StickBase()) + pixel;
    for (int i = plot.First; i <= plot.Last; ++i) {
        const double value = plot.Values[size_t(i)];
        if (!HasValue(value) || value == 0) continue;
        const auto [top, bottom] = std::minmax({plot.Row(view.Graphic, value), base});
        const QRectF stick(view.Graphic.SnapX(plot.Start + i * plot.Step), top, width,
                           std::max(bottom - top, pixel));
        const bool filled = falls(i);
        const QColor& color = filled ? fall : rise;
        if (view.Chart.Common->KMode == 1) {
            PaintBlock(view.Graphic, stick, color, false);
        } else if (filled) {
            view.Graphic.FillRect(stick, color);
        } else {
            view.Graphic.SetPenColor(color);
            view.Graphic.DrawFrame(stick);
        }
    }
}

void PaintColorSticks(const TSeriesView& view, const TSingleSeries& series) {
    const TSeriesPlot plot = view.Plot(series);
    plot.PaintSticks(view.Graphic, view.Ink(view.Chart.Look.RiseColor), view.Ink(view.Chart.Look.FallColor),
                     [&](int position) { return plot.Values[size_t(position)] >= 0; });
}

void PaintLineSticks(const TSeriesView& view, const TSingleSeries& series) {
    const QColor color = view.Ink(series.Color);
    view.Plot(series).PaintSticks(view.Graphic, color, color, [](int) { return true; });
}

void PaintStickLines(const TSeriesView& view, const controls::TDrawStickLine& series) {
    const TSeriesPlot plot = view.Plot(series);
    const std::span<const double> seconds = series.SecondValues.Values();
    if (seconds.size() != plot.Values.size()) return;
    const QColor color = view.Ink(series.Color);
    view.Graphic.SetPenColor(color);
    const double pixel = view.Graphic.Hairline();
    const double body = view.Graphic.OddWidth(plot.BarWidth);
    const double width = view.Graphic.OddWidth(body * series.StickWidth / 10);
    plot.ForEachColumn(view.Graphic, [&](int oldest, int newest, double x) {
        controls::TValueRange range;
        for (int i = oldest; i <= newest; ++i) {
            const double first = plot.Values[size_t(i)], second = seconds[size_t(i)];
            if (HasValue(first) && HasValue(second))
                range.Add(std::max(first, second), std::min(first, second));
        }
        if (range.IsEmpty()) return;
        const auto [top, bottom] =
            std::minmax({plot.Row(view.Graphic, range.Max), plot.Row(view.Graphic, range.Min)});
        const QRectF stick(x + (body - width) / 2, top, width, bottom - top + pixel);
        if (series.StickFilled || width <= 2 * pixel)
            view.Graphic.FillRect(stick, color);
        else
            view.Graphic.DrawFrame(stick);
    });
}

}  // namespace kline
