#pragma once

#include "controls/chart/SeriesPlot.h"
#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// Paints the series of all panes, with their price labels.
void PaintPanes(controls::TXGraphic& graphic, TChart& chart);

/// What a series painter works with. `Graphic` is in its plain mode, with a thin solid pen, when the painter
/// is called.
struct TSeriesView {
    controls::TXGraphic& Graphic;
    TChart& Chart;
    const TSubGraphic& Pane;
    int Alpha = 255;
    bool IsBelow = false;  // the pane's code is drawn under another one

    QColor Ink(QColor color) const {
        color.setAlpha(Alpha);
        return color;
    }
    /// The visible values of a series, each `shift` slots further to the right than its bar.
    controls::TSeriesPlot Plot(std::span<const double> values, const controls::TValueAxis& axis,
                               int shift = 0) const;
    controls::TSeriesPlot Plot(const controls::TSingleSeries& series) const {
        return Plot(series.Values.Values(), Pane.AxisOf(series));
    }
    /// x of the middle of a bar's body, not rounded to pixels.
    double MiddleOf(const controls::TSeriesPlot& plot, int position) const {
        return plot.Start + position * plot.Step + Chart.BodyWidth * 0.5;
    }
    /// Sets the pen for lines; those of the lower code are smoothed.
    void UseLinePen(const QColor& color, double width) const;
};

void PaintCandles(const TSeriesView& view, const controls::TKLineSeries& series);
/// Paints labels at the highest, lowest and newest visible price, and the handles of a projected bar.
void PaintPriceMarks(const TSeriesView& view, const controls::TKLineSeries& series);

void PaintLine(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintDashedLine(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintSegments(const TSeriesView& view, const controls::TDblValueSeries& series);
/// Paints an average of the trading-system indicator; false if the series is none.
bool PaintSignalLine(const TSeriesView& view, const controls::TSingleSeries& series);
/// A diamond beside the value axis at the newest visible value.
void PaintLastValueMark(const TSeriesView& view, const controls::TValueAxis& axis, double value,
                        const QColor& color);

void PaintVolumeSticks(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintColorSticks(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintLineSticks(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintStickLines(const TSeriesView& view, const controls::TDrawStickLine& series);

void PaintDots(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintTexts(const TSeriesView& view, const controls::TDrawTextSeries& series);
void PaintIcons(const TSeriesView& view, const controls::TDrawIconSeries& series);

/// Paints a candle or stick as a three-dimensional block.
void PaintBlock(controls::TXGraphic& graphic, const QRectF& rect, const QColor& color, bool highlighted);

/// A small triangle around `middle` that points to the right, with a negative `reach` to the left.
void PaintArrowHead(controls::TXGraphic& graphic, const TChart& chart, const QPointF& middle, double reach);

/// Fills the rectangle with the background of the panes, to hide what was drawn there before.
void PaintGround(controls::TXGraphic& graphic, const TChart& chart, const QRectF& rect);

}  // namespace kline
