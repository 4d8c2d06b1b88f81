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
        bool Filled = false;  // its inside instead of its outline
    };
    struct TLabel {
        QString Text;
        QPointF At;  // the point of the text that `Corner` names
        Qt::Alignment Corner = Qt::AlignLeft | Qt::AlignBottom;
    };

    std::vector<TStroke> Strokes;
    std::vector<TLabel> Labels;
    QRectF Box;         // of arrows and callouts: takes hold of their second point
    QStringList Lines;  // of a callout, within the box

    void Line(const QPointF& a, const QPointF& b, bool dotted = false) {
        Strokes.push_back({{a, b}, dotted});
    }
};

/// What the figure of an object is made from.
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
    /// Where the wick stands.
    double MiddleOf(int offset) const { return Chart.BarToX(offset) + (Chart.BodyWidth - 1) * 0.5; }
    /// Of the font that callouts write with.
    QFont TextFont() const;
};

/// The point of the chart that a pixel stands for: the nearest bar, and the value at its height.
TDrawPoint PointAt(const TChart& chart, const TSubGraphic& pane, const QPointF& pixel);
/// Nothing while its bar isn't loaded.
std::optional<QPointF> PixelOf(const TChart& chart, const TSubGraphic& pane, const TDrawPoint& point);

/// Nothing where the object can't be drawn: a bar isn't loaded, or its points make no such figure.
std::optional<TFigure> FigureOf(const TChart& chart, const TDrawItem& item, bool isStored = true,
                                bool hasAllPoints = true);

/// On a line of the figure, or within its box.
bool IsHit(const TFigure& figure, const QPointF& point);

/// Clipped to the pane. Texts that would cover others are left out.
void PaintFigure(controls::TXGraphic& graphic, const TChart& chart, const TDrawItem& item,
                 const TFigure& figure, const QColor& color, TLabelPlaces& labels);
/// All stored objects, on the buffer; the one that is being moved stays visible in the inverse colour.
void PaintDrawings(controls::TXGraphic& graphic, TChart& chart);

}  // namespace kline
