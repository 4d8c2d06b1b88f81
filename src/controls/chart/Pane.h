#pragma once

#include "controls/chart/Series.h"

#include <QPointF>
#include <QRectF>

#include <memory>
#include <vector>

namespace controls {

/// One vertical scale of a pane, for values of any size and range.
class TValueAxis {
public:
    double Max = 10;  // value at the top; less than `Min` if the axis is inverted
    double Min = 1;   // value at the bottom

    /// Sets the pixel rows of the axis: from `top` to the one above `bottom`.
    void SetRows(double top, double bottom);
    /// The result is limited, so that it can be a pixel number even for values far outside the pane.
    double ValueToY(double value) const { return std::clamp(top_ + (Max - value) * Scale(), -1e6, 1e6); }
    double YToValue(double y) const { return Max - (y - top_) / Scale(); }
    /// Pixels per unit of the value; negative if the axis is inverted, never 0.
    double Scale() const;
    /// The value at which sticks begin: zero, or the end of the axis that is nearest to it.
    double StickBase() const;

private:
    double top_ = 0;
    double rows_ = 1;
};

/// The common range of several series.
struct TValueRange {
    double Max = -std::numeric_limits<double>::infinity();
    double Min = std::numeric_limits<double>::infinity();

    bool IsEmpty() const { return Max < Min; }
    void Add(double max, double min);
    void Add(const TValueRange& other) { Add(other.Max, other.Min); }
    void Add(const TSeries& series, int start, int count, bool skipZero);
};

/// A horizontal band of a chart with its series and up to two vertical scales. Each kind of chart has its own
/// rule for the range of the scales.
class TChartPane {
public:
    virtual ~TChartPane() = default;

    double HeightPercent = 0;  // share of the chart's height
    bool Inverted = false;
    QRectF OuterRect;  // including the axes
    QRectF PlotRect;
    QRectF TitleRect;
    TValueAxis Left, Right;
    std::vector<std::unique_ptr<TSeries>> Series;  // in drawing order

    const TValueAxis& AxisOf(const TSeries& series) const {
        return series.Kind == ESeriesKind::RightAxis ? Right : Left;
    }
    /// The series with the most values, the first of them if there are several; nullptr without series.
    TSeries* LongestSeries() const;
    bool HasRightAxis() const;
    /// The series whose name and value in the pane's title are at the point; nullptr if there is none.
    TSeries* SeriesAtPoint(const QPointF& point) const;
};

}  // namespace controls
