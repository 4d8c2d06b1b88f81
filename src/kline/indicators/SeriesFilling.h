#pragma once

#include "datacenter/Records.h"
#include "formula/ParseScript.h"
#include "kline/SubGraphic.h"

#include <span>

/// From the output lines of a formula to the series of a chart pane.
namespace kline {

/// One empty series for each line that charts can draw.
std::vector<std::unique_ptr<controls::TSeries>> MakeSeries(const formula::TParseScript& script);

/// `live`: only values from the newest one in each series on are written. The trading-system indicator also
/// gets its signals, and their three averages in the lines x, y and z.
void FillSeries(TSubGraphic& pane, const formula::TParseScript& script,
                std::span<const datacenter::TKLineBar> bars, double priceDivisor, bool live);

}  // namespace kline
