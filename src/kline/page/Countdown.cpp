#include "kline/page/Countdown.h"

#include "datacenter/SessionAxis.h"
#include "datacenter/TradingTimes.h"

namespace kline {

using datacenter::EPeriodKind;
using foundation::TSec1900;

int SecondsToBarEnd(const datacenter::TCodeHandler& codes, const datacenter::TDataID& period, TSec1900 now) {
    if (period.Kind >= EPeriodKind::Day) return -1;
    datacenter::TProductTradeTime times;
    codes.GetProductTradeTime(period.Code, times);
    const int minute = int(now % foundation::SecondsPerDay / 60);
    // Minutes from now to the end of the session.
    int left = 0;
    const datacenter::TSessionAxis axis(times);
    for (const datacenter::TSessionSpan& session : axis.Sessions())
        for (const int at : {minute, minute + 1440})
            if (at >= session.Start && at < session.Stop) left = session.Stop - at;
    if (left == 0) return -1;
    const int second = int(now % 60);
    if (period.Kind == EPeriodKind::Ticks) {
        const int length = std::max(period.Multiplier, 1);
        return length - int(now % foundation::SecondsPerDay) % length;
    }
    int minutes = 1;
    while (minutes < left &&
           datacenter::IsSameKLineBar(codes, period, now, now + TSec1900(minutes) * 60).Same)
        ++minutes;
    return minutes * 60 - second;
}

}  // namespace kline
