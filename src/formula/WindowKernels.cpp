#include "formula/Windows.h"

#include <iterator>
#include <limits>

namespace formula {

namespace {

/// A series whose bars are used as differences to a price near the window of N bars.
struct TPrices {
    const double* X;
    double N;
    double Price = 0;

    void Anchor(qsizetype from, qsizetype to) { Price = FindAnchor(X, from, to); }
    bool HasBar(qsizetype bar) const { return HasValue(X[bar]); }
};

/// Sums the differences to that price.
struct TMean : TPrices {
    struct TSum {
        double Difference = 0;
    };

    TSum Add(TSum sum, qsizetype bar) const { return {sum.Difference + (X[bar] - Price)}; }
    TSum Join(TSum older, TSum newer) const { return {older.Difference + newer.Difference}; }
    double Finish(TSum sum, qsizetype) const { return Price + sum.Difference / N; }
};

struct TTotal : TMean {
    double Finish(TSum sum, qsizetype) const { return Price * N + sum.Difference; }
};

/// Also sums the products of the differences and the bars' positions. Both sums give the regression line
/// through the window. Its bars are numbered from t = 1 to n, the newest one.
struct TLine : TPrices {
    struct TSum {
        double Difference = 0;
        double Moment = 0;
    };

    qsizetype Origin = 0;

    void Anchor(qsizetype from, qsizetype to) {
        TPrices::Anchor(from, to);
        Origin = from;
    }
    TSum Add(TSum sum, qsizetype bar) const {
        const double difference = X[bar] - Price;
        return {sum.Difference + difference, sum.Moment + difference * double(bar - Origin)};
    }
    TSum Join(TSum older, TSum newer) const {
        return {older.Difference + newer.Difference, older.Moment + newer.Moment};
    }

    /// The sum of t times the difference, over the window that ends at the bar.
    double Weighted(TSum sum, qsizetype bar) const {
        return sum.Moment + (N - double(bar - Origin)) * sum.Difference;
    }
    double Slope(TSum sum, qsizetype bar) const {
        return (Weighted(sum, bar) - (N + 1) / 2 * sum.Difference) * 12 / (N * (N * N - 1));
    }
};

struct TWeighted : TLine {
    double Finish(TSum sum, qsizetype bar) const { return Price + Weighted(sum, bar) * 2 / (N * (N + 1)); }
};
struct TSlope : TLine {
    double Finish(TSum sum, qsizetype bar) const { return Slope(sum, bar); }
};
struct TForecast : TLine {
    double Finish(TSum sum, qsizetype bar) const {
        return Price + sum.Difference / N + Slope(sum, bar) * (N - 1) / 2;
    }
};

struct TSquares : TPrices {
    struct TSum {
        double Difference = 0;
        double Square = 0;
    };

    double Divisor;

    TSum Add(TSum sum, qsizetype bar) const {
        const double difference = X[bar] - Price;
        return {sum.Difference + difference, sum.Square + difference * difference};
    }
    TSum Join(TSum older, TSum newer) const {
        return {older.Difference + newer.Difference, older.Square + newer.Square};
    }
    /// Rounding errors could make the result of equal values negative.
    double Finish(TSum sum, qsizetype) const {
        const double value = (N * sum.Square - sum.Difference * sum.Difference) / Divisor;
        return value < 0 ? 0 : value;
    }
};
struct TRootedSquares : TSquares {
    double Finish(TSum sum, qsizetype bar) const { return std::sqrt(TSquares::Finish(sum, bar)); }
};

struct TCovariance {
    struct TSum {
        double X = 0;
        double Y = 0;
        double Product = 0;
    };

    const double* X;
    const double* Y;
    double N;
    double PriceX = 0;
    double PriceY = 0;

