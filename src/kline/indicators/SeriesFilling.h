#pragma once

#include "datacenter/Records.h"
#include "formula/ParseScript.h"
#include "kline/SubGraphic.h"

#include <span>

/// Turns the output lines of a formula into the series of a chart pane.
namespace kline {

/// Makes an empty series for each output line that charts can draw.
std::vector<std::unique_ptr<controls::TSeries>> MakeSeries(const formula::TParseScript& script);

/// Writes the formula's values into the series; with `live`, only from the newest one in each series on. The
/// trading-system indicator also gets its signals, and their three averages in the lines x, y and z.
void FillSeries(TSubGraphic& pane, const formula::TParseScript& script,
                std::span<const datacenter::TKLineBar> bars, double priceDivisor, bool live);

}  // namespace kline
