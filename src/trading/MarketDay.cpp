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

/// A session goes on that began before midnight.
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

/// The day itself when it trades, or else the next one that does. A Saturday that only ends the Friday's
/// night is none.
QDate TradedFrom(const TProductTradeTime& times, QDate day) {
    const foundation::TSec1900 trades = datacenter::AdjustToTradingDay(
        times, foundation::ToSec1900(QDateTime(day, QTime(0, 0), Qt::UTC)), -1);
    return foundation::FromSec1900(datacenter::GetTradingDayOf(times, trades)).date();
}

/// Without its night sessions.
TProductTradeTime ByDaylight(TProductTradeTime times) {
    for (TProductTradeTime::TSession& session : times.Sessions)
        if (session.Start >= Evening || session.Stop <= Morning) session = {};
    return times;
}

/// A night has ended since: before, some counters keep an order. Most are of today, and their market needn't
/// be looked up.
bool IsOfEarlierDay(const QDateTime& placed, const QDateTime& now) {
    const auto dayOf = [](const QDateTime& moment) { return moment.addSecs(-60 * Morning).date(); };
    return dayOf(placed) < dayOf(now);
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

bool HasLapsed(const TProductTradeTime& times, const QDateTime& placed, const QDateTime& named,
               const QDateTime& now) {
    if (!IsOfEarlierDay(placed, now)) return false;
    // Some counters end a day when trading by daylight is over, and others after the night that follows.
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
