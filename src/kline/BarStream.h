#pragma once

#include "datacenter/Records.h"

#include <span>
#include <vector>

/// Functions for lists of bars in ascending order of time.
namespace kline {

/// Position of the last bar that is not later than the time; 0 when all are later, -1 without bars.
int FindBarAtOrBefore(quint32 time, std::span<const datacenter::TKLineBar> bars);

/// Whether a bar of another code is known at a bar with this time: it began before, or both belong to the
/// same bar of the period. The first trading day of a month may differ between two codes.
bool IsKnownAt(const datacenter::TDataID& period, quint32 time, const datacenter::TKLineBar& other);

/// Returns one reference bar for each source bar: the last one that `IsKnownAt` its time. So a compared code
/// gets as many bars as the main code. While it isn't traded, its last price goes on without volume. Without
/// reference bars, the result holds empty ones.
std::vector<datacenter::TKLineBar> AlignKLineStream(const datacenter::TDataID& period,
                                                    std::span<const datacenter::TKLineBar> source,
                                                    std::span<const datacenter::TKLineBar> reference);

/// The text for a day of the week, from 1 (Sunday) to 7 (Saturday). Sunday has none.
QString WeekdayCaption(int dayOfWeek);

}  // namespace kline
