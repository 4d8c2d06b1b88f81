#pragma once

#include "controls/chart/Pane.h"
#include "controls/XGraphic.h"

#include <functional>

namespace controls {

/// The position of a series' values in a plot, with painters for bars, minutes and ticks alike. Bars that
/// share a pixel column are drawn as one, so that drawing takes no longer for more bars.
struct TSeriesPlot {
    std::span<const double> Values;
    const TValueAxis& Axis;
    double Start = 0;  // x at which value 0 begins
    double Step = 1;   // pixels from one value to the next
    double BarWidth = 1;
    int First = 0;  // values to draw, both included
    int Last = -1;
    std::span<const double> Bases = {};  // where each stick begins; if empty, at the zero line

    /// Calls paint(first, last, x) from the oldest bar to the newest, once for all bars that share a pixel
    /// column; x is the left edge of their bodies.
    template <typename TPaint>
    void ForEachColumn(const TXGraphic& graphic, const TPaint& paint) const;
    /// The distance from the left edge of a body to its middle pixel.
    double ToMiddle(const TXGraphic& graphic) const {
        return (graphic.OddWidth(BarWidth) - graphic.Hairline()) / 2;
    }

    enum class EGaps {
        Hold,  // a bar without a value gets that of the previous one
        Join,  // the line continues to the next value
    };
    /// The start of the pixel row that shows the value.
    double Row(const TXGraphic& graphic, double value) const { return graphic.SnapY(Axis.ValueToY(value)); }
    /// Draws a line through the middles of the bars, with the pen.
    void PaintLine(TXGraphic& graphic, EGaps gaps) const;
    /// Draws vertical lines to the values, each in one of two colours.
    void PaintSticks(TXGraphic& graphic, const QColor& up, const QColor& down,
                     const std::function<bool(int)>& isUp) const;
};

template <typename TPaint>
void TSeriesPlot::ForEachColumn(const TXGraphic& graphic, const TPaint& paint) const {
    // Bars narrower than a pixel belong to the column that contains their middle.
    const double shift = std::min((Step - graphic.Hairline()) / 2, 0.0);
    for (int first = First; first <= Last;) {
        const double x = graphic.SnapX(Start + first * Step + shift);
        const double end = x + graphic.Hairline() / 2 - shift;
        const int last = std::clamp(int(std::ceil((end - Start) / Step)) - 1, first, Last);
        paint(first, last, x);
        first = last + 1;
    }
}

}  // namespace controls
