#include "datacenter/TradingTimes.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "datacenter/SessionAxis.h"

namespace datacenter {

using foundation::Sec1900DayStart;
using foundation::Sec1900ToDayNumber;
using foundation::SecondsPerDay;
using foundation::TSec1900;

namespace {

std::array<bool, 7> TradingWeekdays(const TProductTradeTime& times) {
    std::array<bool, 7> on{true, true, true, true, true, false, false};
    if (times.TradeDays[0] > 0) {
        for (size_t day = 0; day < on.size(); ++day)
            on[day] = on[day] || times.TradeDays[day] == 1;
    } else if (times.WeekendTrade) {
        on.fill(true);
    }
    return on;
}

quint32 MonthNumber(TSec1900 time) {
    const int date = foundation::Sec1900ToYmd(time);
    return static_cast<quint32>(date / 10000 * 12 + date / 100 % 100 - 1);
}

/// Counts the days from Monday to Friday. Day 0 was a Monday.
quint32 WeekdayNumber(quint32 day) {
    return day / 7 * 5 + std::min(day % 7, 4u);
}

/// The multiplier, limited to at least 1 and to the seconds of a day, so that no calculation overflows.
quint32 Multiplier(const TDataID& id) {
    return static_cast<quint32>(std::clamp<qint32>(id.Multiplier, 1, SecondsPerDay));
}

int MinuteOfDay(TSec1900 time) {
    return static_cast<int>(time % SecondsPerDay / 60);
}

/// Numbers the minutes of a day's sessions consecutively, and converts the numbers back.
class TSessionMinutes {
public:
    struct TPlace {
        int Number = 0;
        int Minute = 0;  // from 1440 on in a session that began the evening before
    };

    explicit TSessionMinutes(const TProductTradeTime& times) : axis_(times) {}

