#pragma once

#include <vector>

/// The functions as somebody would write them by hand for one series: one plain loop each, no marker for
/// missing values, the result in memory that is already there.
namespace bench {

using TBars = std::vector<double>;

void Average(const TBars& x, int n, TBars& out);
void Sum(const TBars& x, int n, TBars& out);
void Exponential(const TBars& x, int n, TBars& out);
void Smoothed(const TBars& x, int n, TBars& out);  // SMA(x, n, 1)
void Deviation(const TBars& x, int n, TBars& out);
void Highest(const TBars& x, int n, TBars& out);
void Lowest(const TBars& x, int n, TBars& out);
void Count(const TBars& x, int n, TBars& out);  // bars above 3000
void Cross(const TBars& x, int n, TBars& out);  // over 3000

/// The three lines of MACD(12, 26, 9) in one loop.
void Macd(const TBars& x, TBars& dif, TBars& dea, TBars& macd);

}  // namespace bench