    void Anchor(qsizetype from, qsizetype to) {
        PriceX = FindAnchor(X, from, to);
        PriceY = FindAnchor(Y, from, to);
    }
    TSum Add(TSum sum, qsizetype bar) const {
        const double x = X[bar] - PriceX;
        const double y = Y[bar] - PriceY;
        return {sum.X + x, sum.Y + y, sum.Product + x * y};
    }
    TSum Join(TSum a, TSum b) const { return {a.X + b.X, a.Y + b.Y, a.Product + b.Product}; }
    double Finish(TSum sum, qsizetype) const { return (sum.Product - sum.X * sum.Y / N) / N; }
    bool HasBar(qsizetype bar) const { return HasValue(X[bar]) && HasValue(Y[bar]); }
};

/// Sign 1: finds the highest value; -1: the lowest one.
template <int Sign>
struct TExtreme {
    struct TSum {
        double Value = -Sign * std::numeric_limits<double>::infinity();
    };

    const double* X;

    static double Better(double a, double b) { return (Sign > 0 ? b > a : b < a) ? b : a; }
    void Anchor(qsizetype, qsizetype) {}
    TSum Add(TSum sum, qsizetype bar) const { return {Better(sum.Value, X[bar])}; }
    TSum Join(TSum older, TSum newer) const { return {Better(older.Value, newer.Value)}; }
    double Finish(TSum sum, qsizetype) const { return sum.Value; }
    bool HasBar(qsizetype bar) const { return HasValue(X[bar]); }
};

template <int Sign>
struct TExtremeBar {
    struct TSum {
        double Value = -Sign * std::numeric_limits<double>::infinity();
        qsizetype Bar = -1;
    };

    const double* X;

    static TSum Better(TSum a, TSum b) {
        const bool isBetter = Sign > 0 ? b.Value > a.Value : b.Value < a.Value;
        return isBetter || (b.Value == a.Value && b.Bar > a.Bar) ? b : a;
    }
    void Anchor(qsizetype, qsizetype) {}
    TSum Add(TSum sum, qsizetype bar) const { return Better(sum, {X[bar], bar}); }
    TSum Join(TSum older, TSum newer) const { return Better(older, newer); }
    double Finish(TSum sum, qsizetype bar) const { return double(bar - sum.Bar); }
    bool HasBar(qsizetype bar) const { return HasValue(X[bar]); }
};

/// The values of a window, sorted, so that those below a limit can be summed quickly. Each value is found by
/// its rank among all bars. Counts and sums are stored in a binary indexed tree.
class TRankedWindow {
public:
    /// Whether a value has a rank. Windows with a missing or infinite value have no mean.
    static bool Counts(double value) { return HasValue(value) && std::isfinite(value); }

    explicit TRankedWindow(const TSeries& x) {
        std::ranges::copy_if(x.View(), std::back_inserter(sorted_), Counts);
        std::ranges::sort(sorted_);
        nodes_.resize(sorted_.size() + 1);
    }

    void Add(double value, int sign) {
        if (!Counts(value)) return;
        for (size_t node = RankAfter(value); node < nodes_.size(); node += node & (~node + 1)) {
            nodes_[node].Count += sign;
            nodes_[node].Sum += sign * value;
        }
    }

    /// Sum of (limit - value) over the window's values up to the limit.
    double ShortfallBelow(double limit) const {
        qint64 count = 0;
        double sum = 0;
        for (size_t node = RankAfter(limit); node > 0; node &= node - 1) {
            count += nodes_[node].Count;
            sum += nodes_[node].Sum;
        }
        return double(count) * limit - sum;
    }

private:
    struct TNode {
        qint64 Count = 0;
        double Sum = 0;
    };

    size_t RankAfter(double value) const {
        return size_t(std::ranges::upper_bound(sorted_, value) - sorted_.begin());
    }

