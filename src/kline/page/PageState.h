#pragma once

#include "datacenter/QuoteCode.h"
#include "kline/page/PaneLayouts.h"

namespace kline {

/// Settings of a chart page that aren't part of its `TChart`.
struct TPageState {
    datacenter::EPeriodKind Kind = datacenter::EPeriodKind::Day;
    int Multiplier = 1;
    int DisplayCount = 120;  // bars that a newly loaded chart shows

    QString Style;      // from which the chart's colours were taken last
    QString DeskStyle;  // style of the desktop; the chart may have another one
    QString LayoutName;
    TPaneLayouts Layouts;        // offered in the layout menu
    TPaneLayouts PeriodLayouts;  // by pages::PeriodLayoutName
    TPaneLayouts PageLayouts;    // only kept, for older installations

    bool ShowLocalTime = false;     // times in this computer's time zone instead of the market's
    bool SameOverlayScale = false;  // one scale for two compared codes
    bool Countdown = false;         // to the end of the newest bar
    bool HasMax = true;
    bool OtherStyle = false;   // the colours of the alternative style
    bool HadGradient = false;  // before the alternative style, which has none
};

}  // namespace kline
