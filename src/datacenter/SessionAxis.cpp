#include "datacenter/SessionAxis.h"

#include <algorithm>

#include "datacenter/CodeHandler.h"
#include "datacenter/TradingTimes.h"

namespace datacenter {

using foundation::Sec1900DayStart;
using foundation::SecondsPerDay;
using foundation::TSec1900;

namespace {

constexpr int MinutesPerDay = 1440;
constexpr int Monday = 1, Saturday = 6;

TProductTradeTime TradeTimes(const TCodeHandler& codes, const TQuoteCode& code) {
    TProductTradeTime times;
    codes.GetProductTradeTime(code, times);
    return times;
}

}  // namespace

TSessionAxis::TSessionAxis(const TProductTradeTime& times) {
    for (const TProductTradeTime::TSession& session : times.Sessions) {
        if (session.Start == session.Stop || session.Start >= MinutesPerDay) continue;
        const int stop = session.Stop < session.Start ? session.Stop + MinutesPerDay : session.Stop;
        sessions_.push_back({session.Start, stop});
    }
}

TSessionAxis::TSessionAxis(const TCodeHandler& codes, const TQuoteCode& code)
    : TSessionAxis(TradeTimes(codes, code)) {}

int TSessionAxis::SlotCount() const {
    int count = 0;
    for (const TSessionSpan& session : sessions_)
        count += session.Length();
    return count;
}

bool TSessionAxis::RunsOverMidnight() const {
    const auto any = [this](auto&& test) { return std::any_of(sessions_.begin(), sessions_.end(), test); };
    return any([](const TSessionSpan& session) { return session.Stop > MinutesPerDay; }) ||
           (any([](const TSessionSpan& session) { return session.Stop == MinutesPerDay; }) &&
            any([](const TSessionSpan& session) { return session.Start == 0; }));
}

int TSessionAxis::SlotOf(int minuteOfDay) const {
    int before = 0;
    for (const TSessionSpan& session : sessions_) {
        for (const int minute : {minuteOfDay, minuteOfDay + MinutesPerDay}) {
            if (minute >= session.Start && minute <= session.Stop) return before + minute - session.Start;
        }
        before += session.Length();
    }
    return -1;
}

int TSessionAxis::MinuteAt(int slot) const {
    if (IsEmpty()) return 0;
    for (const TSessionSpan& session : sessions_) {
        if (slot < session.Length()) return session.Start + std::max(slot, 0);
        slot -= session.Length();
    }
    return sessions_.back().Stop;
}

TSec1900 GetTradingDayOf(const TProductTradeTime& times, TSec1900 time) {
    const TSec1900 day = Sec1900DayStart(time);
    return times.TradeJoint && foundation::DayOfWeek(day) == Saturday ? day + 2 * SecondsPerDay : day;
}

TSec1900 GetCurrentDay(const TProductTradeTime& times, TSec1900 marketNow) {
    const TSec1900 today = Sec1900DayStart(marketNow);
    const int minute = static_cast<int>(marketNow % SecondsPerDay / 60);
    const TSessionAxis axis(times);
    const bool isBeforeClearing =
        minute < times.ClearTime && !axis.IsEmpty() && times.ClearTime < axis.Sessions()[0].Start;
    return AdjustToTradingDay(times, isBeforeClearing ? today - SecondsPerDay : today, 1);
}

TSec1900 StepTradingDay(const TProductTradeTime& times, TSec1900 day, int step) {
    do
        day = AdjustToTradingDay(times, step > 0 ? day + SecondsPerDay : day - SecondsPerDay, -step);
    while (times.TradeJoint && foundation::DayOfWeek(day) == Saturday);
    return day;
}

std::vector<TSec1900> GetDaysToAsk(const TProductTradeTime& times, TSec1900 day) {
    if (times.TradeJoint && foundation::DayOfWeek(day) == Monday) return {day - 2 * SecondsPerDay, day};
    return {day};
}

}  // namespace datacenter
