#include "kline/SubGraphic.h"

namespace kline {

using controls::ESeriesKind;
using controls::TKLineSeries;
using controls::TSeries;
using controls::TValueAxis;
using controls::TValueRange;

void TSubGraphic::Assign(const TSubGraphic& source) {
    IndicatorName = source.IndicatorName;
    HeightPercent = source.HeightPercent;
    Inverted = source.Inverted;
}

QString TSubGraphic::Title() const {
    QString title = IndicatorName;
    if (ShowParams && !ParamTexts.isEmpty()) {
        QStringList values;
        for (const QString& text : ParamTexts)
            values.append(text.section(u'=', 1));
        title += u'(' + values.join(u',') + u')';
    }
    return HasFailed ? title + QStringLiteral("：公式运行出错") : title;
}

std::vector<TSeries*> TSubGraphic::LegendSeries() const {
    std::vector<TSeries*> legend;
    for (const auto& series : Series) {
        switch (series->Kind) {
            case ESeriesKind::Candles:
            case ESeriesKind::Bars:
            case ESeriesKind::Text:
            case ESeriesKind::Icon:
            case ESeriesKind::TwoValues:
                break;
            default:
                // Formulas hide a line from the title with this mark in its name.
                if (!series->Name.contains(QStringLiteral("##$$%%^"))) legend.push_back(series.get());
        }
    }
    return legend;
}

TKLineSeries* TSubGraphic::KLineSeries() const {
    for (const auto& series : Series) {
        if (series->Kind == ESeriesKind::Candles || series->Kind == ESeriesKind::Bars)
            return static_cast<TKLineSeries*>(series.get());
    }
    return nullptr;
}

TSubGraphic::TRanges TSubGraphic::ComputeRange(int start, int count, bool useKLine) const {
    TRanges ranges;
    const TKLineSeries* kLine = useKLine ? KLineSeries() : nullptr;
    if (kLine) ranges.Left.Add(*kLine, start, count, false);
    for (const auto& series : Series) {
        if (!series->Visible && series.get() != kLine) continue;
        ranges.VisibleBars = std::max(ranges.VisibleBars, series->GetVisibleCount(start, count));
        if (series->Kind == ESeriesKind::RightAxis)
            ranges.Right.Add(*series, start, count, true);
        else if (!kLine)
            ranges.Left.Add(*series, start, count, false);
    }
    return ranges;
}

int TSubGraphic::CalcRange(int start, int count, bool useKLine) {
    TRanges own = ComputeRange(start, count, useKLine);
    if (OverlayPane) {
        TRanges other = OverlayPane->ComputeRange(start, count, useKLine);
        if (SharedOverlayRange) {
            own.Left.Add(other.Left);
            own.Right.Add(other.Right);
            other.Left = own.Left;
            other.Right = own.Right;
        }
        OverlayPane->Fit(other);
    }
    Fit(own);
    return own.VisibleBars;
}

void TSubGraphic::Fit(const TRanges& ranges) {
    if (ranges.VisibleBars == 0) {
        // Else the scales of the previous code would stay.
        const TValueAxis preset;
        for (TValueAxis* axis : {&Left, &Right}) {
            axis->Max = preset.Max;
            axis->Min = preset.Min;
        }
        return;
    }
    const bool onlyRight = std::all_of(Series.begin(), Series.end(), [](const auto& series) {
        return !series->Visible || series->Kind == ESeriesKind::RightAxis;
    });
    FitAxis(Left, onlyRight ? ranges.Right : ranges.Left);
    if (HasRightAxis()) FitAxis(Right, ranges.Right);
}

void TSubGraphic::FitAxis(TValueAxis& axis, const TValueRange& range) const {
    double max = range.Max, min = range.Min;
    if (range.IsEmpty()) {
        max = 10;
        min = -10;
    } else if (max == min) {
        const double room = max == 0 ? 10 : std::abs(max) * 0.1;
        max += room;
        if (min != 0) min -= room;
    }
    if (Inverted) std::swap(max, min);
    axis.Max = max;
    axis.Min = min;
}

}  // namespace kline
