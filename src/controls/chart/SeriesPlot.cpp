#include "controls/chart/SeriesPlot.h"

#include <QVarLengthArray>

namespace controls {

namespace {

/// What has to be drawn of the values in one pixel column.
struct TStroke {
    double First = NoValue, Last = NoValue;
    double Max = 0, Min = 0;
};

TStroke StrokeOf(std::span<const double> values) {
    TStroke stroke;
    for (const double value : values) {
        if (!HasValue(value)) continue;
        if (stroke.First == NoValue) stroke = {value, value, value, value};
        stroke.Max = std::max(stroke.Max, value);
        stroke.Min = std::min(stroke.Min, value);
        stroke.Last = value;
    }
    return stroke;
}

}  // namespace

void TSeriesPlot::PaintLine(TXGraphic& graphic, EGaps gaps) const {
    if (Last < First) return;  // `First` may be beyond the values then
    const double middle = ToMiddle(graphic);
    double held = NoValue;
    if (gaps == EGaps::Hold) {
        for (int i = First - 1; i >= 0 && held == NoValue; --i) {
            if (HasValue(Values[size_t(i)])) held = Values[size_t(i)];
        }
    }
    const bool crowded = Step < graphic.Hairline() && !graphic.IsGdiPlus();
    QVarLengthArray<QPointF, 2048> points;
    ForEachColumn(graphic, [&](int first, int last, double left) {
        TStroke stroke = StrokeOf(Values.subspan(size_t(first), size_t(last - first + 1)));
        if (stroke.First == NoValue) {
            if (gaps == EGaps::Join || held == NoValue) return;
            stroke = {held, held, held, held};
        }
        const double before = std::exchange(held, stroke.Last);
        const double x = left + middle;
        if (crowded) {
            // With several bars in a column, the line is little more than a vertical stroke in each.
            const bool joins = before != NoValue;
            const double from = Axis.ValueToY(joins ? std::max(stroke.Max, before) : stroke.Max);
            const double to = Axis.ValueToY(joins ? std::min(stroke.Min, before) : stroke.Min);
            graphic.DrawLine(x, std::min(from, to), x, std::max(from, to) + graphic.Hairline());
            return;
        }
        const auto add = [&](double value) { points.append({x, Axis.ValueToY(value)}); };
        add(stroke.First);
        if (stroke.Max > std::max(stroke.First, stroke.Last)) add(stroke.Max);
        if (stroke.Min < std::min(stroke.First, stroke.Last)) add(stroke.Min);
        if (stroke.Last != stroke.First) add(stroke.Last);
    });
    if (points.size() == 1) points.append(points.first() + QPointF(graphic.Hairline(), 0));
    if (!points.isEmpty()) graphic.DrawPolyline({points.constData(), size_t(points.size())});
}

void TSeriesPlot::PaintSticks(TXGraphic& graphic, const QColor& up, const QColor& down,
                              const std::function<bool(int)>& isUp) const {
    struct TStick {
        double Top, Bottom;  // as values, not pixels
        bool Reaches(double value) const { return value <= Top && value >= Bottom; }
    };
    const double zero = Axis.StickBase();
    constexpr double none = std::numeric_limits<double>::infinity();
    const TStick empty = Bases.empty() ? TStick{zero, zero} : TStick{-none, none};
    const double middle = ToMiddle(graphic), hairline = graphic.Hairline();
    // With hardly more than a pixel for each stick, a free column between some of them would look like a
    // missing value.
    const bool touch = Step < 2 * hairline;
    ForEachColumn(graphic, [&](int first, int last, double left) {
        const double next = graphic.SnapX(Start + (last + 1) * Step + std::min((Step - hairline) / 2, 0.0));
        TStick upStick = empty, downStick = empty;
        const auto isCovered = [&](double value) {
            return upStick.Reaches(value) && downStick.Reaches(value);
        };
        for (int i = first; i <= last; ++i) {
            const double value = Values[size_t(i)], base = Bases.empty() ? zero : Bases[size_t(i)];
            if ((isCovered(value) && isCovered(base)) || !HasValue(value) || !HasValue(base)) continue;
            TStick& stick = isUp(i) ? upStick : downStick;
            stick.Top = std::max({stick.Top, value, base});
            stick.Bottom = std::min({stick.Bottom, value, base});
        }
        const auto paint = [&](const TStick& stick, const QColor& color) {
            if (stick.Top <= stick.Bottom) return;
            const double from = Axis.ValueToY(stick.Top), to = Axis.ValueToY(stick.Bottom);
            const double top = std::min(from, to), bottom = std::max({from, to, top + hairline});
            graphic.SetPenColor(color);
            graphic.DrawLine(left + middle, top, left + middle, bottom);
            if (touch && next - left > 1.5 * hairline)
                graphic.DrawLine(left + middle + hairline, top, left + middle + hairline, bottom);
        };
        // The shorter one is drawn in front.
        if (upStick.Top - upStick.Bottom > downStick.Top - downStick.Bottom) {
            paint(upStick, up);
            paint(downStick, down);
        } else {
            paint(downStick, down);
            paint(upStick, up);
        }
    });
}

}  // namespace controls
