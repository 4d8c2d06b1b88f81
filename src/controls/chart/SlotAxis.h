#pragma once

#include "controls/chart/SeriesPlot.h"

namespace controls {

/// The horizontal axis of charts that begin at the left edge: minutes of trading days, or trades. Slots have
/// equal widths; `First` is at the left edge, `First + Span` at the right one.
struct TSlotAxis {
    double Left = 0, Right = 0;  // pixels
    double First = 0, Span = 0;

    double Step() const { return Span > 0 ? std::max(Right - Left, 0.0) / Span : 1; }
    double SlotToX(double slot) const { return Left + (slot - First) * Step(); }
    int XToSlot(double x) const {
        const double step = Step();
        return RoundPixel(step > 0 ? (x - Left) / step + First : First);
    }
    /// The visible part of a series whose first value belongs to slot 0.
    TSeriesPlot Plot(std::span<const double> values, const TValueAxis& axis) const {
        const int last = std::min(RoundPixel(First + Span), int(values.size()) - 1);
        return {values, axis, SlotToX(0), Step(), 1, std::max(RoundPixel(First), 0), last};
    }
};

/// Returns the range that has the reference price in its middle, contains all values, and extends at least by
/// `smallest` in both directions.
inline TValueRange AroundReference(const TValueRange& range, double reference, double smallest) {
    const double reach =
        std::max({std::abs(range.Max - reference), std::abs(range.Min - reference), smallest});
    return {reference + reach, reference - reach};
}

}  // namespace controls
