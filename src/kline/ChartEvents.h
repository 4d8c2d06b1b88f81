#pragma once

#include "kline/SubGraphic.h"

#include <QDate>

#include <functional>

namespace kline {

/// Menus that the chart page keeps for its chart.
enum class EChartMenu { Chart, SignalBox, IndicatorList, Caption };

/// Reports to the chart page; each may be left empty.
struct TChartEvents {
    using TPlain = std::function<void()>;
    using TNumber = std::function<void(int)>;
    using TPane = std::function<void(TSubGraphic&)>;
    using TPaneSeries = std::function<void(TSubGraphic&, controls::TSeries&)>;

    std::function<void(bool shown)> OnCrosshairChange;
    /// The crosshair stands on another bar, or its bar may have changed.
    std::function<void(TSubGraphic&, int bar)> OnCursorBar;
    std::function<void(EChartMenu, const QPointF& at)> OnMenu;
    TPaneSeries OnSeriesLegendClick;  // its name in the pane's title
    TPaneSeries OnSeriesLegendMenu;   // the same with the right button
    TPane OnOverlaySwap;
    TPlain OnChartClick;                              // before anything else that the click does
    TPlain OnToggle;                                  // Ctrl+Enter, the collapse handle
    TPlain OnPractice;                                // F9
    std::function<void(bool isSell)> OnPracticeDeal;  // by its key
    TPlain OnBackspace;
    TPlain OnWheelUp, OnWheelDown;  // while WheelForChange is set
    TNumber OnZoomIn, OnZoomOut;    // oldest bar of the window
    TNumber OnKeyScroll;            // FirstBar, after an arrow key scrolled the chart

    // For the places to click (`THotArea`) in titles and strips.
    TPane OnIndicatorMenu;    // the pane's indicator is to be chosen from a menu
    TPane OnNextIndicator;    // the next indicator of its group
    TPane OnOverlayBoxClick;  // the name of one of two compared codes
    TNumber OnIndicatorPick;  // item of the indicator list
    TNumber OnPeriodButton;   // 0 to 12
    TPlain OnPeriodMenu;
    TPlain OnOptionsClick;
    TPlain OnPeriodRefresh;                // the trading signals of all periods are to be loaded anew
    TPlain OnTradeClick;                   // the window of the practice trading is wanted
    std::function<void(bool)> OnSelfCode;  // the page shall keep its code, or follow the desk's again
    std::function<void(const QDate&)> OnDateNotFound;
};

template <typename TEvent, typename... TArguments>
void Raise(const TEvent& event, TArguments&&... arguments) {
    if (event) event(std::forward<TArguments>(arguments)...);
}

}  // namespace kline
