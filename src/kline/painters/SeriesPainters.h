#pragma once

#include "controls/chart/SeriesPlot.h"
#include "controls/XGraphic.h"
#include "kline/Chart.h"

namespace kline {

/// The series of all panes, with the marks that belong to them.
void PaintPanes(controls::TXGraphic& graphic, TChart& chart);

/// What every series painter works with: one set of series of one pane. The wrapper comes in plain mode with
/// a thin solid pen.
struct TSeriesView {
    controls::TXGraphic& Graphic;
    TChart& Chart;
    const TSubGraphic& Pane;
    int Alpha = 255;
    bool IsBelow = false;  // the code that lies under another one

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
    /// Middle of a bar's body, without regard to pixels.
    double MiddleOf(const controls::TSeriesPlot& plot, int position) const {
        return plot.Start + position * plot.Step + Chart.BodyWidth * 0.5;
    }
    /// Sets the pen for lines; those of the lower code are smoothed.
    void UseLinePen(const QColor& color, double width) const;
};

void PaintCandles(const TSeriesView& view, const controls::TKLineSeries& series);
/// Over all series: prices of the highest and lowest visible bar, of the newest one and of the projected one.
void PaintPriceMarks(const TSeriesView& view, const controls::TKLineSeries& series);

void PaintLine(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintDashedLine(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintSegments(const TSeriesView& view, const controls::TDblValueSeries& series);
/// The averages of the trading-system indicator; false when they are to be drawn as plain lines.
bool PaintSignalLine(const TSeriesView& view, const controls::TSingleSeries& series);
/// A diamond beside the value axis at the newest visible value.
void PaintLastValueMark(const TSeriesView& view, double y, const QColor& color);

void PaintVolumeSticks(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintColorSticks(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintLineSticks(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintStickLines(const TSeriesView& view, const controls::TDrawStickLine& series);

void PaintDots(const TSeriesView& view, const controls::TSingleSeries& series);
void PaintTexts(const TSeriesView& view, const controls::TDrawTextSeries& series);
void PaintIcons(const TSeriesView& view, const controls::TDrawIconSeries& series);

/// A three-dimensional bar in place of a flat one.
void PaintBlock(controls::TXGraphic& graphic, const QRectF& rect, const QColor& color, bool highlighted);

/// A small triangle around `middle` that points to the right, with a negative `reach` to the left.
void PaintArrowHead(controls::TXGraphic& graphic, const TChart& chart, const QPointF& middle, double reach);

/// The ground behind the panes, for what must hide something drawn before.
void PaintGround(controls::TXGraphic& graphic, const TChart& chart, const QRectF& rect);

}  // namespace kline
