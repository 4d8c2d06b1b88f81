#pragma once

#include "controls/chart/Surface.h"
#include "datacenter/QuoteCode.h"
#include "kline/ChartCommons.h"
#include "kline/ChartEvents.h"
#include "kline/ChartHost.h"
#include "kline/ChartLook.h"

#include <array>

namespace kline {

using controls::ERepaint;
using controls::THotArea;

class TDrawingMode;

/// Keeps texts in the plots from covering each other.
class TLabelPlaces {
public:
    /// Reserves a place for a text. False if it overlaps another one: the new text is then left out.
    bool Take(const QRectF& place);
    void Clear() { taken_.clear(); }

private:
    std::vector<QRectF> taken_;
};

/// The K-line chart without its widget: panes, visible bars, layout and crosshair. Painters read it,
/// `TChartInput` changes it.
///
/// Bars are numbered from the newest one, 0, back to the oldest. An offset is such a number relative to
/// `FirstBar`. It grows from the right edge of the plots to the left.
class TChart : public controls::TChartSurface {
public:
    /// Loaded before the first visible bar, so that an average over the most bars that can be chosen begins
    /// at the left edge.
    static constexpr int SpareBars = 500;

    TChart();
    ~TChart();
    TChart(const TChart&) = delete;
    TChart& operator=(const TChart&) = delete;

    IChartHost* Host = nullptr;  // null: `Bars` is empty, and older bars can't be requested
    TChartEvents Events;
    TChartLook Look;
    /// What all charts of the program share. Set by the page, never null.
    std::shared_ptr<TChartCommons> Common = std::make_shared<TChartCommons>();

    // What is shown.
    std::vector<std::unique_ptr<TSubGraphic>> Panes;  // from top to bottom; the first one is the main pane
    datacenter::TQuoteCode Code;
    QString CodeText;      // empty: no code is shown
    QString ComparedText;  // the same for the compared code
    bool IsLoading = false;
    bool IsLost = false;  // the quote server is disconnected: prices don't change
    datacenter::EPeriodKind PeriodKind = datacenter::EPeriodKind::Ticks;
    int PeriodMultiplier = 1;
    int FirstBar = 0;   // number of the bar with offset 0; -1: the newest bar has offset 1
    int BarCount = 20;  // number of slots across the plot
    int RightGap = 0;   // slots from the right edge up to that of `FirstBar`; 0: it is just outside
    int MinBarCount = 5;
    bool OverlayOnTop = false;  // the compared code is drawn on top of the main code
    bool RangeOption = true;    // the candles alone determine the scale of their pane
    TChartStrips Strips;

    std::unique_ptr<TDrawingMode> Drawing;  // drawn objects and the tools for them; never null

    // Settings for keys and mouse wheel.
    bool LRMove = false;          // left and right arrows scroll instead of moving the crosshair
    bool WheelForChange = false;  // the wheel asks the page for another code instead of zooming
    bool Collapsed = false;       // the chart fills its desktop page, as in practice trading
    TPractice Practice;

    // Room for the parts around the plots. The page sets it.
    int HeaderHeight = 30;
    int TopMargin = 0;
    int TitleHeight = 21;
    int AxisSide = 0;      // value axes: 0 left, 1 right, 2 both
    double BoardRoom = 0;  // for the page's value board, beside the value axis
    bool ShowValueAxis = true;
    bool ShowDateAxis = true;
    bool Mini = false;

    // Results of the layout.
    int DateAxisHeight = 20;
    int AxisWidth = 60;
    int DataBarCount = 0;  // visible bars that have data
    bool HasRightAxis = false;
    double BarSpacing = 1;
    double SpacingFactor = 0.9;
    int BodyWidth = 1;  // width of a candle's body in pixels, always odd

    // The cursor.
    bool CrosshairOn = true;
    QPointF CursorPos{-1, -1};
    int CursorBar = 0;            // offset of the bar under the crosshair
    bool CursorFromMouse = true;  // else the keyboard moved it, and it is centred on its bar
    int CursorPane = -1;          // index of the pane under the cursor; -1: none
    int ActivePaneIndex = -1;     // clicked last; menus and commands apply to it
    int SelectedPaneIndex = -1;   // a click in this pane switches the crosshair off

    TLabelPlaces Labels;  // reserved in the current picture
    /// Handles at the open, high, low and close of `Practice.Bar`, and the selected one.
    std::array<QRectF, 4> SimHandleRects;
    int SelectedHandle = 3;

