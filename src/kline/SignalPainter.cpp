#include "kline/SeriesPainters.h"

#include <QVarLengthArray>

namespace kline {

using controls::HasValue;
using controls::TSingleSeries;

namespace {

/// The averages stand this many bars to the right of the bars that they are made of.
constexpr int ShiftX = 3, ShiftY = 5, ShiftZ = 8;
constexpr int FewestBars = 22;

const TSingleSeries* FindLine(const TSubGraphic& pane, QLatin1String name) {
    for (const auto& series : pane.Series) {
        if (series->Kind == controls::ESeriesKind::Line && series->Name == name)
            return static_cast<const TSingleSeries*>(series.get());
    }
    return nullptr;
}

/// The last decision at or before the bar: 1 long, 11 short, 3 and 13 their ends.
int Decision(const TSignals& signals, int bar) {
    for (; bar < int(signals.Codes.size()); ++bar) {
        const int code = signals.CodeOf(bar);
        if (code == 1 || code == 3 || code == 11 || code == 13) return code;
    }
    return 0;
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
    // The values are scaled prices, so their axis is the pane's in the same unit.
    controls::TValueAxis axis = view.Pane.Left;
    axis.Max *= view.Pane.Signals.PriceDivisor;
    axis.Min *= view.Pane.Signals.PriceDivisor;
    view.UseLinePen(series.Color, series.GetPenWidth());
    view.Plot(series.Values.Values(), axis, shift)
        .PaintLine(view.Graphic, controls::TSeriesPlot::EGaps::Hold);
}

}  // namespace

bool PaintSignalLine(const TSeriesView& view, const TSingleSeries& series) {
    const TSingleSeries* x = FindLine(view.Pane, QLatin1String("x"));
    const TSingleSeries* y = FindLine(view.Pane, QLatin1String("y"));
    const TSingleSeries* z = FindLine(view.Pane, QLatin1String("z"));
    const bool isX = &series == x, isY = &series == y, isZ = &series == z;
    if (!isX && !isY && !isZ) return false;
    const TChart& chart = view.Chart;
    const TSignals& signals = view.Pane.Signals;
    if (signals.PriceDivisor == 0) return true;

    const int style = chart.Look.SignalStyle;
    if (style != 1 && style != 2) {
        PaintShiftedLine(view, series, isX ? ShiftX : isY ? ShiftY : ShiftZ);
        return true;
    }
    if (isZ || (style == 1 && isY) || !x || !y || !z || chart.SeriesLength() < FewestBars) return true;

    const auto valueAt = [&](const TSingleSeries& line, int bar) {
        const int position = line.GetCount() - 1 - bar;
        return bar >= 0 && position >= 0 ? line.Values.Values()[size_t(position)] : controls::NoValue;
    };
    const auto combined = [&](int bar) {
        const double vx = valueAt(*x, bar), vy = valueAt(*y, bar + 2), vz = valueAt(*z, bar + 5);
        if (!HasValue(vx) || !HasValue(vy) || !HasValue(vz)) return controls::NoValue;
        const double sum = style == 1 ? (vx + vy + vz) / 3 : isX ? (2 * vx + vy) / 3 : (vy + 2 * vz) / 3;
        return sum / signals.PriceDivisor;
    };

    const bool band = style == 1;
    view.Graphic.SetGdiPlus(true);
    view.Graphic.SetSmoothing(band);
    view.Graphic.Alpha = band ? std::min(view.Alpha, 120) : view.Alpha;
    view.Graphic.SetPenWidth(isY ? 3 : 1);
    view.Graphic.SetPenColor(series.Color);

    // One stroke for each run of a colour: a translucent band must not cover itself.
    QVarLengthArray<QPointF, 512> run;
    int decision = -1;
    const auto finish = [&] {
        if (run.size() > 1 && band) {
            QVarLengthArray<QPointF, 1024> outline;
            for (const QPointF& p : run)
                outline.append(p - QPointF(0, 6));
            for (auto p = run.crbegin(); p != run.crend(); ++p)
                outline.append(*p + QPointF(0, 6));
            view.Graphic.SetBrushColor(BandColor(decision, chart.Look.ColourVariant));
            view.Graphic.FillPolygon({outline.constData(), size_t(outline.size())});
        } else if (run.size() > 1) {
            if (isY) view.Graphic.SetPenColor(LineColor(decision));
            view.Graphic.DrawPolyline({run.constData(), size_t(run.size())});
        }
        run.clear();
    };
    for (int bar = chart.FirstBar; bar <= chart.FirstBar + chart.OldestOffset() + ShiftY; ++bar) {
        const double value = combined(bar);
        if (!HasValue(value)) {
            finish();
            continue;
        }
        const double left = view.Pane.PlotRect.left();
        const QPointF point(
            std::max(chart.BarToX(bar - chart.FirstBar - ShiftX) + chart.BodyWidth * 0.5, left),
            view.Pane.Left.ValueToY(value));
        const int found = band || isY ? Decision(signals, bar + 1) : 0;
        if (found != decision && !run.isEmpty()) {
            run.append(point);
            finish();
        }
        decision = found;
        run.append(point);
        if (bar == chart.FirstBar && !band && chart.Look.ShowLastValueMarks)
            PaintLastValueMark(view, point.y(), series.Color);
    }
    finish();
    return true;
}

}  // namespace kline
