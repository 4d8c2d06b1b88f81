#pragma once

#include "kline/ChartHost.h"
#include "kline/ChartLook.h"
#include "kline/SubGraphic.h"

#include <QSizeF>

#include <functional>

namespace kline {

/// Reports to the chart page; each may be left empty.
struct TChartEvents {
    using TPaneSeries = std::function<void(TSubGraphic&, controls::TSeries&)>;

    std::function<void(bool shown)> OnCrosshairChange;
    std::function<void(TSubGraphic&, int bar)> OnCursorBar;  // the crosshair stands on another bar
    TPaneSeries OnSeriesLegendClick;                         // its name in the pane's title
    TPaneSeries OnSeriesLegendMenu;                          // the same with the right button
    TPaneSeries OnSeriesSelect;                              // the line itself
    std::function<void(TSubGraphic&)> OnOverlaySwap;
    std::function<void()> OnChartClick;  // before anything else that the click does
    std::function<void(QPointF)> OnChartMenu;
    std::function<void()> OnToggle;  // Ctrl+Enter, F9
    std::function<void()> OnBackspace;
    std::function<void()> OnWheelUp, OnWheelDown;  // while WheelForChange is set
    std::function<void(int oldestBar)> OnZoomIn, OnZoomOut;
};

template <typename TEvent, typename... TArguments>
void Raise(const TEvent& event, TArguments&&... arguments) {
    if (event) event(std::forward<TArguments>(arguments)...);
}

/// What a clickable place stands for. Painters list such places, input looks them up.
enum class EHotArea { LastPriceLabel, SignalTextLabel, SimulatedHandle };
struct THotArea {
    EHotArea Kind;
    QRectF Rect;
    int Index = 0;  // of the handle
};

/// How much of the picture is out of date.
enum class ERepaint { Nothing, Screen, Everything };

/// The K-line chart without its window: panes, the visible run of bars, the layout and the cursor. Painters
/// read it, `TChartInput` changes it.
///
/// Bars count back from the newest one, which is 0. An offset counts in the same way from `FirstBar`, the bar
/// in the rightmost slot. Painting goes from the right to the left.
class TChart {
public:
    TChart() = default;
    TChart(const TChart&) = delete;
    TChart& operator=(const TChart&) = delete;

    IChartHost* Host = nullptr;  // without one there are no bars behind the series
    TChartEvents Events;
    TChartLook Look;

    // What is shown.
    std::vector<std::unique_ptr<TSubGraphic>> Panes;  // from top to bottom; the first one is the main pane
    QString CodeText;                                 // empty: no code
    int PeriodKind = 0;
    int PeriodMultiplier = 1;
    int FirstBar = 0;   // -1 leaves the rightmost slot empty
    int BarCount = 20;  // slots across the plot
    int RightGap = 0;   // free slots at the right end; without one the bar FirstBar lies outside
    int MinBarCount = 5;
    bool OverlayOnTop = false;  // the compared code is drawn over the main code
    bool KLineRange = true;     // candles alone decide over the scale of their pane

    // How much room things take. The page sets these.
    int HeaderHeight = 30;
    int TopMargin = 0;
    int TitleHeight = 21;
    int AxisSide = 0;  // value axes: 0 left, 1 right, 2 both
    bool ShowValueAxis = true;
    bool ShowDateAxis = true;
    bool Mini = false;

    // Results of the layout.
    QSizeF Size;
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
    int ActivePane = -1;          // under the cursor
    int SelectedPane = -1;        // by a click; indicators chosen from a menu go there
    int SelectedHandle = 3;       // of the simulated bar: open, high, low, close

    std::vector<THotArea> HotAreas;
    ERepaint Repaint = ERepaint::Everything;
    void Ask(ERepaint repaint) { Repaint = std::max(Repaint, repaint); }

    /// Places panes and bars in a window of that size and fits the scales.
    void Layout(const QSizeF& size);
    /// Smaller texts and fewer of them.
    bool IsCompact() const { return Mini || Size.height() < 500; }

    TSubGraphic* Pane(int index) const;
    /// -1 outside every pane.
    int PaneIndexAt(const QPointF& point) const;
    /// The pane of the code that lies on top.
    TSubGraphic& TopPane(TSubGraphic& pane) const;
    controls::TSeries* LongestSeries() const;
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
    /// Puts a crosshair that the keyboard moved onto its bar; it goes off when the bar left the window.
    void PlaceCursor();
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
    /// True when a bar older than the window's exists or is on its way.
    bool HasOlderBar();

private:
    void MeasureAxes();
    void PlacePanes();
    void PlaceBars();
};

/// A value as the axes write it: whole numbers in the volume pane, more decimals for very small spans.
QString ValueText(const TSubGraphic& pane, const controls::TValueAxis& axis, double value, int decimals);

}  // namespace kline
