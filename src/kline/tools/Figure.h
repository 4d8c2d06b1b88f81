#pragma once

#include "kline/Chart.h"
#include "kline/tools/DrawItem.h"

namespace kline {

/// A drawn object in pixels.
struct TFigure {
    struct TStroke {
        std::vector<QPointF> Points;
        bool Dotted = false;
        QColor Color = {};    // invalid: that of the object
        bool Filled = false;  // filled instead of outlined
    };
    struct TLabel {
        QString Text;
        QPointF At;  // the point of the text that `Corner` names
        Qt::Alignment Corner = Qt::AlignLeft | Qt::AlignBottom;
    };

    std::vector<TStroke> Strokes;
    std::vector<TLabel> Labels;
    QRectF Box;         // of arrows and callouts: to drag their second point
    QStringList Lines;  // of a callout, within the box

    void Line(const QPointF& a, const QPointF& b, bool dotted = false) {
        Strokes.push_back({{a, b}, dotted});
    }
};

/// The data from which the figure of an object is made.
struct TToolView {
    const TChart& Chart;
    const TSubGraphic& Pane;
    const TDrawItem& Item;
    bool IsStored = true;      // else it is being placed or moved
    bool HasAllPoints = true;  // else the third one is still to come
    QPointF P1, P2, P3;

    const QRectF& Plot() const { return Pane.PlotRect; }
    double ValueAt(double y) const { return Pane.Left.YToValue(y); }
    double RowOf(double value) const { return Pane.Left.ValueToY(value); }
    /// x of the middle of a bar, where its wick is.
    double MiddleOf(int offset) const { return Chart.BarToX(offset) + (Chart.BodyWidth - 1) * 0.5; }
    /// Font of a callout's text.
    QFont TextFont() const;
};

/// The bar nearest to a pixel, and the value at its height.
TDrawPoint PointAt(const TChart& chart, const TSubGraphic& pane, const QPointF& pixel);
/// The pixel of a point; nothing if its bar isn't loaded.
std::optional<QPointF> PixelOf(const TChart& chart, const TSubGraphic& pane, const TDrawPoint& point);

/// The figure of an object; nothing if it can't be drawn, as a bar isn't loaded or the points don't fit.
std::optional<TFigure> FigureOf(const TChart& chart, const TDrawItem& item, bool isStored = true,
                                bool hasAllPoints = true);

/// Whether the point is on a line of the figure or within its box.
bool IsHit(const TFigure& figure, const QPointF& point);

/// Paints a figure, clipped to its pane. Texts that would cover others are left out.
void PaintFigure(controls::TXGraphic& graphic, const TChart& chart, const TDrawItem& item,
                 const TFigure& figure, const QColor& color, TLabelPlaces& labels);
/// Paints all stored objects. One that is being moved is shown at its old place, in the inverse colour.
void PaintDrawings(controls::TXGraphic& graphic, TChart& chart);

}  // namespace kline