    std::vector<double> sorted_;
    std::vector<TNode> nodes_;
};

}  // namespace

TSeries MovingAverage(const TSeries& x, qint64 n) {
    return SlideWindows(x.Size(), n, TMean{{x.Data(), double(n)}});
}

TSeries WindowSum(const TSeries& x, qint64 n) {
    return SlideWindows(x.Size(), n, TTotal{{{x.Data(), double(n)}}});
}

TSeries WeightedAverage(const TSeries& x, qint64 n) {
    return SlideWindows(x.Size(), n, TWeighted{{{x.Data(), double(n)}}});
}

TSeries Highest(const TSeries& x, qint64 n) {
    return SlideWindows(x.Size(), n, TExtreme<1>{x.Data()});
}

TSeries Lowest(const TSeries& x, qint64 n) {
    return SlideWindows(x.Size(), n, TExtreme<-1>{x.Data()});
}

TSeries BarsSinceHighest(const TSeries& x, qint64 n) {
    return SlideWindows(x.Size(), n, TExtremeBar<1>{x.Data()});
}

TSeries BarsSinceLowest(const TSeries& x, qint64 n) {
    return SlideWindows(x.Size(), n, TExtremeBar<-1>{x.Data()});
}

TSeries Covariance(const TSeries& x, const TSeries& y, qint64 n) {
    return SlideWindows(std::min(x.Size(), y.Size()), n, TCovariance{x.Data(), y.Data(), double(n)});
}

TSeries RegressionSlope(const TSeries& x, qint64 n) {
    if (n == 1) return TSeries(x.Size(), NoValue);  // no line through one point
    return SlideWindows(x.Size(), n, TSlope{{{x.Data(), double(n)}}});
}

TSeries RegressionValue(const TSeries& x, qint64 n) {
    if (n == 1) return TSeries(x.Size(), NoValue);
    return SlideWindows(x.Size(), n, TForecast{{{x.Data(), double(n)}}});
}

TSeries Dispersion(const TSeries& x, qint64 n, EDispersion kind) {
    const bool isPopulation =
        kind == EDispersion::PopulationVariance || kind == EDispersion::PopulationDeviation;
    const double count = double(n);
    const double divisor = kind == EDispersion::SquareSum ? count
                           : isPopulation                 ? count * count
                                                          : count * (count - 1);
    const TSquares squares{{x.Data(), count}, divisor};
    const bool isRooted = kind == EDispersion::Deviation || kind == EDispersion::PopulationDeviation;
    return isRooted ? SlideWindows(x.Size(), n, TRootedSquares{squares}) : SlideWindows(x.Size(), n, squares);
}

TSeries MeanDeviation(const TSeries& x, qint64 n) {
    TSeries result = MovingAverage(x, n);
    const std::span<double> out = result.Edit();
    const auto window = size_t(n);
    constexpr size_t LongWindow = 256;  // from here on, searching is faster than a loop over the window
    if (window < LongWindow) {
        for (size_t bar = window - 1; bar < out.size(); ++bar) {
            if (!TRankedWindow::Counts(out[bar])) continue;
            double sum = 0;
            for (size_t i = bar + 1 - window; i <= bar; ++i)
                sum += std::abs(x.Data()[i] - out[bar]);
            out[bar] = sum / double(n);
        }
        return result;
    }
    TRankedWindow ranked(x);
    for (size_t bar = 0; bar < out.size(); ++bar) {
        ranked.Add(x.Data()[bar], 1);
        if (bar >= window) ranked.Add(x.Data()[bar - window], -1);
        if (!TRankedWindow::Counts(out[bar])) continue;
        // The differences below the mean have the same sum as those above it.
        out[bar] = 2 * ranked.ShortfallBelow(out[bar]) / double(n);
    }
    return result;
}

TSeries RunningSum(const TSeries& x) {
    TSeries result = TSeries::Uninitialized(x.Size());
    const std::span<double> out = result.Edit();
    double sum = 0;
    for (size_t bar = 0; bar < out.size(); ++bar) {
        const double value = x.Data()[bar];
        sum = HasValue(value) ? sum + value : 0;
        out[bar] = sum;
    }
    return result;
}

}  // namespace formula
