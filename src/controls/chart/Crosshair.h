#pragma once

#include "controls/XGraphic.h"

#include <QRegion>

namespace controls {

/// A short text with a background of its own.
struct TChartTag {
    QString Text;  // empty: not shown
    QFont Font;
    QColor Ground, Ink;
    QRectF Rect;

    /// Sets the size to that of the text, and the position to the origin.
    void Fit();
    void Paint(TXGraphic& graphic) const;
};

/// The crosshair of a chart: two lines through a point, with the value beside the point and the time below
/// the plots. The chart sets the texts of these tags, `Place` their positions.
///
/// While the crosshair is switched off, there are no lines, and only the values follow the mouse along the
/// scales.
struct TCrosshair {
    QPointF Point;
    QColor Color;  // of the lines and frames
    TChartTag Value, Moment;
    TChartTag Second;  // the value on a second scale, at the right edge
    bool IsOff = false;
    QRectF Across;   // the horizontal line, one pixel high
    QRectF Upright;  // the vertical line, through all plots

    /// Lays out lines and tags. `plot` contains the point, `plots` is the area of all plots. No tag leaves
    /// the window.
    void Place(const QRectF& plot, const QRectF& plots, const QSizeF& window);
    /// Everything that the crosshair covers, for the screen layer.
    QRegion Area() const;
    void Paint(TXGraphic& graphic) const;
};

}  // namespace controls