    bool IsEmpty() const { return axis_.IsEmpty(); }
    int EndOfFirst() const { return axis_.Sessions().front().Stop; }
    /// For a minute outside the sessions, the nearest session minute before it.
    TPlace Find(int minuteOfDay) const {
        TPlace place;
        int before = 0, nearest = std::numeric_limits<int>::max();
        for (const TSessionSpan& session : axis_.Sessions()) {
            for (const int minute : {minuteOfDay, minuteOfDay + 1440}) {
                if (minute < session.Start || (minute >= 1440 && session.Stop <= 1440)) continue;
                const int inside = std::min(minute, session.Stop - 1);
                if (minute - inside >= nearest) continue;
                nearest = minute - inside;
                place = {before + inside - session.Start, inside};
            }
            before += session.Stop - session.Start;
        }
        return place;
    }
    int MinuteOf(int number) const {
        for (const TSessionSpan& session : axis_.Sessions()) {
            const int length = session.Stop - session.Start;
            if (number < length) return session.Start + number;
            number -= length;
        }
        return 0;
    }

private:
    const TSessionAxis axis_;
};

}  // namespace

TSec1900 AdjustToTradingDay(const TProductTradeTime& times, TSec1900 time, int step) {
    const std::array<bool, 7> on = TradingWeekdays(times);
    TSec1900 day = Sec1900DayStart(time);
    while (!on[foundation::DayOfWeek(day) - 1])
        day = step < 0 ? day + SecondsPerDay : day - SecondsPerDay;
    return day;
}

TSec1900 GetTradingDayStart(const TCodeHandler& codes, const TQuoteCode& code, TSec1900 time) {
    TProductTradeTime times;
    codes.GetProductTradeTime(code, times);
    return AdjustToTradingDay(times, time ? time : codes.ToLocalTime(code, foundation::PcNow()), 1);
}

bool IsSameKLinePeriod(const TDataID& id, TSec1900 a, TSec1900 b) {
    const quint32 multiplier = Multiplier(id);
    const quint32 dayA = Sec1900ToDayNumber(a), dayB = Sec1900ToDayNumber(b);
    const auto sameStep = [&](quint32 seconds) {
        return dayA == dayB && a % SecondsPerDay / seconds == b % SecondsPerDay / seconds;
    };
    switch (id.Kind) {
        case EPeriodKind::Ticks:
            return sameStep(multiplier);
        case EPeriodKind::Minutes:
            return sameStep(60);
        case EPeriodKind::MinuteBars:
            return sameStep(60 * multiplier);
        case EPeriodKind::FiveMinuteBars:
            return sameStep(300 * multiplier);
        case EPeriodKind::Day:
            return dayA == dayB ||
                   (multiplier > 1 && WeekdayNumber(dayA) / multiplier == WeekdayNumber(dayB) / multiplier);
        case EPeriodKind::Week:
            return dayA / 7 / multiplier == dayB / 7 / multiplier;
        case EPeriodKind::Month:
            return MonthNumber(a) / multiplier == MonthNumber(b) / multiplier;
        case EPeriodKind::Year:
            return MonthNumber(a) / 12 / multiplier == MonthNumber(b) / 12 / multiplier;
        case EPeriodKind::News:
        case EPeriodKind::Nothing:
            break;
    }
    return false;
}

TBarMatch IsSameKLineBar(const TCodeHandler& codes, const TDataID& id, TSec1900 a, TSec1900 b) {
    const quint32 multiplier = Multiplier(id);
    if (id.Kind == EPeriodKind::Ticks)
        return {IsSameKLinePeriod(id, a, b), b - b % SecondsPerDay % multiplier};
    if (id.Kind == EPeriodKind::Minutes) return {IsSameKLinePeriod(id, a, b), b - b % 60};

    TProductTradeTime times;
    codes.GetProductTradeTime(id.Code, times);
    const TSec1900 dayA = GetTradingDayOf(times, a), dayB = GetTradingDayOf(times, b);
    // Where Sundays are traded, they count like other days.
    if (id.Kind == EPeriodKind::Day && TradingWeekdays(times).back())
        return {Sec1900ToDayNumber(dayA) / multiplier == Sec1900ToDayNumber(dayB) / multiplier, dayB};
    if (id.Kind >= EPeriodKind::Day) return {IsSameKLinePeriod(id, dayA, dayB), dayB};

    const int length = static_cast<int>(multiplier * (id.Kind == EPeriodKind::MinuteBars ? 1 : 5));
    const TSessionMinutes sessions(times);
    if (sessions.IsEmpty())
        return {IsSameKLinePeriod(id, a, b), b - b % SecondsPerDay % (static_cast<quint32>(length) * 60)};

    const int barA = sessions.Find(MinuteOfDay(a)).Number / length;
    const TSessionMinutes::TPlace placeB = sessions.Find(MinuteOfDay(b));
    const int barB = placeB.Number / length;
    int start = sessions.MinuteOf(barB * length);
    // Bars end at midnight, so a bar that began the evening before is split there.
    if (placeB.Minute >= 1440 || start >= 1440) start = std::max(start - 1440, 0);
    TSec1900 day = Sec1900DayStart(b);
    // A Monday's bar may have begun in the night session before the weekend.
    if (start < sessions.EndOfFirst()) day = GetDaysToAsk(times, day).front();
    return {dayA == dayB && barA == barB, day + static_cast<quint32>(start) * 60};
}

void AddPriceStat(std::vector<TPriceStatRow>& rows, qint32 price, qint64 volume, qint64 openInterestChange,
                  int side) {
    auto row = std::ranges::lower_bound(rows, price, std::greater<>(), &TPriceStatRow::Price);
    if (row == rows.end() || row->Price != price) row = rows.insert(row, {price});
    row->Volume += volume;
    row->OpenInterestChange += std::clamp(openInterestChange, -volume, volume);
    const qint64 bidSide = side == 0 ? volume : side == 1 ? 0 : volume / 2;
    row->BidSide += bidSide;
    row->AskSide += volume - bidSide;
}

}  // namespace datacenter
