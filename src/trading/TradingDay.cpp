#include "trading/TradingDay.h"

#include <algorithm>

#include "datacenter/SessionAxis.h"
#include "datacenter/TradingTimes.h"

namespace trading {

namespace {
/// Between the last close of the afternoon and the first auction of the evening.
constexpr int DayBegin = 18;
constexpr qint64 SecondsPerHour = 3600;
constexpr int MinutesPerDay = 1440;
}  // namespace

QDate TradingDay(const QDateTime& moment) {
    QDate day = moment.addSecs((24 - DayBegin) * SecondsPerHour).date();
    while (day.dayOfWeek() > Qt::Friday)
        day = day.addDays(1);
    return day;
}

QDate MarketDay(const datacenter::TProductTradeTime& times, const QDateTime& moment) {
    const datacenter::TSessionAxis axis(times);
    const int minute = moment.time().msecsSinceStartOfDay() / 60000;
    const bool isNight =
        axis.RunsOverMidnight() &&
        std::ranges::any_of(axis.Sessions(), [minute](const datacenter::TSessionSpan& session) {
            return (session.Start == 0 && minute <= session.Stop) || minute + MinutesPerDay <= session.Stop;
        });
    const bool isOver =
        !isNight && !axis.IsEmpty() &&
        std::ranges::all_of(axis.Sessions(), [minute](const datacenter::TSessionSpan& session) {
            return minute > session.Stop;
        });
    const QDate day = moment.date().addDays(isNight ? -1 : isOver ? 1 : 0);
    const foundation::TSec1900 trades = datacenter::AdjustToTradingDay(
        times, foundation::ToSec1900(QDateTime(day, QTime(0, 0), Qt::UTC)), -1);
    return foundation::FromSec1900(datacenter::GetTradingDayOf(times, trades)).date();
}

}  // namespace trading
