#include "foundation/Times.h"
#include "kline/painters/Axes.h"

#include <algorithm>
#include <chrono>

namespace kline {

using datacenter::EPeriodKind;

namespace {

enum class EUnit { Hour, Day, Month, Year };

constexpr quint32 SecondsPerHour = 3600;
constexpr std::chrono::sys_days FirstDay = std::chrono::year(1900) / std::chrono::January / 1;

std::chrono::year_month_day DateOf(quint32 time) {
    return FirstDay + std::chrono::days(foundation::Sec1900ToDayNumber(time));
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
    return int(time % foundation::SecondsPerDay / SecondsPerHour);
}

quint32 StartOf(EUnit unit, quint32 time) {
    if (unit == EUnit::Hour) return time - time % SecondsPerHour;
    if (unit == EUnit::Day) return foundation::Sec1900DayStart(time);
    const auto date = DateOf(time);
    const std::chrono::sys_days first =
        date.year() / (unit == EUnit::Month ? date.month() : std::chrono::January) / 1;
    return quint32((first - FirstDay).count()) * foundation::SecondsPerDay;
}

/// The visible bars of a chart that have data behind them.
struct TVisibleBars {
    explicit TVisibleBars(const TChart& chart)
        : Bars(chart.Bars()),
          FirstBar(chart.FirstBar),
          Newest(chart.NewestOffset()),
          Oldest(std::min(chart.OldestOffset(), Bars.Count() - 1 - FirstBar)) {}

    quint32 TimeAt(int offset) const { return Bars.BarTime(FirstBar + offset); }

    /// Offsets of the first bars of all hours, days etc., from the newest to the oldest. A binary search
    /// finds each, so that long ranges are fast.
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
        case EPeriodKind::Ticks:
            return true;
        case EPeriodKind::FiveMinuteBars:
            return chart.BarSpacing > 1.5;
        case EPeriodKind::Day:
        case EPeriodKind::Week:
            return chart.BarSpacing > 1.8;
        case EPeriodKind::Month:
        case EPeriodKind::Year:
            return false;
        default:
            return chart.BarSpacing > 3;
    }
}

/// The text of a label for the larger unit: a day, month or year.
QString MajorText(EPeriodKind kind, quint32 time, int monthDigits) {
    if (kind < EPeriodKind::Day) return QStringLiteral("%1.%2").arg(MonthOf(time)).arg(DayOf(time));
    if (kind >= EPeriodKind::Month) return QString::number(YearOf(time));
    return QStringLiteral("%1.%2").arg(YearOf(time)).arg(MonthOf(time), monthDigits, 10, QLatin1Char('0'));
}

/// Adds labels for times at even distances: at most 20, a multiple of five bars apart.
void AddMoments(std::vector<TDateLabel>& labels, const TVisibleBars& bars, EPeriodKind kind) {
    const int count = bars.Oldest - bars.Newest + 1;
    const int distance = count > 20 ? (count + 99) / 100 * 5 : 1;
    quint32 before = 0;
    for (int offset = bars.Oldest; offset >= bars.Newest; offset -= distance) {
        const quint32 time = bars.TimeAt(offset);
        QString text;
        if (kind >= EPeriodKind::Day) {
            text = QString::number(kind == EPeriodKind::Month ? MonthOf(time) : DayOf(time));
        } else if (time / 60 == before / 60) {
            continue;  // several bars in one minute
        } else {
            // The hour is only written where it changes.
            if (StartOf(EUnit::Hour, time) != StartOf(EUnit::Hour, before))
                text = QString::number(HourOf(time)) + u':';
            text += QString::number(time % SecondsPerHour / 60).rightJustified(2, u'0');
        }
        before = time;
        labels.push_back({offset, text, false});
    }
}

}  // namespace

std::vector<TDateLabel> DateLabels(const TChart& chart) {
    const TVisibleBars bars(chart);
    const bool intraday = chart.PeriodKind < EPeriodKind::Day;
    std::vector<TDateLabel> labels;
    for (const int offset : bars.Beginnings(intraday ? EUnit::Day : EUnit::Year))
        labels.push_back({offset, MajorText(chart.PeriodKind, bars.TimeAt(offset), 0), true});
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
    if (bars.Oldest < bars.Newest) return {};
    const EPeriodKind kind = chart.PeriodKind;
    std::vector<int> beginnings = bars.Beginnings(kind < EPeriodKind::Day     ? EUnit::Day
                                                  : kind < EPeriodKind::Month ? EUnit::Month
                                                                              : EUnit::Year);
    beginnings.push_back(bars.Oldest);
    std::vector<TDateLabel> labels;
    for (const int offset : beginnings)
        labels.push_back({offset, MajorText(kind, bars.TimeAt(offset), 2), true});
    if (kind != EPeriodKind::Year) AddMoments(labels, bars, kind);
    return labels;
}

std::optional<int> TodaysBeginning(const TChart& chart) {
    if (chart.PeriodKind >= EPeriodKind::Day) return std::nullopt;
    const TVisibleBars bars(chart);
    const quint32 today = foundation::Sec1900DayStart(foundation::PcNow());
    for (const int offset : bars.Beginnings(EUnit::Day)) {
        if (foundation::Sec1900DayStart(bars.TimeAt(offset)) == today) return offset;
    }
    return std::nullopt;
}

}  // namespace kline
