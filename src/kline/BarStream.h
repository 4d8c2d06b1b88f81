#pragma once

#include "datacenter/Records.h"

#include <span>
#include <vector>

/// Bars in ascending order of time.
namespace kline {

/// Position of the last bar that is not later than the time; 0 when all are later, -1 without bars.
int FindBarAtOrBefore(quint32 time, std::span<const datacenter::TKLineBar> bars);

/// One reference bar for each source bar: the last one known at its time. So a compared code gets as many
/// bars as the main code. Without reference bars they are empty ones.
std::vector<datacenter::TKLineBar> AlignKLineStream(std::span<const datacenter::TKLineBar> source,
                                                    std::span<const datacenter::TKLineBar> reference);

/// 1 Sunday (empty) to 7 Saturday.
QString WeekdayCaption(int dayOfWeek);

}  // namespace kline