    /// Lays out panes, bars and scales for a widget of this size.
    void Layout(const QSizeF& size);
    /// Whether the date axis has a row for days or hours, and one for months or days below it.
    bool HasTwoDateRows() const { return Look.NewStyle && Size.height() > 350; }
    /// Whether the chart is so small that it has smaller and fewer texts.
    bool IsCompact() const { return Mini || Size.height() < 500; }
    /// Font of the value labels beside the panes.
    QFont ValueFont() const;

    TSubGraphic* Pane(int index) const;
    /// -1 outside every pane.
    int PaneIndexAt(const QPointF& point) const;
    /// The pane itself, or its overlay if the compared code is drawn on top.
    TSubGraphic& TopPane(TSubGraphic& pane) const;
    /// Whether two codes are shown. The main code has the left value axis, the compared one the right axis.
    bool Compares() const { return !Panes.empty() && Panes.front()->OverlayPane; }
    bool HasScaleAtRight(const TSubGraphic& pane) const {
        return Compares() ? pane.IsOverlay : AxisSide == 1;
    }
    controls::TSeries* LongestSeries() const;
    /// Number of bars that the chart holds.
    int SeriesLength() const;
    TChartBars Bars(bool compared = false) const { return Host ? Host->GetBars(compared) : TChartBars(); }
    /// Upper and lower edge of all plots together.
    double PlotTop() const { return Panes.front()->PlotRect.top(); }
    double PlotBottom() const { return Panes.back()->PlotRect.bottom(); }

    /// Left edge of a bar's slot; its body covers `BodyWidth` pixels from there.
    double BarToX(double offset) const;
    /// Offset of the bar whose slot holds x.
    int XToBar(double x) const;
    double XToBarF(double x) const;

    void SetCrosshairOn(bool on);
    /// Whether the crosshair is visible: it is hidden outside the plots, even if it is on.
    bool ShowsCrosshair() const;
    /// Moves the crosshair with the mouse.
    void MoveCursor(const QPointF& point);
    /// Updates the crosshair after a new layout. If the keyboard moved it last, it follows its bar, and is
    /// switched off if that is out of view. Otherwise it stays at the mouse, and `CursorBar` may change.
    void PlaceCursor();
    /// Reports the bar under a shown crosshair.
    void TellCursorBar();
    /// Moves the border between a pane and the next one to `y`. Only these two change their heights.
    void MoveBorder(int upperPane, double y);
    /// Draws the other one of two compared codes on top.
    void SwapOverlayOrder(TSubGraphic& pane);

    /// Smallest and largest offset of the visible bars.
    int NewestOffset() const { return RightGap > 0 ? 0 : 1; }
    int OldestOffset() const { return BarCount - RightGap; }
    /// The `FirstBar` that brings the newest bar to the right end.
    int NewestFirstBar() const { return -NewestOffset(); }

    /// Shows this many slots fewer or more; 0 counts as 1. If bars are missing, `ZoomOut` only requests them.
    void ZoomIn(int slots);
    void ZoomOut(int slots);
    /// Scrolls to this `FirstBar`, as far as there are bars, and requests older ones if they are needed.
    void ScrollTo(int firstBar);
    /// Requests older bars if some are missing in the visible range.
    void RequestForWindow() { RequestFor(BarCount); }
    /// Whether there is a bar older than the visible ones. Requests one if it isn't loaded.
    bool HasOlderBar();

private:
    /// Requests the older bars that `count` slots need, and returns how many will come.
    int RequestFor(int count);
    void PlaceCursorAt(const QPointF& point);
    void MeasureAxes();
    void PlacePanes();
    void PlaceSplitters();
    void PlaceBars();
};

constexpr int AxisMargin = 10;  // between a plot and the values beside it

/// Whether the pane's values are volumes.
bool ShowsVolume(const TSubGraphic& pane);

/// Whether the axis is the one for prices. In the main pane, the right axis may belong to an indicator.
bool ShowsPrices(const TSubGraphic& pane, const controls::TValueAxis& axis);

/// A value of a pane as text: volumes with the decimals of the market's volumes, others with those of the
/// prices, or with more if the scale is too fine for those.
QString ValueText(const TSubGraphic& pane, const controls::TValueAxis& axis, double value, int decimals);

}  // namespace kline
