#include "standin/lifelike/LifelikeCourse.h"

#include <algorithm>

#include "datacenter/TradingTimes.h"

namespace standin {

namespace {

constexpr int Years = 6;
constexpr int WeeksKept = Years * 366 / 7 + 1;
constexpr size_t DaysHeld = 3;
constexpr TSec1900 FirstMonday = 0;  // 1900-01-01

}  // namespace

TLifelikeCourse::TLifelikeCourse(const TInstrument& instrument, const datacenter::TProductTradeTime& times)
    : code_(instrument, TDayClock{0, times.Sessions}.Minutes()) {
    for (size_t day = 0; day < daysBefore_.size(); ++day) {
        daysBefore_[day] = daysPerWeek_;
        const TSec1900 date = FirstMonday + TSec1900(day + 7) * foundation::SecondsPerDay;
        if (datacenter::AdjustToTradingDay(times, date, 1) == date) ++daysPerWeek_;
    }
}

int TLifelikeCourse::TradingDayNumber(TSec1900 day) const {
    const int weekday = foundation::DayOfWeek(day) - 1;
    const int week = int((day - FirstMonday) / foundation::SecondsPerDay) / 7;
    return week * daysPerWeek_ + daysBefore_[size_t(weekday)];
}

std::shared_ptr<const IDayTrades> TLifelikeCourse::Day(const TDayClock& clock) const {
    const auto isAsked = [&clock](const auto& day) { return day->Clock().Day == clock.Day; };
    auto at = std::find_if(recent_.begin(), recent_.end(), isAsked);
    if (at == recent_.end()) {
        if (recent_.size() == DaysHeld) recent_.pop_back();
        at = recent_.insert(recent_.end(),
                            std::make_shared<TLifelikeDay>(code_, clock, TradingDayNumber(clock.Day)));
    }
    std::rotate(recent_.begin(), at, at + 1);
    return recent_.front();
}

int TLifelikeCourse::DaysKept(datacenter::EPeriodKind kind) const {
    switch (kind) {
        case datacenter::EPeriodKind::MinuteBars:
            return 20;
        case datacenter::EPeriodKind::FiveMinuteBars:
            return 120;
        default:
            return WeeksKept * daysPerWeek_;
    }
}

}  // namespace standin
