#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "kline/tools/ToolKinds.h"

namespace kline {

namespace {

void UprightAt(const TToolView& view, TFigure& figure, double x) {
    if (x >= view.Plot().left() && x <= view.Plot().right())
        figure.Line({x, view.Plot().bottom()}, {x, view.Plot().top()});
}

struct TRegression {
    double Left = 0, Right = 0;  // x
    double Slope = 0;
    double Line = 0, High = 0, Low = 0;  // rows at x = 0 of the line and its parallels through the extremes

    void Paint(TFigure& figure, double row, double to, bool dotted) const {
        figure.Line({Left, row + Slope * Left}, {to, row + Slope * to}, dotted);
    }
};

/// The straight line nearest to the closes between both points, without the newest bar.
std::optional<TRegression> Fit(const TToolView& view) {
    TRegression fit{std::min(view.P1.x(), view.P2.x()), std::max(view.P1.x(), view.P2.x())};
    const int oldest = view.Chart.XToBar(fit.Left), newest = view.Chart.XToBar(fit.Right);
    const TChartBars bars = view.Chart.Bars();
    const int count = oldest - newest;
    if (count < 2 || !view.Pane.KLineSeries()) return std::nullopt;
    double sumX = 0, sumY = 0, sumXY = 0, sumXX = 0;
    const datacenter::TKLineBar *highest = nullptr, *lowest = nullptr;
    double highX = 0, lowX = 0;
    for (int offset = oldest; offset > newest; --offset) {
        const int index = view.Chart.FirstBar + offset;
        const datacenter::TKLineBar* bar = index < 0 ? nullptr : bars.Bar(index);
        if (!bar) return std::nullopt;
        const double x = view.MiddleOf(offset), y = view.RowOf(bars.Value(bar->Close));
        sumX += x;
        sumY += y;
        sumXY += x * y;
        sumXX += x * x;
        if (!highest || bar->High > highest->High) highest = bar, highX = x;
        if (!lowest || bar->Low < lowest->Low) lowest = bar, lowX = x;
    }
    const double spread = sumXX - sumX * sumX / count;
    if (spread == 0) return std::nullopt;
    fit.Slope = (sumXY - sumX * sumY / count) / spread;
    fit.Line = (sumY - fit.Slope * sumX) / count;
    fit.High = view.RowOf(bars.Value(highest->High)) - fit.Slope * highX;
    fit.Low = view.RowOf(bars.Value(lowest->Low)) - fit.Slope * lowX;
    return fit;
}

bool Regression(const TToolView& view, TFigure& figure, bool withBand, bool isLong) {
    const std::optional<TRegression> fit = Fit(view);
    if (!fit) return false;
    for (const double row : {fit->Line, fit->High, fit->Low}) {
        if (isLong) fit->Paint(figure, row, view.Plot().right(), true);
        fit->Paint(figure, row, fit->Right, false);
        if (!withBand) break;
    }
    if (!view.IsStored) {
        UprightAt(view, figure, fit->Left);
        UprightAt(view, figure, fit->Right);
    }
    return true;
}

}  // namespace

bool PeriodLines(const TToolView& view, TFigure& figure) {
    const TChart& chart = view.Chart;
    const int first = chart.XToBar(view.P1.x());
    const int length = first - chart.XToBar(view.P2.x());
    if (length < 1) return false;
    const int beyond = std::max(first - chart.OldestOffset(), 0);
    for (int offset = first - beyond / length * length; offset >= 0; offset -= length)
        UprightAt(view, figure, view.MiddleOf(offset));
    if (view.P1.x() >= view.Plot().left())
        figure.Labels.push_back({foundation::K("str49") + QString::number(length),
                                 {view.P1.x() + 2, view.Plot().top() + 2},
                                 Qt::AlignLeft | Qt::AlignTop});
    return true;
}

bool FibonacciLines(const TToolView& view, TFigure& figure) {
    const int from = view.Chart.XToBar(view.P2.x());
    for (int distance = 0, next = 1; distance <= from;) {
        const int offset = from - distance;
        if (offset < view.Chart.OldestOffset()) {
            const double x = view.MiddleOf(offset);
            UprightAt(view, figure, x);
            figure.Labels.push_back({QString::number(distance),
                                     {x, view.Plot().bottom() - 1},
                                     Qt::AlignHCenter | Qt::AlignBottom});
        }
        distance = std::exchange(next, distance + next);
        if (distance == 1 && next == 1) next = 2;  // the sequence has 1 twice, which would be the same line
    }
    return true;
}

bool RegressionBand(const TToolView& view, TFigure& figure) {
    return Regression(view, figure, true, false);
}

bool LongRegressionBand(const TToolView& view, TFigure& figure) {
    return Regression(view, figure, true, true);
}

bool RegressionLine(const TToolView& view, TFigure& figure) {
    return Regression(view, figure, false, false);
}

}  // namespace kline
