#include "kline/tools/ToolKinds.h"

namespace kline {

namespace {

/// Adds a line through the point, from the left edge of the plot to the right one.
void LineThrough(const TToolView& view, TFigure& figure, const QPointF& point, double slope) {
    const auto at = [&](double x) { return QPointF(x, point.y() + slope * (x - point.x())); };
    figure.Line(at(view.Plot().left()), at(view.Plot().right()));
}

void Upright(const TToolView& view, TFigure& figure, double x) {
    figure.Line({x, view.Plot().top()}, {x, view.Plot().bottom()});
}

double Slope(const QPointF& a, const QPointF& b) {
    return (b.y() - a.y()) / (b.x() - a.x());
}

/// A smooth curve through three points: each piece starts and ends in the direction of its neighbours.
std::vector<QPointF> CurveThrough(const QPointF& a, const QPointF& b, const QPointF& c) {
    constexpr int Steps = 24;
    const QPointF points[] = {a, a, b, c, c};
    std::vector<QPointF> curve{a};
    for (int i = 1; i <= 2; ++i) {
        const QPointF from = points[i], to = points[i + 1];
        const QPointF leave = (to - points[i - 1]) / 2, arrive = (points[i + 2] - from) / 2;
        for (int step = 1; step <= Steps; ++step) {
            const double t = double(step) / Steps, t2 = t * t, t3 = t2 * t;
            curve.push_back(from * (2 * t3 - 3 * t2 + 1) + leave * (t3 - 2 * t2 + t) +
                            to * (3 * t2 - 2 * t3) + arrive * (t3 - t2));
        }
    }
    return curve;
}

}  // namespace

bool TrendLine(const TToolView& view, TFigure& figure) {
    if (view.P1.x() == view.P2.x())
        Upright(view, figure, view.P1.x());
    else
        LineThrough(view, figure, view.P1, Slope(view.P1, view.P2));
    return true;
}

bool Segment(const TToolView& view, TFigure& figure) {
    figure.Line(view.P1, view.P2);
    return true;
}

bool Rectangle(const TToolView& view, TFigure& figure) {
    const QPointF a = view.P1, b = view.P2;
    if (a.x() == b.x() || a.y() == b.y()) return false;
    figure.Strokes.push_back({{a, {b.x(), a.y()}, b, {a.x(), b.y()}, a}});
    return true;
}

bool Parabola(const TToolView& view, TFigure& figure) {
    const QPointF a = view.P1, b = view.P2;
    if (a.x() == b.x() || a.y() == b.y()) return false;
    // The mirror of the first point lies beside it or above it, depending on where the curve opens.
    const bool beside = (a.x() > b.x()) == (a.y() > b.y());
    const QPointF mirror = beside ? QPointF(2 * b.x() - a.x(), a.y()) : QPointF(a.x(), 2 * b.y() - a.y());
    figure.Strokes.push_back({CurveThrough(a, b, mirror)});
    if (!view.IsStored) {
        figure.Line(a - QPointF(5, 0), a + QPointF(5, 0));
        figure.Line(a - QPointF(0, 5), a + QPointF(0, 5));
    }
    return true;
}

bool LevelLine(const TToolView& view, TFigure& figure) {
    figure.Line({view.Plot().left(), view.P2.y()}, {view.Plot().right(), view.P2.y()});
    return true;
}

bool Triangle(const TToolView& view, TFigure& figure) {
    if (view.P1 == view.P2 || (view.HasAllPoints && view.P1 == view.P3)) return false;
    figure.Strokes.push_back({{view.P1, view.P2}});
    if (view.HasAllPoints)
        figure.Strokes.back().Points.insert(figure.Strokes.back().Points.end(), {view.P3, view.P1});
    return true;
}

bool ParallelLines(const TToolView& view, TFigure& figure) {
    if (view.P1 == view.P2 || (view.HasAllPoints && view.P1 == view.P3)) return false;
    TrendLine(view, figure);
    if (!view.HasAllPoints) return true;
    if (view.P1.x() == view.P2.x())
        Upright(view, figure, view.P3.x());
    else
        LineThrough(view, figure, view.P3, Slope(view.P1, view.P2));
    return true;
}

bool PriceChannel(const TToolView& view, TFigure& figure) {
    const QPointF a = view.P1, b = view.P2, c = view.P3;
    figure.Line(a, b);
    if (!view.HasAllPoints) return true;
    QPointF shift;  // from the base to the parallel through the third point
    if (a.x() == b.x())
        shift = {c.x() - a.x(), 0};
    else if (a.y() == b.y())
        shift = {0, c.y() - a.y()};
    else
        shift = {c.x() - (a.x() + (c.y() - a.y()) / Slope(a, b)), 0};
    figure.Line(a + shift, b + shift);
    figure.Line(a - shift, b - shift);
    return true;
}

}  // namespace kline
