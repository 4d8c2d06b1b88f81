#pragma once

#include "controls/chart/Pane.h"
#include "controls/XGraphic.h"

#include <functional>

namespace controls {

/// Where the values of a series stand in a plot, and the painters that need no more than that: for bars,
/// minutes and ticks alike. Bars that share a pixel column are drawn as one, so a picture costs by its width.
struct TSeriesPlot {
    std::span<const double> Values;
    const TValueAxis& Axis;
    double Start = 0;  // x at which value 0 begins
    double Step = 1;   // pixels from one value to the next
    double BarWidth = 1;
    int First = 0;  // values to draw, both included
    int Last = -1;
    std::span<const double> Bases =
        {};  // where each stick starts; without them sticks stand on the zero line

    /// Calls paint(first, last, x) from the oldest bar to the newest: the bars that share a pixel column, and
    /// the left edge of their bodies.
    template <typename TPaint>
    void ForEachColumn(const TXGraphic& graphic, const TPaint& paint) const;
    /// From the left edge of a body to its middle pixel.
    double ToMiddle(const TXGraphic& graphic) const {
        return (graphic.OddWidth(BarWidth) - graphic.Hairline()) / 2;
    }

    enum class EGaps {
        Hold,  // a bar without value takes that of the bar before
        Join,  // the line leads on to the next value
    };
    /// Start of the pixel row that shows the value.
    double Row(const TXGraphic& graphic, double value) const { return graphic.SnapY(Axis.ValueToY(value)); }
    /// Through the middles of the bars, with the pen.
    void PaintLine(TXGraphic& graphic, EGaps gaps) const;
    /// Upright lines to the values, each in one of two colours.
    void PaintSticks(TXGraphic& graphic, const QColor& up, const QColor& down,
                     const std::function<bool(int)>& isUp) const;
};

template <typename TPaint>
void TSeriesPlot::ForEachColumn(const TXGraphic& graphic, const TPaint& paint) const {
    // Bars narrower than a pixel belong to the column that holds their middle.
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
