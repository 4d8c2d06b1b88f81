#include "foundation/TextTables.h"
#include "kline/painters/SeriesPainters.h"

namespace kline {

using controls::TBarValues;
using controls::TKLineSeries;
using controls::TSeriesPlot;

namespace {

constexpr double ArrowLength = 15;

/// Paints a label on a translucent background, which doesn't hide the bars.
void PaintLabel(const TSeriesView& view, const QFont& font, const QString& text, const QRectF& rect) {
    QColor ground = view.Chart.Look.BackColor;
    ground.setAlpha(160);
    view.Chart.Labels.Take(rect);
    view.Graphic.FillRect(rect, ground);
    view.Graphic.SetFontColor(view.Chart.Look.ValueColor);
    view.Graphic.TextOutAt(font, text, rect.topLeft());
}

QString PriceText(const TSeriesView& view, double price) {
    return ValueText(view.Pane, view.Pane.Left, price, view.Chart.Bars().Decimals);
}

void PaintExtreme(const TSeriesView& view, double x, double price) {
    controls::TXGraphic& graphic = view.Graphic;
    const QRectF& plot = view.Pane.PlotRect;
    const double y = view.Pane.Left.ValueToY(price);
    const QFont font(QStringLiteral("Times New Roman"), 8);
    const QString text = PriceText(view, price);
    const QSizeF size = graphic.MeasureText(font, text).size();
    // The label is on the side with more room, and always inside the plot.
    const double room = ArrowLength + 2 + size.width();
    bool toRight = (x < plot.center().x()) != view.Chart.Look.MirrorExtremes;
    if (toRight ? x + room > plot.right() : x - room < plot.left()) toRight = !toRight;
    const double side = toRight ? 1 : -1;
    const double end = x + side * ArrowLength;

    const double top =
        std::clamp(y - size.height() / 2, plot.top(), std::max(plot.top(), plot.bottom() - size.height()));
    PaintLabel(view, font, text, {{toRight ? end + 2 : end - 2 - size.width(), top}, size});

    graphic.SetGdiPlus(true);
    graphic.SetSmoothing(true);
    graphic.Alpha = 255;
    graphic.SetPenColor(view.Chart.Look.ValueColor);
    graphic.SetPenWidth(1);
    graphic.DrawLine(x, y, end, y);
    graphic.DrawLine(x, y, x + side * 6, y - 4);
    graphic.DrawLine(x, y, x + side * 6, y + 4);
}

void PaintExtremes(const TSeriesView& view, const TKLineSeries& series, const TSeriesPlot& plot) {
    const std::span<const double> highs = series.Highs.Values(), lows = series.Lows.Values();
    int highest = -1, lowest = -1;
    // If several bars are equal, the newest one counts.
    for (int i = plot.First; i <= plot.Last; ++i) {
        const double high = highs[size_t(i)], low = lows[size_t(i)];
        if (controls::HasValue(high) && (highest < 0 || high >= highs[size_t(highest)])) highest = i;
        if (controls::HasValue(low) && (lowest < 0 || low <= lows[size_t(lowest)])) lowest = i;
    }
    const auto paint = [&](int position, std::span<const double> prices) {
        // The newest bar of a bar chart gets no label, as it still changes.
        const bool moves = series.Kind == controls::ESeriesKind::Bars && position == series.GetCount() - 1;
        if (position >= 0 && !moves)
            PaintExtreme(view, view.MiddleOf(plot, position), prices[size_t(position)]);
    };
    paint(highest, highs);
    paint(lowest, lows);
}

void PaintPriceLine(const TSeriesView& view, double price, const char* name) {
    const QRectF& plot = view.Pane.PlotRect;
    const double y = view.Pane.Left.ValueToY(price);
    view.Graphic.SetGdiPlus(false);
    view.Graphic.SetPenColor(view.Chart.Look.ValueColor);
    view.Graphic.DrawLine(plot.left(), y, plot.right(), y);

    const QFont font(view.Chart.Look.ScaleFontName, 10);
    const QString text = foundation::K(name) + QStringLiteral(": ") + PriceText(view, price);
    const QSizeF size = view.Graphic.MeasureText(font, text).size();
    const double top = y + size.height() + 1 < plot.bottom() ? y + 1 : y - size.height();
    PaintLabel(view, font, text, {{plot.left(), top}, size});
}

/// Paints a square to drag at each price of the bar that the user projects.
void PaintHandles(const TSeriesView& view, const TBarValues& bar, double x) {
    const double width = view.Chart.BodyWidth;
    const QPointF points[] = {{x + width, view.Pane.Left.ValueToY(bar.Open)},
                              {x + width / 2, view.Pane.Left.ValueToY(bar.High)},
                              {x + width / 2, view.Pane.Left.ValueToY(bar.Low)},
                              {x + width, view.Pane.Left.ValueToY(bar.Close)}};
    for (size_t i = 0; i < 4; ++i) {
        const QRectF handle(points[i] - QPointF(3, 3), QSizeF(6, 6));
        view.Graphic.FillRect(handle, Qt::white);
        view.Chart.SimHandleRects[i] = handle;
    }
}

}  // namespace

void PaintPriceMarks(const TSeriesView& view, const TKLineSeries& series) {
    const TSeriesPlot plot = view.Plot(series.Closes.Values(), view.Pane.Left);
    if (plot.Last < plot.First) return;
    PaintExtremes(view, series, plot);
    if (&view.Pane != view.Chart.Panes.front().get()) return;

    const TPractice& practice = view.Chart.Practice;
    const TBarValues newest = series.GetBar(plot.Last);
    if (practice.EditingBar && practice.Position == view.Chart.FirstBar) {
        static constexpr const char* names[] = {"str1", "str3", "str4", "str33"};
        const double prices[] = {newest.Open, newest.High, newest.Low, newest.Close};
        const auto handle = size_t(view.Chart.SelectedHandle);
        PaintPriceLine(view, prices[handle], names[handle]);
        PaintHandles(view, newest, plot.Start + plot.Last * plot.Step);
    } else if (view.Chart.Common->LastPriceLine && controls::HasValue(newest.Close)) {
        PaintPriceLine(view, newest.Close, "str33");
    }
}

}  // namespace kline
