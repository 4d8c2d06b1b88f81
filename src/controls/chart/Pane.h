#pragma once

#include "controls/chart/Series.h"

#include <QPointF>
#include <QRectF>

#include <memory>
#include <vector>

namespace controls {

/// One vertical scale of a pane. Values need no magnifying beforehand, however small their span is.
class TValueAxis {
public:
    double Max = 10;  // at the top; an inverted axis has its smaller value here
    double Min = 1;   // at the bottom

    /// The pixel rows that the axis spans, without `bottom` itself.
    void SetRows(double top, double bottom);
    /// Rows far outside the pane are brought near enough to be pixel numbers.
    double ValueToY(double value) const { return std::clamp(top_ + (Max - value) * Scale(), -1e6, 1e6); }
    double YToValue(double y) const { return Max - (y - top_) / Scale(); }
    /// Pixels per value unit; negative when inverted, never 0.
    double Scale() const;
    /// Where sticks stand: zero, or the bound next to it when the axis doesn't reach zero.
    double StickBase() const;

private:
    double top_ = 0;
    double rows_ = 1;
};

/// Bounds gathered over several series.
struct TValueRange {
    double Max = -std::numeric_limits<double>::infinity();
    double Min = std::numeric_limits<double>::infinity();

    bool IsEmpty() const { return Max < Min; }
    void Add(double max, double min);
    void Add(const TValueRange& other) { Add(other.Max, other.Min); }
    void Add(const TSeries& series, int start, int count, bool skipZero);
};

/// A horizontal band of a chart with its series and up to two vertical scales. How a chart derives the scales
/// from the series is its own rule.
class TChartPane {
public:
    virtual ~TChartPane() = default;

    double HeightPercent = 0;  // share of the chart's height
    bool Inverted = false;
    QRectF OuterRect;  // with the axes
    QRectF PlotRect;
    QRectF TitleRect;
    TValueAxis Left, Right;
    std::vector<std::unique_ptr<TSeries>> Series;  // in drawing order

    const TValueAxis& AxisOf(const TSeries& series) const {
        return series.Kind == ESeriesKind::RightAxis ? Right : Left;
    }
    /// The first one of those with the most values; nullptr without series.
    TSeries* LongestSeries() const;
    bool HasRightAxis() const;
    /// The first series whose name and value stand at the point.
    TSeries* SeriesAtPoint(const QPointF& point) const;
};

}  // namespace controls
