#pragma once

#include "kline/SubGraphic.h"

#include <functional>

namespace kline {

/// Menus that the chart page provides for its chart.
enum class EChartMenu { Chart, SignalBox, IndicatorList, Caption };

/// Callbacks from a chart to its page. Each may be empty.
struct TChartEvents {
    using TPlain = std::function<void()>;
    using TNumber = std::function<void(int)>;
    using TPane = std::function<void(TSubGraphic&)>;
    using TPaneSeries = std::function<void(TSubGraphic&, controls::TSeries&)>;

    std::function<void(bool shown)> OnCrosshairChange;
    /// The crosshair is on another bar, or the values of its bar may have changed.
    std::function<void(TSubGraphic&, int bar)> OnCursorBar;
    std::function<void(EChartMenu, const QPointF& at)> OnMenu;
    TPaneSeries OnSeriesLegendClick;  // click on its name in the pane's title
    TPaneSeries OnSeriesLegendMenu;   // the same with the right button
    TPane OnOverlaySwap;
    TPlain OnChartClick;                              // before the click has any other effect
    TPlain OnToggle;                                  // Ctrl+Enter, or a click on the right edge's handle
    TPlain OnPractice;                                // F9
    std::function<void(bool isSell)> OnPracticeDeal;  // Ctrl+B or Ctrl+S
    TPlain OnWheelUp, OnWheelDown;                    // if `WheelForChange` is set
    TNumber OnZoomIn, OnZoomOut;                      // with the oldest visible bar
    TNumber OnKeyScroll;                              // FirstBar, after an arrow key scrolled the chart

    // Clicks in titles and strips.
    TPane OnIndicatorMenu;    // choose the pane's indicator from a menu
    TPane OnNextIndicator;    // show the next indicator of the group
    TPane OnOverlayBoxClick;  // on the name of a compared code
    TNumber OnIndicatorPick;  // item of the indicator list
    TNumber OnPeriodButton;   // position in the period strip, 0 to 12
    TPlain OnPeriodMenu;
    TPlain OnOptionsClick;
    TPlain OnPeriodRefresh;                // reload the trading signals of all periods
    TPlain OnTradeClick;                   // show the window for practice trading
    std::function<void(bool)> OnSelfCode;  // keep the page's own code, or follow the desktop's
};

template <typename TEvent, typename... TArguments>
void Raise(const TEvent& event, TArguments&&... arguments) {
    if (event) event(std::forward<TArguments>(arguments)...);
}

}  // namespace kline
