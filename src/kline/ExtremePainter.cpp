#include "kline/SeriesPainters.h"

namespace kline {

namespace {

constexpr double ArrowLength = 15;

void PaintExtreme(const TSeriesView& view, double x, double value) {
    controls::TXGraphic& graphic = view.Graphic;
    const QRectF& plot = view.Pane.PlotRect;
    const double y = view.Pane.Left.ValueToY(value);
    const QColor& color = view.Chart.Look.ValueColor;

    // Away from the nearer side of the plot.
    const double side = x < plot.center().x() ? 1 : -1;
    const double end = x + side * ArrowLength;
    graphic.SetGdiPlus(true);
    graphic.SetSmoothing(true);
    graphic.Alpha = 255;
    graphic.SetPenColor(color);
    graphic.SetPenWidth(1);
    graphic.DrawLine(x, y, end, y);
    graphic.DrawLine(x, y, x + side * 6, y - 4);
    graphic.DrawLine(x, y, x + side * 6, y + 4);

    const QFont font(QStringLiteral("Times New Roman"), 8);
    const QString text = ValueText(view.Pane, view.Pane.Left, value, view.Chart.Bars().Decimals);
    const QSizeF size = graphic.MeasureText(font, text).size();
    const double top =
        std::clamp(y - size.height() / 2, plot.top(), std::max(plot.top(), plot.bottom() - size.height()));
    graphic.SetFontColor(color);
    graphic.TextOutAt(font, text, {side > 0 ? end + 2 : end - 2 - size.width(), top});
}

}  // namespace

void PaintExtremes(const TSeriesView& view, const controls::TKLineSeries& series,
                   const controls::TSeriesPlot& plot) {
    if (view.Pane.IsOverlay) return;
    const std::span<const double> highs = series.Highs.Values(), lows = series.Lows.Values();
    int highest = -1, lowest = -1;
    // Of equal bars the newest one.
    for (int i = plot.First; i <= plot.Last; ++i) {
        const double high = highs[size_t(i)], low = lows[size_t(i)];
        if (controls::HasValue(high) && (highest < 0 || high >= highs[size_t(highest)])) highest = i;
        if (controls::HasValue(low) && (lowest < 0 || low <= lows[size_t(lowest)])) lowest = i;
    }
    if (highest >= 0) PaintExtreme(view, view.MiddleOf(plot, highest), highs[size_t(highest)]);
    if (lowest >= 0) PaintExtreme(view, view.MiddleOf(plot, lowest), lows[size_t(lowest)]);
}

}  // namespace kline
