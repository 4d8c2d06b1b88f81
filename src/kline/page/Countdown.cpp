#include "kline/page/Countdown.h"

#include "datacenter/SessionAxis.h"
#include "datacenter/TradingTimes.h"
#include "trading/MarketDay.h"

namespace kline {

using datacenter::EPeriodKind;
using datacenter::TSessionSpan;
using foundation::TSec1900;

int SecondsToBarEnd(const datacenter::TCodeHandler& codes, const datacenter::TDataID& period, TSec1900 now) {
    if (period.Kind >= EPeriodKind::Day) return -1;
    datacenter::TProductTradeTime times;
    codes.GetProductTradeTime(period.Code, times);
    const datacenter::TSessionAxis axis(times);
    const auto isInSession = [&axis](TSec1900 time) {
        const int minute = int(time % foundation::SecondsPerDay / 60);
        return std::ranges::any_of(axis.Sessions(), [minute](const TSessionSpan& session) {
            return (minute >= session.Start && minute < session.Stop) || minute + 1440 < session.Stop;
        });
    };
    if (!isInSession(now) || !trading::IsOpen(times, foundation::FromSec1900(now))) return -1;
    if (period.Kind == EPeriodKind::Ticks) {
        const int length = std::max(period.Multiplier, 1);
        return length - int(now % foundation::SecondsPerDay) % length;
    }
    int minutes = 0;  // without the breaks
    for (TSec1900 time = now; datacenter::IsSameKLineBar(codes, period, now, time).Same; time += 60)
        minutes += isInSession(time);
    return minutes * 60 - int(now % 60);
}

}  // namespace kline
