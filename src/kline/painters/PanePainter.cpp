#include "kline/painters/SeriesPainters.h"

#include <algorithm>

namespace kline {

using controls::ESeriesKind;
using controls::TDblValueSeries;
using controls::TDrawIconSeries;
using controls::TDrawStickLine;
using controls::TDrawTextSeries;
using controls::TKLineSeries;
using controls::TSeries;
using controls::TSeriesPlot;
using controls::TSingleSeries;
using controls::TXGraphic;

TSeriesPlot TSeriesView::Plot(std::span<const double> values, const controls::TValueAxis& axis,
                              int shift) const {
    const int newest = int(values.size()) - 1 - Chart.FirstBar;
    return {.Values = values,
            .Axis = axis,
            .Start = Chart.BarToX(newest - shift),
            .Step = Chart.BarSpacing,
            .BarWidth = double(Chart.BodyWidth),
            .First = std::max(newest - Chart.OldestOffset() - shift, 0),
            .Last = std::min(newest - Chart.NewestOffset(), int(values.size()) - 1)};
}

void TSeriesView::UseLinePen(const QColor& color, double width) const {
    Graphic.SetGdiPlus(Alpha < 255);
    Graphic.SetSmoothing(Alpha < 255);
    Graphic.Alpha = Alpha;
    Graphic.SetPenColor(color);
    Graphic.SetPenWidth(width);
    Graphic.SetDotted(false);
}

namespace {

void PaintSeries(const TSeriesView& view, const TSeries& series) {
    if (series.GetCount() == 0) return;
    if (series.Kind == ESeriesKind::Candles || series.Kind == ESeriesKind::Bars)
        return PaintCandles(view, static_cast<const TKLineSeries&>(series));

    const auto& single = static_cast<const TSingleSeries&>(series);
    switch (series.DrawnKind()) {
        case ESeriesKind::Line:
            if (!view.Pane.SignalPane || !PaintSignalLine(view, single)) PaintLine(view, single);
            break;
        case ESeriesKind::DashedLine:
            PaintDashedLine(view, single);
            break;
        case ESeriesKind::Dots:
            PaintDots(view, single);
            break;
        case ESeriesKind::ColorSticks:
            PaintColorSticks(view, single);
            break;
        case ESeriesKind::LineSticks:
            PaintLineSticks(view, single);
            break;
        case ESeriesKind::Sticks:
            PaintVolumeSticks(view, single);
            break;
        case ESeriesKind::Text:
            if (const auto* text = dynamic_cast<const TDrawTextSeries*>(&series)) PaintTexts(view, *text);
            break;
        case ESeriesKind::Icon:
            if (const auto* icon = dynamic_cast<const TDrawIconSeries*>(&series)) PaintIcons(view, *icon);
            break;
        case ESeriesKind::TwoValues:
            if (const auto* sticks = dynamic_cast<const TDrawStickLine*>(&series))
                PaintStickLines(view, *sticks);
            else if (const auto* segments = dynamic_cast<const TDblValueSeries*>(&series))
                PaintSegments(view, *segments);
            break;
        default:
            break;
    }
}

void PaintSet(const TSeriesView& view) {
    const auto paint = [&view](const auto& series) {
        if (!series->Visible) return;
        view.Graphic.SetGdiPlus(false);
        view.Graphic.SetPenWidth(1);
        PaintSeries(view, *series);
    };
    // In reverse, so that the averages of the trading-system indicator are below its candles.
    if (view.Pane.SignalPane)
        std::for_each(view.Pane.Series.rbegin(), view.Pane.Series.rend(), paint);
    else
        std::for_each(view.Pane.Series.begin(), view.Pane.Series.end(), paint);
    const TKLineSeries* kLine = view.Pane.KLineSeries();
    if (kLine && kLine->Visible && !view.Pane.IsOverlay) PaintPriceMarks(view, *kLine);
}

}  // namespace

void PaintPanes(TXGraphic& graphic, TChart& chart) {
    if (chart.BarCount <= 0) return;
    for (const auto& pane : chart.Panes) {
        const QRectF& plot = pane->PlotRect;
        if (plot.isEmpty()) continue;
        graphic.SetClipRect(plot);
        if (TSubGraphic* overlay = pane->OverlayPane.get()) {
            TSubGraphic& top = chart.TopPane(*pane);
            const TSubGraphic& below = &top == overlay ? *pane : *overlay;
            // Among candles, the lower code's averages are fainter, to tell them from the upper one's.
            const int alpha = chart.Look.OverlayAlpha / (below.KLineSeries() ? 2 : 1);
            PaintSet({graphic, chart, below, alpha, true});
            PaintSet({graphic, chart, top});
        } else {
            PaintSet({graphic, chart, *pane});
        }
        graphic.ResetClip();
    }
    graphic.SetGdiPlus(false);
}

}  // namespace kline
