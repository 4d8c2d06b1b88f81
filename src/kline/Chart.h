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

/// Keeps the texts in the plots apart: who writes one takes its place first.
class TLabelPlaces {
public:
    /// False: another text stands there, and this one is better left out.
    bool Take(const QRectF& place);
    void Clear() { taken_.clear(); }

private:
    std::vector<QRectF> taken_;
};

/// The K-line chart without its window: panes, the visible run of bars, the layout and the cursor. Painters
/// read it, `TChartInput` changes it.
///
/// Bars count back from the newest one, which is 0. An offset counts in the same way from `FirstBar`, the bar
/// in the rightmost slot. Painting goes from the right to the left.
class TChart : public controls::TChartSurface {
public:
    TChart();
    ~TChart();
    TChart(const TChart&) = delete;
    TChart& operator=(const TChart&) = delete;

    IChartHost* Host = nullptr;  // without one there are no bars behind the series
    TChartEvents Events;
    TChartLook Look;
    /// Never null; a page puts here what its program's charts share.
    std::shared_ptr<TChartCommons> Common = std::make_shared<TChartCommons>();

    // What is shown.
    std::vector<std::unique_ptr<TSubGraphic>> Panes;  // from top to bottom; the first one is the main pane
    datacenter::TQuoteCode Code;
    QString CodeText;      // empty: no code
    QString ComparedText;  // of the code that is laid over it
    bool IsLoading = false;
    bool IsLost = false;  // the server is away: prices stand still
    datacenter::EPeriodKind PeriodKind = datacenter::EPeriodKind::Ticks;
    int PeriodMultiplier = 1;
    int FirstBar = 0;   // -1 leaves the rightmost slot empty
    int BarCount = 20;  // slots across the plot
    int RightGap = 0;   // free slots at the right end; without one the bar FirstBar lies outside
    int MinBarCount = 5;
    bool OverlayOnTop = false;  // the compared code is drawn over the main code
    bool RangeOption = true;    // candles alone decide over the scale of their pane
    TChartStrips Strips;

    std::unique_ptr<TDrawingMode> Drawing;  // drawn objects and the tools for them; never null

    // What keys and wheel do.
    bool LRMove = false;          // left and right arrows scroll instead of moving the crosshair
    bool WheelForChange = false;  // the wheel asks the page for another code instead of zooming
    bool Collapsed = false;       // the page shows the chart alone; goes with practice trading
    TPractice Practice;

    // How much room things take. The page sets these.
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
    int DataBarCount = 0;  // bars of the window that carry data
    bool HasRightAxis = false;
    double BarSpacing = 1;
    double SpacingFactor = 0.9;
    int BodyWidth = 1;  // of candles, odd

    // The cursor.
    bool CrosshairOn = true;
    QPointF CursorPos{-1, -1};
    int CursorBar = 0;            // offset of the bar under the crosshair
    bool CursorFromMouse = true;  // else from the keyboard, and then on the middle of its bar
    int CursorPane = -1;          // under the cursor
    int ActivePaneIndex = -1;     // pressed last; menus and commands are about it
    int SelectedPaneIndex = -1;   // in which clicks switch the crosshair off

    TLabelPlaces Labels;  // of this picture
    /// The bar that the user projects: squares at its open, high, low and close, and the chosen one.
    std::array<QRectF, 4> SimHandleRects;
    int SelectedHandle = 3;

    /// Places panes and bars in a window of that size and fits the scales.
    void Layout(const QSizeF& size);
    /// Days or hours, and below them months or days.
    bool HasTwoDateRows() const { return Look.NewStyle && Size.height() > 350; }
    /// Smaller texts and fewer of them.
    bool IsCompact() const { return Mini || Size.height() < 500; }
    /// Of the labels beside the panes.
    QFont ValueFont() const;

    TSubGraphic* Pane(int index) const;
    /// -1 outside every pane.
    int PaneIndexAt(const QPointF& point) const;
    /// The pane of the code that lies on top.
    TSubGraphic& TopPane(TSubGraphic& pane) const;
    /// A second code is laid over the main one: its values stand on the right, those of the main code left.
    bool Compares() const { return !Panes.empty() && Panes.front()->OverlayPane; }
    bool HasScaleAtRight(const TSubGraphic& pane) const {
        return Compares() ? pane.IsOverlay : AxisSide == 1;
    }
    controls::TSeries* LongestSeries() const;
    /// Number of bars that the chart holds.
    int SeriesLength() const;
    TChartBars Bars(bool compared = false) const { return Host ? Host->GetBars(compared) : TChartBars(); }
    /// Across all panes, without axes and titles.
    double PlotTop() const { return Panes.front()->PlotRect.top(); }
    double PlotBottom() const { return Panes.back()->PlotRect.bottom(); }

    /// Left edge of a bar's slot; its body covers `BodyWidth` pixels from there.
    double BarToX(double offset) const;
    /// Offset of the bar whose slot holds x.
    int XToBar(double x) const;
    double XToBarF(double x) const;

    void SetCrosshairOn(bool on);
    /// Outside the plots there is none, although it is on.
    bool ShowsCrosshair() const;
    /// The mouse takes the crosshair there.
    void MoveCursor(const QPointF& point);
    /// Puts a crosshair that the keyboard moved onto its bar; it goes off when the bar left the window. Under
    /// one that the mouse holds there may be another bar now.
    void PlaceCursor();
    /// Reports the bar under a shown crosshair.
    void TellCursorBar();
    /// Puts the border below a pane there; both neighbours keep their room together.
    void MoveBorder(int upperPane, double y);
    /// Which of two compared codes lies on top.
    void SwapOverlayOrder(TSubGraphic& pane);

    /// Offsets of the bars that the window shows. Without a free slot the bar FirstBar lies outside.
    int NewestOffset() const { return RightGap > 0 ? 0 : 1; }
    int OldestOffset() const { return BarCount - RightGap; }
    /// The value of FirstBar that shows the newest bar.
    int NewestFirstBar() const { return -NewestOffset(); }

    /// Shows that many slots less or more, at least one.
    void ZoomIn(int slots);
    void ZoomOut(int slots);
    /// Brings another bar to the right edge, as far as there are bars, and asks the page for older ones.
    void ScrollTo(int firstBar);
    /// Asks for the older bars that the window lacks.
    void RequestForWindow() { RequestFor(BarCount); }
    /// True when a bar older than the window's exists or is on its way.
    bool HasOlderBar();

private:
    /// Asks for the older bars that so many slots need; the answer is how many will come.
    int RequestFor(int count);
    void PlaceCursorAt(const QPointF& point);
    void MeasureAxes();
    void PlacePanes();
    void PlaceSplitters();
    void PlaceBars();
};

constexpr int AxisMargin = 10;  // between a plot and the values beside it

/// Whether the pane's values are volumes: whole numbers.
bool ShowsVolume(const TSubGraphic& pane);

/// Whether the scale is that of the prices; on the right-hand one a price pane may have an indicator.
bool ShowsPrices(const TSubGraphic& pane, const controls::TValueAxis& axis);

/// A value of a pane: whole numbers in the volume pane, else with the decimals of the prices. Indicators
/// whose scale is too small for those get more.
QString ValueText(const TSubGraphic& pane, const controls::TValueAxis& axis, double value, int decimals);

}  // namespace kline
