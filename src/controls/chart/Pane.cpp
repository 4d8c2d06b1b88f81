#include "controls/chart/Pane.h"

#include "controls/XGraphic.h"

namespace controls {

void TValueAxis::SetRows(double top, double bottom) {
    // Leaves one row free at each end.
    top_ = top + 1;
    rows_ = std::max(bottom - top - 2, 1.0);
}

double TValueAxis::Scale() const {
    return Max == Min ? rows_ : rows_ / (Max - Min);
}

double TValueAxis::StickBase() const {
    return std::clamp(0.0, std::min(Max, Min), std::max(Max, Min));
}

void TValueRange::Add(double max, double min) {
    Max = std::max(Max, max);
    Min = std::min(Min, min);
}

void TValueRange::Add(const TSeries& series, int start, int count, bool skipZero) {
    const double max = series.GetMax(start, count);
    if (max == NoValue) return;
    const double min = series.GetMin(start, count, skipZero);
    Add(max, min == NoValue ? max : min);
}

TSeries* TChartPane::LongestSeries() const {
    const auto longest = std::max_element(Series.begin(), Series.end(), [](const auto& a, const auto& b) {
        return a->GetCount() < b->GetCount();
    });
    return longest == Series.end() ? nullptr : longest->get();
}

bool TChartPane::HasRightAxis() const {
    return std::any_of(Series.begin(), Series.end(), [](const auto& series) {
        return series->Visible && series->Kind == ESeriesKind::RightAxis;
    });
}

TSeries* TChartPane::SeriesAtPoint(const QPointF& point) const {
    for (const auto& series : Series) {
        if (PointInRect(point, series->LegendRect)) return series.get();
    }
    return nullptr;
}

}  // namespace controls
