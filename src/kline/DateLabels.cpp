#include "kline/Axes.h"

#include <algorithm>
#include <chrono>

namespace kline {

namespace {

enum class EUnit { Hour, Day, Month, Year };
enum EPeriod { Day = 4, Week = 5, Month = 6, Year = 7 };

constexpr quint32 SecondsPerHour = 3600, SecondsPerDay = 86400;
constexpr std::chrono::sys_days FirstDay = std::chrono::year(1900) / std::chrono::January / 1;

std::chrono::year_month_day DateOf(quint32 time) {
    return FirstDay + std::chrono::days(time / SecondsPerDay);
}
int YearOf(quint32 time) {
    return int(DateOf(time).year());
}
int MonthOf(quint32 time) {
    return int(unsigned(DateOf(time).month()));
}
int DayOf(quint32 time) {
    return int(unsigned(DateOf(time).day()));
}
int HourOf(quint32 time) {
    return int(time % SecondsPerDay / SecondsPerHour);
}

quint32 StartOf(EUnit unit, quint32 time) {
    if (unit == EUnit::Hour) return time - time % SecondsPerHour;
    if (unit == EUnit::Day) return time - time % SecondsPerDay;
    const auto date = DateOf(time);
    const std::chrono::sys_days first =
        date.year() / (unit == EUnit::Month ? date.month() : std::chrono::January) / 1;
    return quint32((first - FirstDay).count()) * SecondsPerDay;
}

/// The visible bars of a chart that have data behind them.
struct TVisibleBars {
    explicit TVisibleBars(const TChart& chart)
        : Bars(chart.Bars()),
          FirstBar(chart.FirstBar),
          Newest(chart.NewestOffset()),
          Oldest(std::min(chart.OldestOffset(), Bars.Count() - 1 - FirstBar)) {}

    quint32 TimeAt(int offset) const { return Bars.BarTime(FirstBar + offset); }

    /// Offsets of the bars with which an hour, a day ... begins, from the newest to the oldest. Finds each by
    /// halving, so their number counts and not that of the bars.
    std::vector<int> Beginnings(EUnit unit) const {
        std::vector<int> offsets;
        for (int offset = Newest; offset <= Oldest;) {
            const quint32 start = StartOf(unit, TimeAt(offset));
            const auto first = std::partition_point(
                Bars.Bars.begin(), Bars.Bars.end(),
                [&](const datacenter::TKLineBar& bar) { return bar.Time + quint32(Bars.TimeShift) < start; });
            const int found = int(Bars.Bars.end() - first) - 1 - FirstBar;
            if (found < Oldest) offsets.push_back(std::max(found, offset));
            offset = std::max(found, offset) + 1;
        }
        return offsets;
    }

    const TChartBars Bars;
    const int FirstBar;
    const int Newest, Oldest;  // offsets
};

bool HasRoomForMinor(const TChart& chart) {
    switch (chart.PeriodKind) {
        case 0:
            return true;
        case 3:
            return chart.BarSpacing > 1.5;
        case Day:
        case Week:
            return chart.BarSpacing > 1.8;
        case Month:
        case Year:
            return false;
        default:
            return chart.BarSpacing > 3;
    }
}

}  // namespace

std::vector<TDateLabel> DateLabels(const TChart& chart) {
    const TVisibleBars bars(chart);
    const bool intraday = chart.PeriodKind < Day;
    std::vector<TDateLabel> labels;
    for (const int offset : bars.Beginnings(intraday ? EUnit::Day : EUnit::Year)) {
        const quint32 time = bars.TimeAt(offset);
        const QString text = intraday ? QStringLiteral("%1.%2").arg(MonthOf(time)).arg(DayOf(time))
                             : chart.PeriodKind >= Month
                                 ? QString::number(YearOf(time))
                                 : QStringLiteral("%1.%2").arg(YearOf(time)).arg(MonthOf(time));
        labels.push_back({offset, text, true});
    }
    if (!HasRoomForMinor(chart)) return labels;
    const size_t majors = labels.size();
    for (const int offset : bars.Beginnings(intraday ? EUnit::Hour : EUnit::Month)) {
        const auto end = labels.begin() + std::ptrdiff_t(majors);
        if (std::any_of(labels.begin(), end, [offset](const TDateLabel& l) { return l.Offset == offset; }))
            continue;
        const quint32 time = bars.TimeAt(offset);
        labels.push_back({offset, QString::number(intraday ? HourOf(time) : MonthOf(time)), false});
    }
    return labels;
}

std::vector<TDateLabel> NewStyleDateLabels(const TChart& chart) {
    const TVisibleBars bars(chart);
    const int count = bars.Oldest - bars.Newest + 1;
    if (count <= 0) return {};
    const int kind = chart.PeriodKind;
    std::vector<TDateLabel> labels;

    std::vector<int> beginnings = bars.Beginnings(kind < Day     ? EUnit::Day
                                                  : kind < Month ? EUnit::Month
                                                                 : EUnit::Year);
    beginnings.push_back(bars.Oldest);
    for (const int offset : beginnings) {
        const quint32 time = bars.TimeAt(offset);
        const QString text =
            kind < Day ? QStringLiteral("%1.%2").arg(MonthOf(time)).arg(DayOf(time))
            : kind >= Month
                ? QString::number(YearOf(time))
                : QStringLiteral("%1.%2").arg(YearOf(time)).arg(MonthOf(time), 2, 10, QLatin1Char('0'));
        labels.push_back({offset, text, true});
    }
    if (kind == Year) return labels;

    // A twentieth of the window apart, in steps of five bars.
    const int distance = count > 20 ? (count + 99) / 100 * 5 : 1;
    int hour = -1;
    for (int offset = bars.Oldest; offset >= bars.Newest; offset -= distance) {
        const quint32 time = bars.TimeAt(offset);
        QString text;
        if (kind >= Day) {
            text = QString::number(kind == Month ? MonthOf(time) : DayOf(time));
        } else {
            // Minutes alone within the same hour.
            if (HourOf(time) != hour) text = QString::number(HourOf(time)) + u':';
            text += QString::number(time % SecondsPerHour / 60).rightJustified(2, u'0');
            hour = HourOf(time);
        }
        labels.push_back({offset, text, false});
    }
    return labels;
}

}  // namespace kline
