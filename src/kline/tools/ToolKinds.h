#pragma once

#include "kline/tools/Figure.h"

#include <span>

namespace kline {

/// A kind of drawn object: its button in the palette, its handles, and the function that makes its figure.
struct TToolKind {
    int Kind;          // number in files
    int Points;        // number of points that the user places
    quint8 Handles;    // bit 0 to 2: the points with a handle
    quint8 Typed;      // bit 0 and 1: the points whose value can be typed
    const char* Hint;  // tool tip of its button
    const char* Icon;  // lines on a field of 16 x 16: "x,y x,y; x,y ..."
    /// Makes the figure; false if the points don't fit.
    bool (*Make)(const TToolView& view, TFigure& figure);
    bool OnlyHeights = false;  // the figure spans the plot, wherever the bars of its points are
};

/// All kinds, in the order of the palette.
std::span<const TToolKind> ToolKinds();
/// nullptr for kinds that this program can't draw.
const TToolKind* FindToolKind(int kind);

constexpr int CalloutKind = 20;

/// The functions that make the figures.
bool TrendLine(const TToolView& view, TFigure& figure);
bool Segment(const TToolView& view, TFigure& figure);
bool Rectangle(const TToolView& view, TFigure& figure);
bool Parabola(const TToolView& view, TFigure& figure);
bool LevelLine(const TToolView& view, TFigure& figure);
bool Triangle(const TToolView& view, TFigure& figure);
bool ParallelLines(const TToolView& view, TFigure& figure);
bool PriceChannel(const TToolView& view, TFigure& figure);

bool GoldenSection(const TToolView& view, TFigure& figure);
bool PercentLines(const TToolView& view, TFigure& figure);
bool BandLines(const TToolView& view, TFigure& figure);
bool GoldenPrices(const TToolView& view, TFigure& figure);
bool GoldenTargets(const TToolView& view, TFigure& figure);
bool GannFan(const TToolView& view, TFigure& figure);
bool SpeedLines(const TToolView& view, TFigure& figure);

bool PeriodLines(const TToolView& view, TFigure& figure);
bool FibonacciLines(const TToolView& view, TFigure& figure);
bool RegressionBand(const TToolView& view, TFigure& figure);
bool LongRegressionBand(const TToolView& view, TFigure& figure);
bool RegressionLine(const TToolView& view, TFigure& figure);

bool UpArrow(const TToolView& view, TFigure& figure);
bool DownArrow(const TToolView& view, TFigure& figure);
bool Callout(const TToolView& view, TFigure& figure);

}  // namespace kline
