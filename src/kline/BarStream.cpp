#include "kline/BarStream.h"

#include "foundation/TextTables.h"

#include <algorithm>

namespace kline {

using datacenter::TKLineBar;

int FindBarAtOrBefore(quint32 time, std::span<const TKLineBar> bars) {
    if (bars.empty()) return -1;
    const auto later = std::ranges::upper_bound(bars, time, {}, &TKLineBar::Time);
    return std::max(int(later - bars.begin()) - 1, 0);
}

std::vector<TKLineBar> AlignKLineStream(std::span<const TKLineBar> source,
                                        std::span<const TKLineBar> reference) {
    std::vector<TKLineBar> aligned(source.size());
    if (reference.empty()) return aligned;
    std::transform(source.begin(), source.end(), aligned.begin(), [&](const TKLineBar& bar) {
        return reference[size_t(FindBarAtOrBefore(bar.Time, reference))];
    });
    return aligned;
}

QString WeekdayCaption(int dayOfWeek) {
    static constexpr const char* keys[] = {"StrConst330", "StrConst331", "StrConst332",
                                           "StrConst333", "StrConst334", "StrConst335"};
    return dayOfWeek >= 2 && dayOfWeek <= 7 ? foundation::K(keys[dayOfWeek - 2]) : QString();
}

}  // namespace kline
