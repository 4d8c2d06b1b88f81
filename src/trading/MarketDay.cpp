#include "trading/MarketDay.h"

#include <algorithm>

#include "datacenter/SessionAxis.h"
#include "datacenter/TradingTimes.h"
#include "trading/CodeGroups.h"

namespace trading {

namespace {

using datacenter::TProductTradeTime;
using datacenter::TSessionAxis;
using datacenter::TSessionSpan;

constexpr int MinutesPerDay = 1440;
constexpr int LongestRest = 7 * MinutesPerDay;
constexpr int LongestBreak = 180;  // between two sessions of a day, as at noon
constexpr int Morning = 6 * 60, Evening = 18 * 60;

int MinuteOf(const QDateTime& moment) {
    return moment.time().msecsSinceStartOfDay() / 60000;
}

/// Whether the minute belongs to a session that began before midnight.
bool IsBehindMidnight(const TSessionAxis& axis, int minute) {
    return axis.RunsOverMidnight() &&
           std::ranges::any_of(axis.Sessions(), [minute](const TSessionSpan& session) {
               return (session.Start == 0 && minute <= session.Stop) ||
                      minute + MinutesPerDay <= session.Stop;
           });
}

bool IsBreak(const TSessionAxis& axis, int minute) {
    const auto isAround = [minute](const TSessionSpan& before, const TSessionSpan& after) {
        return before.Stop < minute && minute < after.Start && after.Start - before.Stop <= LongestBreak;
    };
    return std::ranges::adjacent_find(axis.Sessions(), isAround) != axis.Sessions().end();
}

/// The first trading day from this day on. A Saturday on which only Friday's night session ends is none.
QDate TradedFrom(const TProductTradeTime& times, QDate day) {
    const foundation::TSec1900 trades = datacenter::AdjustToTradingDay(
        times, foundation::ToSec1900(QDateTime(day, QTime(0, 0), Qt::UTC)), -1);
    return foundation::FromSec1900(datacenter::GetTradingDayOf(times, trades)).date();
}

/// The same times without the night sessions.
TProductTradeTime ByDaylight(TProductTradeTime times) {
    for (TProductTradeTime::TSession& session : times.Sessions)
        if (session.Start >= Evening || session.Stop <= Morning) session = {};
    return times;
}

/// Whether a night has ended since the order was placed; until then, some counters keep it. This is checked
/// first: most orders are of today, and need no look at their market's times.
bool IsOfEarlierDay(const QDateTime& placed, const QDateTime& now) {
    return NightDay(placed) < NightDay(now);
}

TProductTradeTime TimesOf(const datacenter::TCodeHandler& codes, const QString& tradeCode) {
    TProductTradeTime times;
    codes.GetProductTradeTime(FindQuoteCodeOfTradeCode(codes, tradeCode), times);
    return times;
}

}  // namespace

QDate MarketDay(const TProductTradeTime& times, const QDateTime& moment) {
    const TSessionAxis axis(times);
    const int minute = MinuteOf(moment);
    const bool isNight = IsBehindMidnight(axis, minute);
    const bool isOver = !isNight && !axis.IsEmpty() &&
                        std::ranges::all_of(axis.Sessions(), [minute](const TSessionSpan& session) {
                            return minute > session.Stop;
                        });
    return TradedFrom(times, moment.date().addDays(isNight ? -1 : isOver ? 1 : 0));
}

QDate NightDay(const QDateTime& moment) {
    return moment.addSecs(-60 * Morning).date();
}

bool IsOpen(const TProductTradeTime& times, const QDateTime& moment) {
    const TSessionAxis axis(times);
    const int minute = MinuteOf(moment);
    const QDate day = moment.date().addDays(IsBehindMidnight(axis, minute) ? -1 : 0);
    return TradedFrom(times, day) == day && (axis.IsEmpty() || axis.SlotOf(minute) >= 0);
}

bool OpensSoon(const TProductTradeTime& times, const QDateTime& moment) {
    return !IsOpen(times, moment) && IsOpen(times, moment.addSecs(60));
}

bool HasClosed(const TProductTradeTime& times, const QDateTime& since, const QDateTime& now) {
    const TSessionAxis axis(times);
    const qint64 minutes = std::min<qint64>(since.secsTo(now) / 60, LongestRest);
    for (qint64 minute = 0; minute <= minutes; ++minute) {
        const QDateTime moment = since.addSecs(minute * 60);
        if (!IsOpen(times, moment) && !OpensSoon(times, moment) && !IsBreak(axis, MinuteOf(moment)))
            return true;
    }
    return false;
}

QDateTime MomentMeant(const TProductTradeTime& times, const QTime& time, const QDateTime& now) {
    constexpr int MostDays = 14, LatelyPassed = 3600;
    const TSessionAxis axis(times);
    const QDateTime today(now.date(), time, Qt::UTC);
    for (int days = 0; days < MostDays; ++days) {
        const QDateTime moment = today.addDays(days);
        const QDate day = moment.date().addDays(IsBehindMidnight(axis, MinuteOf(moment)) ? -1 : 0);
        if (TradedFrom(times, day) == day && moment.secsTo(now) <= LatelyPassed) return moment;
    }
    return today;
}

bool HasLapsed(const TProductTradeTime& times, const QDateTime& placed, const QDateTime& named,
               const QDateTime& now) {
    if (!IsOfEarlierDay(placed, now)) return false;
    // Only daytime sessions count: some counters end a day after them, others after the night session that
    // follows.
    const TProductTradeTime daylight = ByDaylight(times);
    return MarketDay(daylight, placed) < MarketDay(daylight, now) && HasClosed(times, named, now);
}

bool TTradeHours::IsOpen(const QString& tradeCode) const {
    return trading::IsOpen(TimesOf(codes_, tradeCode), foundation::BeijingTime());
}

bool TTradeHours::HasClosed(const QString& tradeCode, const QDateTime& since) const {
    return trading::HasClosed(TimesOf(codes_, tradeCode), since, foundation::BeijingTime());
}

bool TTradeHours::HasLapsed(const QString& tradeCode, const QDateTime& placed, const QDateTime& named) const {
    const QDateTime now = foundation::BeijingTime();
    return IsOfEarlierDay(placed, now) && trading::HasLapsed(TimesOf(codes_, tradeCode), placed, named, now);
}

}  // namespace trading
