#include "foundation/Texts.h"
#include "kline/tools/ToolKinds.h"

namespace kline {

namespace {

constexpr double Golden[] = {0, 0.191, 0.382, 0.618, 0.809, 1, 1.191, 1.382, 1.618, 1.809, 2, 2.618};
constexpr double Percents[] = {0, 0.25, 0.333, 0.5, 1};
constexpr double Eighths[] = {0, 0.125, 0.25, 0.375, 0.5, 0.625, 0.75, 0.875, 1};

void Across(const TToolView& view, TFigure& figure, double y, bool dotted = false) {
    figure.Line({view.Plot().left(), y}, {view.Plot().right(), y}, dotted);
}

/// Adds a dotted line with its ratio and value, if it is within the plot.
void RatioLine(const TToolView& view, TFigure& figure, double ratio, double value) {
    const double y = view.RowOf(value);
    if (y <= view.Plot().top() || y >= view.Plot().bottom()) return;
    Across(view, figure, y, true);
    figure.Labels.push_back(
        {foundation::FixedText(ratio * 100, 1) + QStringLiteral("%: ") + foundation::FixedText(value, 3),
         {view.Plot().left() + 2, y - 2}});
}

void LinesBetween(const TToolView& view, TFigure& figure, std::span<const double> ratios) {
    const double from = view.ValueAt(view.P1.y()), to = view.ValueAt(view.P2.y());
    for (const double ratio : ratios)
        RatioLine(view, figure, ratio, from - (from - to) * ratio);
    Across(view, figure, view.P1.y());
    Across(view, figure, view.P2.y());
}

/// Where the line from the first point through this one reaches the right edge.
QPointF AtRightEdge(const TToolView& view, const QPointF& through) {
    const double slope = (through.y() - view.P1.y()) / (through.x() - view.P1.x());
    return {view.Plot().right(), view.P1.y() + slope * (view.Plot().right() - view.P1.x())};
}

}  // namespace

bool GoldenSection(const TToolView& view, TFigure& figure) {
    LinesBetween(view, figure, Golden);
    return true;
}

bool PercentLines(const TToolView& view, TFigure& figure) {
    if (view.P1.y() == view.P2.y()) return false;
    LinesBetween(view, figure, Percents);
    return true;
}

bool BandLines(const TToolView& view, TFigure& figure) {
    if (view.P1.y() == view.P2.y()) return false;
    LinesBetween(view, figure, Eighths);
    return true;
}

bool GoldenPrices(const TToolView& view, TFigure& figure) {
    const double value = view.ValueAt(view.P2.y());
    for (const double ratio : std::span(Golden).subspan(1))
        RatioLine(view, figure, ratio, value * ratio);
    Across(view, figure, view.P2.y());
    return true;
}

bool GoldenTargets(const TToolView& view, TFigure& figure) {
    figure.Line(view.P1, view.P2);
    if (!view.HasAllPoints) return true;
    const double from = view.ValueAt(view.P1.y()), to = view.ValueAt(view.P2.y()),
                 start = view.ValueAt(view.P3.y());
    for (const double ratio : std::span(Golden).subspan(1, 5))
        RatioLine(view, figure, ratio, start - (from - to) * ratio);
    Across(view, figure, view.P3.y());
    figure.Line(view.P2, view.P3);
    return true;
}

bool GannFan(const TToolView& view, TFigure& figure) {
    const QPointF a = view.P1, b = view.P2;
    if (a.x() >= b.x() || a.y() == b.y()) return false;
    constexpr std::pair<double, const char*> Angles[] = {
        {0.125, "1:8"}, {0.25, "1:4"}, {0.333, "1:3"}, {0.5, "1:2"}};
    const double end = b.y() >= a.y() ? view.Plot().bottom() : view.Plot().top();
    for (const auto& [ratio, name] : Angles) {
        const QPointF steep(a.x() + (b.x() - a.x()) * ratio, b.y()),
            flat(b.x(), a.y() + (b.y() - a.y()) * ratio);
        figure.Line(a, {a.x() + (steep.x() - a.x()) * (end - a.y()) / (b.y() - a.y()), end}, true);
        figure.Line(a, AtRightEdge(view, flat), true);
        for (const QPointF& point : {steep, flat})
            figure.Labels.push_back({QLatin1String(name), point - QPointF(2, 2)});
    }
    figure.Line(a, AtRightEdge(view, b));
    figure.Line(a, {a.x(), end});
    figure.Line(a, {view.Plot().right(), a.y()});
    const Qt::Alignment corner = Qt::AlignRight | Qt::AlignBottom;
    figure.Labels.push_back({QStringLiteral("O"), a - QPointF(2, 2), corner});
    figure.Labels.push_back({QStringLiteral("X"), {b.x() - 2, a.y() - 2}});
    figure.Labels.push_back({QStringLiteral("Y"), {a.x() - 2, b.y() - 2}, corner});
    return true;
}

bool SpeedLines(const TToolView& view, TFigure& figure) {
    const QPointF a = view.P1, b = view.P2;
    if (a.x() >= b.x() || a.y() == b.y()) return false;
    for (const double ratio : {0.333, 0.666, 1.0})
        figure.Line(a, AtRightEdge(view, {b.x(), a.y() + (b.y() - a.y()) * ratio}), ratio != 1.0);
    return true;
}

}  // namespace kline
