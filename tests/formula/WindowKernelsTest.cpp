#include "formula/SeriesKernels.h"
#include "FormulaFixture.h"

#include <algorithm>
#include <random>

namespace formula {

namespace {

/// Applies the definition to the values of each full window, the oldest first.
template <typename TFormula>
TSeries ByDefinition(const TSeries& x, qint64 n, TFormula formula) {
    TSeries result(x.Size(), NV);
    for (qsizetype bar = n - 1; bar < x.Size(); ++bar) {
        const std::span window = x.View().subspan(size_t(bar - n + 1), size_t(n));
        if (std::ranges::all_of(window, script::HasValue)) result.Edit()[size_t(bar)] = formula(window);
    }
    return result;
}

double Sum(std::span<const double> window, auto term) {
    long double sum = 0;
    for (size_t i = 0; i < window.size(); ++i)
        sum += term(window[i], double(i + 1));
    return double(sum);
}

double Mean(std::span<const double> window) {
    return Sum(window, [](double x, double) { return x; }) / double(window.size());
}

double SquareSum(std::span<const double> window) {
    const double mean = Mean(window);
    return Sum(window, [mean](double x, double) { return (x - mean) * (x - mean); });
}

double Slope(std::span<const double> window) {
    const double n = double(window.size());
    return Sum(window, [n](double x, double t) { return (t - (n + 1) / 2) * x; }) * 12 / (n * (n * n - 1));
}

TSeries RandomPrices(unsigned seed, qsizetype size, bool withGaps) {
    std::mt19937 random(seed);
    TSeries prices(size, 0.0);
    double price = 3000;
    for (double& x : prices.Edit()) {
        price += (int(random() % 201) - 100) / 100.0;
        x = withGaps && random() % 40 == 0 ? NV : price;
    }
    return prices;
}

}  // namespace

TEST(WindowKernels, AgreeWithTheirDefinitions) {
    using TWindow = std::span<const double>;
    const struct {
        const char* Name;
        TSeries (*Kernel)(const TSeries&, qint64);
        double (*Definition)(TWindow);
        qint64 Lowest;
    } kernels[]{
        {"MA", MovingAverage, Mean, 1},
        {"SUM", WindowSum, [](TWindow w) { return Sum(w, [](double x, double) { return x; }); }, 1},
        {"WMA", WeightedAverage,
         [](TWindow w) {
             return Sum(w, [](double x, double t) { return x * t; }) /
                    (double(w.size()) * double(w.size() + 1) / 2);
         },
         1},
        {"HHV", Highest, [](TWindow w) { return *std::ranges::max_element(w); }, 1},
        {"LLV", Lowest, [](TWindow w) { return *std::ranges::min_element(w); }, 1},
        {"STDP",
         [](const TSeries& x, qint64 n) { return Dispersion(x, n, EDispersion::PopulationDeviation); },
         [](TWindow w) { return std::sqrt(SquareSum(w) / double(w.size())); }, 1},
        {"VAREX", [](const TSeries& x, qint64 n) { return Dispersion(x, n, EDispersion::Variance); },
         [](TWindow w) { return SquareSum(w) / double(w.size() - 1); }, 2},
        {"AVEDEV", MeanDeviation,
         [](TWindow w) {
             const double mean = Mean(w);
             return Sum(w, [mean](double x, double) { return std::abs(x - mean); }) / double(w.size());
         },
         1},
        {"SLOPE", RegressionSlope, Slope, 2},
        {"FORCAST", RegressionValue, [](TWindow w) { return Mean(w) + Slope(w) * double(w.size() - 1) / 2; },
         2},
        {"COV", [](const TSeries& x, qint64 n) { return Covariance(x, x, n); },
         [](TWindow w) { return SquareSum(w) / double(w.size()); }, 1},
    };
    for (const bool withGaps : {false, true}) {
        const TSeries prices = RandomPrices(7, 700, withGaps);
        for (const auto& kernel : kernels)
            for (const qint64 n : {1, 2, 3, 4, 5, 20, 257, 350, 699, 700}) {
                if (n < kernel.Lowest) continue;
                EXPECT_TRUE(
                    IsNear(kernel.Kernel(prices, n), ByDefinition(prices, n, kernel.Definition), 1e-8))
                    << kernel.Name << " over " << n;
            }
    }
}

/// Bars that have left the window must have no effect, and constant prices must give exactly their value.
/// Otherwise a condition like "price above its average" would change with every rounding error.
TEST(WindowKernels, KeepNoTraceOfBarsThatLeft) {
    TSeries prices(400, 0.1);
    prices.Edit()[50] = 1e15;
    prices.Edit()[90] = Infinity;
    for (const qint64 n : {3, 5, 20, 80}) {
        const TSeries average = MovingAverage(prices, n);
        const TSeries deviation = Dispersion(prices, n, EDispersion::Deviation);
        const TSeries smooth = RecursiveAverage(TSeries(400, 0.1), n + 1, 2);
        for (qsizetype bar = 90 + n; bar < prices.Size(); ++bar) {
            ASSERT_EQ(average[bar], 0.1) << n << " at " << bar;
            ASSERT_EQ(deviation[bar], 0) << n << " at " << bar;
            ASSERT_EQ(smooth[bar], 0.1) << n << " at " << bar;
        }
        EXPECT_EQ(average[90], Infinity);
    }
}

TEST(WindowKernels, RecursiveAverageFollowsItsRecursion) {
    for (const bool withGaps : {false, true}) {
        const TSeries prices = RandomPrices(11, 1000, withGaps);
        for (const auto& [n, m] : {std::pair<qint64, qint64>(3, 1), {13, 2}, {251, 2}, {7, 7}}) {
            TSeries expected(prices.Size(), NV);
            double y = NV;
            for (qsizetype bar = 0; bar < prices.Size(); ++bar) {
                if (!script::HasValue(prices[bar])) continue;
                y = y == NV ? prices[bar] : (double(n - m) * y + double(m) * prices[bar]) / double(n);
                expected.Edit()[size_t(bar)] = y;
            }
            EXPECT_TRUE(IsNear(RecursiveAverage(prices, n, m), expected, 1e-12)) << n;
        }
    }
}

}  // namespace formula
