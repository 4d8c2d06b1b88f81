#pragma once

#include "datacenter/CodeHandler.h"

namespace kline {

/// Seconds until the end of the bar to which a trade at `now` (market time) would belong; -1 outside the
/// sessions and for bars of a day or longer.
int SecondsToBarEnd(const datacenter::TCodeHandler& codes, const datacenter::TDataID& period,
                    foundation::TSec1900 now);

}  // namespace kline
