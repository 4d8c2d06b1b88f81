#include "trading/TradingDay.h"

#include <algorithm>

#include "datacenter/SessionAxis.h"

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

QDate MarketDay(const datacenter::TSessionAxis& axis, const QDateTime& moment) {
    const int minute = moment.time().msecsSinceStartOfDay() / 60000;
    const bool isNight =
        axis.RunsOverMidnight() &&
        std::ranges::any_of(axis.Sessions(), [minute](const datacenter::TSessionSpan& session) {
            return (session.Start == 0 && minute <= session.Stop) || minute + MinutesPerDay <= session.Stop;
        });
    return moment.date().addDays(isNight ? -1 : 0);
}

}  // namespace trading
