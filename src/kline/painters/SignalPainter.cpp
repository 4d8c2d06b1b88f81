#include "kline/painters/SeriesPainters.h"

#include <QVarLengthArray>

namespace kline {

using controls::HasValue;
using controls::TSingleSeries;

namespace {

/// The averages are drawn this many slots to the right of the newest bar that they include.
constexpr int ShiftX = 3, ShiftY = 5, ShiftZ = 8;
constexpr int FewestBars = 22;
constexpr double HalfBand = 6;

/// The three averages of the indicator, from the fastest to the slowest.
struct TAverages {
    explicit TAverages(const TSubGraphic& pane) {
        for (const auto& series : pane.Series) {
            if (series->Kind != controls::ESeriesKind::Line) continue;
            const auto* line = static_cast<const TSingleSeries*>(series.get());
            if (line->Name == QLatin1String("x")) X = line;
            if (line->Name == QLatin1String("y")) Y = line;
            if (line->Name == QLatin1String("z")) Z = line;
        }
    }
    bool AreComplete() const { return X && Y && Z; }

    const TSingleSeries* X = nullptr;
    const TSingleSeries* Y = nullptr;
    const TSingleSeries* Z = nullptr;
};

/// Whether the code opens or ends a position: 1 long, 3 its end, 11 short, 13 its end.
bool IsDecision(int code) {
    return code == 1 || code == 3 || code == 11 || code == 13;
}

QColor BandColor(int decision, bool variant) {
    switch (decision) {
        case 1:
            return {255, 0, 0};
        case 11:
            return variant ? QColor(0, 180, 0) : QColor(0, 255, 0);
        default:
            return variant ? QColor(255, 170, 0) : QColor(255, 255, 0);
    }
}

QColor LineColor(int decision) {
    switch (decision) {
        case 1:
            return {200, 0, 0};
        case 11:
            return {0, 255, 0};
        default:
            return {255, 197, 78};
    }
}

void PaintShiftedLine(const TSeriesView& view, const TSingleSeries& series, int shift) {
    // The values are scaled prices, so the axis must have the same unit.
    controls::TValueAxis axis = view.Pane.Left;
    axis.Max *= view.Pane.Signals.PriceDivisor;
    axis.Min *= view.Pane.Signals.PriceDivisor;
    view.UseLinePen(series.Color, series.GetPenWidth());
    view.Plot(series.Values.Values(), axis, shift)
        .PaintLine(view.Graphic, controls::TSeriesPlot::EGaps::Hold);
}

/// Paints several averages as one: all three as a band (style 1), or two as one of two lines (style 2), in
/// the colours of the decisions.
class TCombinedLine {
public:
    TCombinedLine(const TSeriesView& view, const TAverages& averages, bool isX)
        : view_(view), averages_(averages), isBand_(view.Chart.Look.SignalStyle == 1), isX_(isX) {}

    void Paint(const QColor& plainColor) {
        const TChart& chart = view_.Chart;
        controls::TXGraphic& graphic = view_.Graphic;
        graphic.SetGdiPlus(true);
        graphic.SetSmoothing(isBand_);
        graphic.Alpha = isBand_ ? std::min(view_.Alpha, 120) : view_.Alpha;
        graphic.SetPenWidth(isX_ ? 1 : 3);
        graphic.SetPenColor(plainColor);
        for (int bar = chart.FirstBar; bar <= chart.FirstBar + chart.OldestOffset() + ShiftY; ++bar) {
            const double value = ValueAt(bar);
            if (!HasValue(value)) {
                Finish();
                continue;
            }
            const double x = chart.BarToX(bar - chart.FirstBar - ShiftX) + chart.BodyWidth * 0.5;
            const double y = view_.Pane.Left.ValueToY(value);
            Add({std::max(x, view_.Pane.PlotRect.left()), y}, isBand_ || !isX_ ? DecisionAt(bar + 1) : 0);
            if (bar == chart.FirstBar && !isBand_ && chart.Look.ShowLastValueMarks)
                PaintLastValueMark(view_, view_.Pane.Left, value, plainColor);
        }
        Finish();
    }

private:
    double ValueAt(int bar) const {
        const double x = AverageAt(*averages_.X, bar), y = AverageAt(*averages_.Y, bar + 2),
                     z = AverageAt(*averages_.Z, bar + 5);
        if (!HasValue(x) || !HasValue(y) || !HasValue(z)) return controls::NoValue;
        const double sum = isBand_ ? x + y + z : isX_ ? 2 * x + y : y + 2 * z;
        return sum / 3 / view_.Pane.Signals.PriceDivisor;
    }
    static double AverageAt(const TSingleSeries& line, int bar) {
        const int position = line.GetCount() - 1 - bar;
        return bar >= 0 && position >= 0 ? line.Values.Values()[size_t(position)] : controls::NoValue;
    }

    /// The last decision at or before the bar. To be called from the newest bar to the oldest.
    int DecisionAt(int bar) {
        const TSignals& signals = view_.Pane.Signals;
        decisionBar_ = std::max(decisionBar_, bar);
        while (decisionBar_ < signals.Count() && !IsDecision(signals.CodeOf(decisionBar_)))
            ++decisionBar_;
        return signals.CodeOf(decisionBar_);
    }

    /// Each run of one colour is painted at once: overlapping pieces of the translucent band would be darker.
    void Add(const QPointF& point, int decision) {
        if (decision != decision_ && !run_.isEmpty()) {
            run_.append(point);
            Finish();
        }
        decision_ = decision;
        run_.append(point);
    }

    void Finish() {
        if (run_.size() > 1 && isBand_) {
            QVarLengthArray<QPointF, 1024> outline;
            for (const QPointF& p : run_)
                outline.append(p - QPointF(0, HalfBand));
            for (auto p = run_.crbegin(); p != run_.crend(); ++p)
                outline.append(*p + QPointF(0, HalfBand));
            view_.Graphic.SetBrushColor(BandColor(decision_, view_.Chart.Look.ColourVariant));
            view_.Graphic.FillPolygon({outline.constData(), size_t(outline.size())});
        } else if (run_.size() > 1) {
            if (!isX_) view_.Graphic.SetPenColor(LineColor(decision_));
            view_.Graphic.DrawPolyline({run_.constData(), size_t(run_.size())});
        }
        run_.clear();
    }

    const TSeriesView& view_;
    const TAverages& averages_;
    const bool isBand_;
    const bool isX_;
    QVarLengthArray<QPointF, 512> run_;
    int decision_ = -1;
    int decisionBar_ = 0;  // where the last search stopped
};

}  // namespace

bool PaintSignalLine(const TSeriesView& view, const TSingleSeries& series) {
    const TAverages averages(view.Pane);
    const bool isX = &series == averages.X, isY = &series == averages.Y, isZ = &series == averages.Z;
    if (!isX && !isY && !isZ) return false;
    if (view.Pane.Signals.PriceDivisor == 0) return true;
    const int style = view.Chart.Look.SignalStyle;
    if (style != 1 && style != 2) {
        PaintShiftedLine(view, series, isX ? ShiftX : isY ? ShiftY : ShiftZ);
        return true;
    }
    const bool isDrawn = isX || (isY && style == 2);
    if (isDrawn && averages.AreComplete() && view.Chart.SeriesLength() >= FewestBars)
        TCombinedLine(view, averages, isX).Paint(series.Color);
    return true;
}

}  // namespace kline
