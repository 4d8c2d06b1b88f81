#include "kline/BarStream.h"

#include "datacenter/TradingTimes.h"
#include "foundation/TextTables.h"

#include <algorithm>
#include <utility>

namespace kline {

using datacenter::TKLineBar;

int FindBarAtOrBefore(quint32 time, std::span<const TKLineBar> bars) {
    if (bars.empty()) return -1;
    const auto later = std::ranges::upper_bound(bars, time, {}, &TKLineBar::Time);
    return std::max(int(later - bars.begin()) - 1, 0);
}

bool IsKnownAt(const datacenter::TDataID& period, quint32 time, const TKLineBar& other) {
    return other.Time <= time || datacenter::IsSameKLinePeriod(period, time, other.Time);
}

std::vector<TKLineBar> AlignKLineStream(const datacenter::TDataID& period, std::span<const TKLineBar> source,
                                        std::span<const TKLineBar> reference) {
    std::vector<TKLineBar> aligned(source.size());
    if (reference.empty()) return aligned;
    int before = -1;
    for (size_t i = 0; i < source.size(); ++i) {
        int found = FindBarAtOrBefore(source[i].Time, reference);
        if (found + 1 < int(reference.size()) &&
            IsKnownAt(period, source[i].Time, reference[size_t(found) + 1]))
            ++found;
        TKLineBar& bar = aligned[i] = reference[size_t(found)];
        if (std::exchange(before, found) != found) continue;
        bar.Open = bar.High = bar.Low = bar.Close;
        bar.Volume = 0;
        bar.Amount = 0;
    }
    return aligned;
}

QString WeekdayCaption(int dayOfWeek) {
    static constexpr const char* keys[] = {"StrConst330", "StrConst331", "StrConst332",
                                           "StrConst333", "StrConst334", "StrConst335"};
    return dayOfWeek >= 2 && dayOfWeek <= 7 ? foundation::K(keys[dayOfWeek - 2]) : QString();
}

}  // namespace kline
