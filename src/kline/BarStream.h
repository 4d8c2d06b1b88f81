#pragma once

#include "datacenter/Records.h"

#include <span>
#include <vector>

/// Functions for lists of bars in ascending order of time.
namespace kline {

/// Position of the last bar that is not later than the time; 0 when all are later, -1 without bars.
int FindBarAtOrBefore(quint32 time, std::span<const datacenter::TKLineBar> bars);

/// Returns one reference bar for each source bar: the last one at or before its time. So a compared code gets
/// as many bars as the main code. While it isn't traded, its last price goes on without volume. Without
/// reference bars, the result holds empty ones.
std::vector<datacenter::TKLineBar> AlignKLineStream(std::span<const datacenter::TKLineBar> source,
                                                    std::span<const datacenter::TKLineBar> reference);

/// The text for a day of the week, from 1 (Sunday) to 7 (Saturday). Sunday has none.
QString WeekdayCaption(int dayOfWeek);

}  // namespace kline
