#pragma once

#include "script/Series.h"

/// The arithmetic behind the built-in functions of formulas: whole series in, whole series out, one pass over
/// the bars however long the window is. Bar k's window of n bars ends at k. Unless said otherwise a bar gets
/// no value when its window reaches before the first bar or holds a bar without one.
namespace formula {

using script::TSeries;

// Windows of n bars, 0 < n. Sums are taken against a price near the window, so a flat stretch gives exactly
// its price and a deviation of exactly 0.
TSeries MovingAverage(const TSeries& x, qint64 n);
TSeries WindowSum(const TSeries& x, qint64 n);
TSeries WeightedAverage(const TSeries& x, qint64 n);  // weights n for the newest bar down to 1
TSeries Highest(const TSeries& x, qint64 n);
TSeries Lowest(const TSeries& x, qint64 n);
TSeries BarsSinceHighest(const TSeries& x, qint64 n);  // 0: the bar itself; the newest of equal ones counts
TSeries BarsSinceLowest(const TSeries& x, qint64 n);
TSeries MeanDeviation(const TSeries& x, qint64 n);
TSeries Covariance(const TSeries& x, const TSeries& y, qint64 n);
TSeries RegressionSlope(const TSeries& x, qint64 n);
TSeries RegressionValue(const TSeries& x, qint64 n);  // the fitted line at the window's newest bar

enum class EDispersion { SquareSum, Variance, PopulationVariance, Deviation, PopulationDeviation };
TSeries Dispersion(const TSeries& x, qint64 n, EDispersion kind);

/// Sum of all bars back to the last one without a value, which itself gets 0.
TSeries RunningSum(const TSeries& x);

/// y := ((n - m) y + m x) / n, seeded with the first value; bars without a value are left out. 0 < m <= n.
TSeries RecursiveAverage(const TSeries& x, qint64 n, qint64 m);
/// y := a x + (1 - a) y, seeded with the first value. A bar whose weight is not between 0 and 1 has no
/// result.
TSeries DynamicAverage(const TSeries& x, const TSeries& weights);

/// Parabolic stop and reverse, bar by bar; step and limit are the acceleration's in hundredths.
class TParabolicStop {
public:
    TParabolicStop(bool isRising, qint64 step, qint64 limit)
        : acceleration_(double(step) / 100), most_(double(limit) / 100), isRising_(isRising) {}

    /// The stop of a bar; highest and lowest are those of the n bars before it.
    double Next(double highest, double lowest, double high, double low);

private:
    double acceleration_, most_;
    double factor_ = acceleration_;
    double sar_ = 0;
    bool isFirst_ = true;
    bool isRising_;
};

/// Moves values by n bars, to newer ones for a positive n; one above the number of bars moves nothing.
TSeries Shift(const TSeries& x, qint64 n);

// Conditions. A bar is true from 1.0 on; for the counting functions every value but 0.0 is.
TSeries Every(const TSeries& x, qint64 n);
TSeries Exists(const TSeries& x, qint64 n);
TSeries CountTrue(const TSeries& x, qint64 n);
/// 1 at a true bar, 2 at the bar after it, and so on; no value before the first true bar.
TSeries BarsSinceTrue(const TSeries& x);
/// Clears every complete block of n bars, counted from the first bar, that begins with a true one.
TSeries ClearBlocks(const TSeries& x, qint64 n);
/// Number of bars, back from each one, over which x must be summed to reach `total`.
TSeries BarsToReach(const TSeries& x, double total);

enum class EDatePart { Year, Month, Day };
/// From times in seconds since 1900.
TSeries DateParts(const TSeries& times, EDatePart part);

}  // namespace formula
