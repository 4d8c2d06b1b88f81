#include "views/years/Years.h"

#include <algorithm>

#include "foundation/Times.h"

namespace views {

namespace {

constexpr int Months = 12;
constexpr int DaysOf[Months] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};

/// A point for every calendar day. Days without trades repeat the last one before, or else the first one.
std::vector<TYearPoint> FillDays(const TYear& year, int today) {
    const std::vector<TYearPoint>& traded = year.Points;
    const int last = year.Year == today / 10000 ? traded.back().Date : year.Year * 10000 + 1231;
    std::vector<TYearPoint> days;
    size_t at = 0;
    for (int month = 1; month <= Months; ++month) {
        for (int day = 1; day <= DaysOf[month - 1]; ++day) {
            const int date = year.Year * 10000 + month * 100 + day;
            if (date > last) return days;
            while (at + 1 < traded.size() && traded[at + 1].Date <= date)
                ++at;
            TYearPoint point = traded[at];
            point.Date = date;
            days.push_back(point);
        }
    }
    return days;
}

}  // namespace

std::vector<TYear> SplitYears(const std::vector<datacenter::TKLineBar>& bars, bool all365, int today) {
    std::vector<TYear> years;
    std::optional<qint32> before;
    for (const datacenter::TKLineBar& bar : bars) {
        const int date = foundation::Sec1900ToYmd(bar.Time);
        if (years.empty() || years.back().Year != date / 10000)
            years.push_back({date / 10000, bar.High, bar.Low, {}});
        TYear& year = years.back();
        year.High = std::max(year.High, bar.High);
        year.Low = std::min(year.Low, bar.Low);
        year.Points.push_back({date, bar, before});
        before = bar.Close;
    }
    if (!all365 || years.empty()) return years;
    const int firstDay = years.front().Points.front().Date;
    for (TYear& year : years)
        year.Points = FillDays(year, today);
    std::vector<TYearPoint>& oldest = years.front().Points;
    const auto first = std::ranges::lower_bound(oldest, firstDay, {}, &TYearPoint::Date);
    years.front().First = std::min(size_t(first - oldest.begin()), oldest.size() - 1);
    return years;
}

}  // namespace views
