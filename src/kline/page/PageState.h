#pragma once

#include "datacenter/QuoteCode.h"
#include "kline/page/PaneLayouts.h"

namespace kline {

/// Settings of one chart page that its chart doesn't know.
struct TPageState {
    datacenter::EPeriodKind Kind = datacenter::EPeriodKind::Day;
    int Multiplier = 1;
    int DisplayCount = 120;  // bars that a newly loaded chart shows

    QString Style;      // whose colours the chart took last
    QString DeskStyle;  // of the desktop; the chart's own may be another one
    QString LayoutName;
    TPaneLayouts Layouts;        // offered in the layout menu
    TPaneLayouts PeriodLayouts;  // by pages::PeriodLayoutName
    TPaneLayouts PageLayouts;    // kept as they are

    bool ShowLocalTime = false;     // times by this computer's clock instead of the market's
    bool SameOverlayScale = false;  // one scale for two compared codes
    bool Countdown = false;         // to the end of the newest bar
    bool HasMax = true;
    bool OtherStyle = false;  // the colours of the alternative style
};

}  // namespace kline
