#pragma once

#include "script/Series.h"

/// The arithmetic of the built-in formula functions. They take and return whole series, and long windows cost
/// no more than short ones. A bar's window is made of the n bars that end with it. Unless stated otherwise,
/// there is no value if the window begins before the first bar, or contains a bar without a value.
namespace formula {

using script::TSeries;

// Functions over a window of n bars, n > 0. They calculate with the differences to a nearby price, so equal
// values have exactly their own average, and a deviation of exactly 0.
TSeries MovingAverage(const TSeries& x, qint64 n);
TSeries WindowSum(const TSeries& x, qint64 n);
TSeries WeightedAverage(const TSeries& x, qint64 n);  // weight n for the newest bar, down to 1
TSeries Highest(const TSeries& x, qint64 n);
TSeries Lowest(const TSeries& x, qint64 n);
TSeries BarsSinceHighest(const TSeries& x, qint64 n);  // 0: the bar itself; of equal values the newest
TSeries BarsSinceLowest(const TSeries& x, qint64 n);
TSeries MeanDeviation(const TSeries& x, qint64 n);
TSeries Covariance(const TSeries& x, const TSeries& y, qint64 n);
TSeries RegressionSlope(const TSeries& x, qint64 n);
TSeries RegressionValue(const TSeries& x, qint64 n);  // the fitted line at the newest bar

enum class EDispersion { SquareSum, Variance, PopulationVariance, Deviation, PopulationDeviation };
TSeries Dispersion(const TSeries& x, qint64 n, EDispersion kind);

/// The sum of all bars since the last one without a value. At that one, the result is 0.
TSeries RunningSum(const TSeries& x);

/// y := ((n - m) y + m x) / n, starting with the first value. Bars without a value are skipped. 0 < m <= n.
TSeries RecursiveAverage(const TSeries& x, qint64 n, qint64 m);
/// y := a x + (1 - a) y, starting with the first value. A bar whose weight isn't between 0 and 1 has no
/// result.
TSeries DynamicAverage(const TSeries& x, const TSeries& weights);

/// The parabolic stop and reverse (SAR), bar by bar. `step` and `limit` of the acceleration are in
/// hundredths.
class TParabolicStop {
public:
    TParabolicStop(bool isRising, qint64 step, qint64 limit)
        : acceleration_(double(step) / 100), most_(double(limit) / 100), isRising_(isRising) {}

    /// Returns the stop at a bar. `highest` and `lowest` are those of the n bars before it.
    double Next(double highest, double lowest, double high, double low);

private:
    double acceleration_, most_;
    double factor_ = acceleration_;
    double sar_ = 0;
    bool isFirst_ = true;
    bool isRising_;
};

/// Moves the values by n bars, to newer ones if n is positive. If n exceeds the number of bars, nothing is
/// moved.
TSeries Shift(const TSeries& x, qint64 n);

// Conditions. A bar is true if its value is at least 1; in functions that count, if it isn't 0.
TSeries Every(const TSeries& x, qint64 n);
TSeries Exists(const TSeries& x, qint64 n);
TSeries CountTrue(const TSeries& x, qint64 n);
/// Returns 1 at a true bar, 2 at the next one, and so on. There is no value before the first true bar.
TSeries BarsSinceTrue(const TSeries& x);
/// Divides the bars into blocks of n from the first one on, and sets each complete block to 0 that begins
/// with a true bar.
TSeries ClearBlocks(const TSeries& x, qint64 n);
/// The number of bars, back from each one, whose sum reaches `total`.
TSeries BarsToReach(const TSeries& x, double total);

enum class EDatePart { Year, Month, Day };
/// `times` are seconds since 1900.
TSeries DateParts(const TSeries& times, EDatePart part);

}  // namespace formula
