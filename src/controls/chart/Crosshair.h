#pragma once

#include "controls/XGraphic.h"

#include <QRegion>

namespace controls {

/// A short text on a ground of its own.
struct TChartTag {
    QString Text;  // empty: not shown
    QFont Font;
    QColor Ground, Ink;
    QRectF Rect;

    /// As large as its text, at the origin.
    void Fit();
    void Paint(TXGraphic& graphic) const;
};

/// Two lines through a point of a chart, with its value beside the point and its moment below the plots. The
/// chart says what the tags say; their places are found here.
///
/// Switched off, it has no lines, and the values alone follow the mouse along the scales.
struct TCrosshair {
    QPointF Point;
    QColor Color;  // of the lines and frames
    TChartTag Value, Moment;
    TChartTag Second;  // the value on a second scale, at the right edge
    bool IsOff = false;
    QRectF Across;   // the level line, as high as a pixel
    QRectF Upright;  // through all plots

    /// `plot` holds the point, `plots` is the room of all of them. No tag leaves the window.
    void Place(const QRectF& plot, const QRectF& plots, const QSizeF& window);
    /// All that it covers, for the screen layer.
    QRegion Area() const;
    void Paint(TXGraphic& graphic) const;
};

}  // namespace controls
