#pragma once

#include "datacenter/CodeHandler.h"

namespace kline {

/// Seconds of trading until the end of the bar to which a trade at `now` (market time) would belong; breaks
/// don't count. -1 while the market is closed, and for bars of a day or longer.
int SecondsToBarEnd(const datacenter::TCodeHandler& codes, const datacenter::TDataID& period,
                    foundation::TSec1900 now);

}  // namespace kline
