#pragma once

#include <vector>

/// The functions as one would write them by hand for a single series: simple loops without missing values,
/// with results in memory that is already allocated.
namespace bench {

using TBars = std::vector<double>;

void Average(const TBars& x, int n, TBars& out);
void Sum(const TBars& x, int n, TBars& out);
void Exponential(const TBars& x, int n, TBars& out);
void Smoothed(const TBars& x, int n, TBars& out);  // SMA(x, n, 1)
void Deviation(const TBars& x, int n, TBars& out);
void Highest(const TBars& x, int n, TBars& out);
void Lowest(const TBars& x, int n, TBars& out);
void Count(const TBars& x, int n, TBars& out);  // counts the bars above 3000
void Cross(const TBars& x, int n, TBars& out);  // whether x crosses 3000 upwards

/// The three lines of MACD(12, 26, 9) in one loop.
void Macd(const TBars& x, TBars& dif, TBars& dea, TBars& macd);

}  // namespace bench
