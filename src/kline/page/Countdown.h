#pragma once

#include "datacenter/CodeHandler.h"

namespace kline {

/// Seconds until the bar ends that a trade at `now` (market time) would belong to; -1 outside the sessions
/// and for bars of a day or longer.
int SecondsToBarEnd(const datacenter::TCodeHandler& codes, const datacenter::TDataID& period,
                    foundation::TSec1900 now);

}  // namespace kline
