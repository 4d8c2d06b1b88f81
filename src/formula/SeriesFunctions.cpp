#include "formula/FormulaLibrary.h"
#include "formula/FormulaRun.h"
#include "formula/SeriesKernels.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace formula {

using script::HasValue;
using script::NoValue;
using script::TCall;
using script::TValue;

namespace {

// Functions of a series and a count

using TKernel = TSeries (*)(const TSeries& x, qint64 n);

/// Limits of the count. Outside them the function returns null.
struct TCounts {
    qint64 Lowest;
    bool UpToBars;  // at most the number of bars

    bool Allow(qint64 count, const TSeries& x) const {
        return count >= Lowest && (!UpToBars || count <= x.Size());
    }
};
constexpr TCounts AnyCount{std::numeric_limits<qint64>::min(), false};
constexpr TCounts Positive{1, false};
constexpr TCounts WithinBars{1, true};
constexpr TCounts TwoWithinBars{2, true};

/// The bars on which a value depends.
enum class EReach { Window, Everything };

struct TWindowFunction {
    const char* Name;
    TCounts Counts;
    TKernel Kernel;
    EReach Reach = EReach::Window;
};

template <EDispersion Kind>
TSeries Disperse(const TSeries& x, qint64 n) {
    return Dispersion(x, n, Kind);
}

constexpr TWindowFunction WindowFunctions[]{
    {"TSL", AnyCount, Shift},
    {"MA", WithinBars, MovingAverage},
    {"DEVSQ", WithinBars, Disperse<EDispersion::SquareSum>},
    {"FORCAST", WithinBars, RegressionValue},
    {"SLOPE", WithinBars, RegressionSlope},
    {"STDP", WithinBars, Disperse<EDispersion::PopulationDeviation>},
    {"VAREX", TwoWithinBars, Disperse<EDispersion::Variance>},
    {"STD", TwoWithinBars, Disperse<EDispersion::Deviation>},
    {"VARP", WithinBars, Disperse<EDispersion::PopulationVariance>},
    {"AVEDEV", WithinBars, MeanDeviation},
    {"HHV", Positive, Highest},
    {"LLV", Positive, Lowest},
    {"SUMBARS", Positive, [](const TSeries& x, qint64 n) { return BarsToReach(x, double(n)); },
     EReach::Everything},
    {"WMA", WithinBars, WeightedAverage},
    {"EVERY", AnyCount, Every},
    {"EXIST", AnyCount, Exists},
    {"FILTER", Positive, ClearBlocks, EReach::Everything},
    {"HHVBARS", Positive, BarsSinceHighest},
    {"LLVBARS", Positive, BarsSinceLowest},
};

TFormulaRun& Run(TCall& call) {
    return call.Context.Host<TFormulaRun>();
}

/// Reads a count that may also be a series. Its value at the newest bar of x then applies to all bars.
qint64 CountAtNewestBar(TCall& call, const TValue& count, const TSeries& x) {
    if (!count.IsSeries()) {
        const qint64 n = count.ToInt32();
        Run(call).LookBack(n);
        return n;
    }
    Run(call).LookAtEverything();
    const TSeries& counts = count.Series();
    if (counts.IsEmpty() || x.IsEmpty()) return 0;
    const double value = counts[std::min(counts.Size(), x.Size()) - 1];
    return TValue(HasValue(value) ? value : NoValue).ToInt32();
}

TValue Count(TCall& call) {
    if (call[0].IsNull() || call[1].IsNull()) return {};
    const TSeries& x = call[0].Series();
    const qint64 n = CountAtNewestBar(call, call[1], x);
    return n > 0 ? CountTrue(x, n) : TValue();
}

TValue Reference(TCall& call) {
    if (call[0].IsNull() || call[1].IsNull()) return {};
    const TSeries& x = call[0].Series();
    const qint64 n = CountAtNewestBar(call, call[1], x);
    return n > 0 ? Shift(x, std::min<qint64>(n, x.Size())) : TValue();
}

/// Sets the newest bar and the one n - 1 places before it to 1.
TValue MarkBack(TCall& call) {
    if (call[0].IsNull() || call[1].IsNull()) return {};
    if (!call[0].IsSeries() && !call[1].IsSeries()) return {};
    Run(call).LookAtEverything();
    TSeries marks = (call[0].IsSeries() ? call[0] : call[1]).Series();
    const qint64 n = CountAtNewestBar(call, call[1], marks);
    const std::span<double> bars = marks.Edit();
    if (bars.empty()) return {};
    bars.back() = 1;
    if (n > 0 && n <= marks.Size()) bars[bars.size() - size_t(n)] = 1;
    return marks;
}

// Functions that compute each value from the previous one

TValue Sum(TCall& call) {
    if (call[0].IsNull()) return {};
    const TSeries& x = call[0].Series();
    const qint64 n = call[1].ToInt32();
    Run(call).LookBack(n);
    if (n < 0 || n > x.Size()) return {};
    if (n > 0) return WindowSum(x, n);
    return Run(call).FollowOn(
        x.Size(), [&] { return RunningSum(x); },
        [&](double before, qsizetype bar) {
            return HasValue(x[bar]) ? (HasValue(before) ? before : 0) + x[bar] : 0;
        });
}

TValue BarsSince(TCall& call) {
    if (call[0].IsNull()) return {};
    const TSeries& x = call[0].Series();
    return Run(call).FollowOn(
        x.Size(), [&] { return BarsSinceTrue(x); },
        [&](double before, qsizetype bar) {
            return x[bar] != 0 ? 1 : HasValue(before) ? before + 1 : NoValue;
        });
}

/// One step of an exponential average. The first value is x itself.
double Approach(double before, double x, double weight) {
    if (!HasValue(x)) return NoValue;
    return HasValue(before) ? before + weight * (x - before) : x;
}

TValue Smooth(TCall& call, qint64 n, qint64 m) {
    Run(call).NeedsFullHistory = true;
    if (call[0].IsNull() || m <= 0 || m > n) return {};
    const TSeries& x = call[0].Series();
    return Run(call).FollowOn(
        x.Size(), [&] { return RecursiveAverage(x, n, m); },
        [&](double before, qsizetype bar) { return Approach(before, x[bar], double(m) / double(n)); });
}

TValue Dynamic(TCall& call) {
    if (call[0].IsNull() || call[1].IsNull()) return {};
    const TSeries& x = call[0].Series();
    const TSeries weights = call[1].IsSeries() ? call[1].Series() : TSeries(x.Size(), call[1].ToDouble());
    if (!call[1].IsSeries() && !(weights.IsEmpty() || (weights[0] > 0 && weights[0] < 1))) return {};
    return Run(call).FollowOn(
        x.Size(), [&] { return DynamicAverage(x, weights); },
        [&](double before, qsizetype bar) {
            const double weight = bar < weights.Size() ? weights[bar] : 0;
            return weight > 0 && weight < 1 ? Approach(before, x[bar], weight) : NoValue;
        });
}

TValue Parabolic(TCall& call) {
    TFormulaRun& run = Run(call);
    const qint64 n = call[0].ToInt32();
    const qint64 step = call[1].ToInt32();
    const qint64 limit = call[2].ToInt32();
    const TValue high = run.ValueOf(QStringLiteral("h"));
    const TValue low = run.ValueOf(QStringLiteral("l"));
    if (high.IsNull() || low.IsNull()) return {};
    if (step > limit || n <= 1) return {};
    run.LookBack(n);
    const TSeries &highs = high.Series(), &lows = low.Series();
    const TSeries highest = Highest(highs, n), lowest = Lowest(lows, n);
    const qsizetype size = std::min(highs.Size(), lows.Size());
    const bool isRising = size > 1 && (highs[1] - highs[0]) + (lows[1] - lows[0]) <= 0;
    return run.FollowState(
        size, TParabolicStop(isRising, step, limit), [&](TParabolicStop& stop, qsizetype bar) {
            return bar < n ? NoValue : stop.Next(highest[bar - 1], lowest[bar - 1], highs[bar], lows[bar]);
        });
}

TValue Covary(TCall& call) {
    if (call[0].IsNull() || call[1].IsNull()) return {};
    const TSeries& x = call[0].Series();
    const TSeries& y = call[1].Series();
    const qint64 n = call[2].ToInt32();
    Run(call).LookBack(n);
    if (n <= 0 || n > std::min(x.Size(), y.Size())) return {};
    TSeries result = Covariance(x, y, n);
    if (x.Size() > result.Size()) {  // bars missing in y keep the value of x
        TSeries longer = x;
        std::ranges::copy(result.View(), longer.Edit().begin());
        return longer;
    }
    return result;
}

// Functions that work bar by bar. Each argument is a series, or a single value for all bars

struct TSeriesBars {
    const double* Bars;
    double operator[](qsizetype bar) const { return Bars[bar]; }
};
struct TSameBars {
    double Number;
    double operator[](qsizetype) const { return Number; }
};

/// Calls the function with the arguments as series or numbers, so that the compiler makes a separate loop for
/// each combination.
template <typename TFunction>
TValue WithBars(const TValue& a, const TValue& b, TFunction function) {
    if (a.IsNull() || b.IsNull()) return {};
    const auto withFirst = [&](auto first) {
        return b.IsSeries() ? function(first, TSeriesBars{b.Series().Data()})
                            : function(first, TSameBars{b.ToBarValue()});
    };
    return a.IsSeries() ? withFirst(TSeriesBars{a.Series().Data()}) : withFirst(TSameBars{a.ToBarValue()});
}

/// Computes the bars that all series among the arguments have. The result is as long as the first series and
/// keeps its values after them. Returns null if an argument is null, or if no series has bars.
template <typename TRule>
TValue BarByBar(TCall& call, qsizetype firstBar, TRule rule) {
    const TSeries* shape = nullptr;
    qsizetype size = 0;
    for (const TValue& argument : call.Arguments) {
        if (argument.IsNull()) return {};
        if (!argument.IsSeries()) continue;
        const TSeries& series = argument.Series();
        size = shape ? std::min(size, series.Size()) : series.Size();
        if (!shape) shape = &series;
    }
    if (size == 0) return {};
    TSeries result = TSeries::Uninitialized(shape->Size());
    const std::span<double> out = result.Edit();
    std::ranges::copy(shape->View().subspan(size_t(size)), out.begin() + size);
    std::ranges::fill(out.first(size_t(std::min(firstBar, size))), NoValue);
    for (qsizetype bar = firstBar; bar < size; ++bar)
        out[size_t(bar)] = rule(bar);
    return result;
}

template <typename TRule>
TValue CombineTwo(TCall& call, TRule rule) {
    return WithBars(call[0], call[1], [&](auto a, auto b) {
        return BarByBar(call, 0, [a, b, rule](qsizetype bar) {
            const double result = rule(a[bar], b[bar]);
            return HasValue(a[bar]) & HasValue(b[bar]) ? result : NoValue;
        });
    });
}

TValue Range(TCall& call) {
    return CombineTwo(call, [](double a, double b) { return (a - b) / a; });
}

template <typename TRule>
TValue Extreme(TCall& call, TRule rule) {
    const TValue &a = call[0], &b = call[1];
    if (a.IsInteger() && b.IsInteger()) return rule(a.ToInteger(), b.ToInteger());
    const bool anySeries = a.IsSeries() || b.IsSeries();
    if (!anySeries && !a.IsNull() && !b.IsNull()) return rule(a.ToBarValue(), b.ToBarValue());
    return CombineTwo(call, rule);
}

TValue Larger(TCall& call) {
    return Extreme(call, [](auto a, auto b) { return std::max(a, b); });
}

TValue Smaller(TCall& call) {
    return Extreme(call, [](auto a, auto b) { return std::min(a, b); });
}

TValue Between(TCall& call) {
    if (call[0].IsNull()) return {};
    const double* x = call[0].Series().Data();
    return WithBars(call[1], call[2], [&](auto a, auto b) {
        return BarByBar(call, 0, [x, a, b](qsizetype bar) {
            if (!HasValue(x[bar]) || !HasValue(a[bar]) || !HasValue(b[bar])) return NoValue;
            const bool isBetween =
                (a[bar] <= x[bar] && x[bar] <= b[bar]) || (b[bar] <= x[bar] && x[bar] <= a[bar]);
            return isBetween ? 1.0 : 0.0;
        });
    });
}

TValue Choose(TCall& call) {
    if (!call[0].IsSeries()) return {};
    const double* condition = call[0].Series().Data();
    return WithBars(call[1], call[2], [&](auto a, auto b) {
        return BarByBar(call, 0, [condition, a, b](qsizetype bar) {
            const double chosen = condition[bar] >= 1 ? a[bar] : b[bar];
            return HasValue(condition[bar]) ? chosen : NoValue;
        });
    });
}

/// 1 at the bars where a is above b, but wasn't n bars before.
TValue CrossAfter(TCall& call, qsizetype n) {
    Run(call).LookBack(n);
    return WithBars(call[0], call[1], [&](auto a, auto b) {
        return BarByBar(call, n, [a, b, n](qsizetype bar) {
            const bool hasValues =
                HasValue(a[bar - n]) & HasValue(b[bar - n]) & HasValue(a[bar]) & HasValue(b[bar]);
            const double crosses =
                script::IsAtLeast(b[bar - n], a[bar - n]) & script::IsAbove(a[bar], b[bar]) ? 1.0 : 0.0;
            return hasValues ? crosses : NoValue;
        });
    });
}

TValue Cross(TCall& call) {
    return CrossAfter(call, 1);
}

TValue LongCross(TCall& call) {
    const qint64 n = call[2].ToInt32();
    if (n <= 0) return {};
    if (!call[0].IsSeries() && !call[1].IsSeries() && !call[0].IsNull() && !call[1].IsNull()) return 0;
    TCall values{call.Context, call.Arguments.first(2)};
    return CrossAfter(values, n);
}

TValue RoundUp(TCall& call) {
    if (call[0].IsNull()) return {};
    if (!call[0].IsSeries()) return TValue(std::ceil(call[0].ToDouble())).ToInteger();
    TSeries result = call[0].Series();
    for (double& value : result.Edit())
        if (HasValue(value)) value = std::ceil(value);
    return result;
}

// Functions of the input series

template <EDatePart Part>
TValue DateOfBars(TCall& call) {
    const TValue times = Run(call).ValueOf(QStringLiteral("time"));
    return times.IsNull() ? TValue() : DateParts(times.Series(), Part);
}

TValue IsLastBar(TCall& call) {
    const TValue close = Run(call).ValueOf(QStringLiteral("c"));
    if (close.IsNull() || close.Series().IsEmpty()) return {};
    TSeries result(close.Series().Size(), 0.0);
    result.Edit().back() = 1;
    return result;
}

}  // namespace

void AddSeriesFunctions(script::TLibrary& library) {
    for (const TWindowFunction& function : WindowFunctions)
        library.AddFunction(
            QStringLiteral("function %1(Item: array of Double; count: Integer): array of Double;")
                .arg(QLatin1StringView(function.Name)),
            [function](TCall& call) -> TValue {
                if (call[0].IsNull()) return {};
                const TSeries& x = call[0].Series();
                const qint64 count = call[1].ToInt32();
                if (function.Reach == EReach::Everything || count < 0)
                    Run(call).LookAtEverything();
                else
                    Run(call).LookBack(count);
                return function.Counts.Allow(count, x) ? function.Kernel(x, count) : TValue();
            });

    const std::pair<const char*, TValue (*)(TCall&)> functions[]{
        {"function SUM(Item: array of Double; count: Integer): array of Double;", Sum},
        {"function DMA(Item: array of Double; count: Integer): array of Double;", Dynamic},
        {"function SMA(Item: array of Double; count, M: Integer): array of Double;",
         [](TCall& call) { return Smooth(call, call[1].ToInt32(), call[2].ToInt32()); }},
        {"function EMA(Item: array of Double; count: Integer): array of Double;",
         [](TCall& call) { return Smooth(call, qint64(call[1].ToInt32()) + 1, 2); }},
        {"function SAR(Count, S, M: Integer): array of Double;", Parabolic},
        {"function COV(Item1, Item2: array of Double; count: Integer): array of Double;", Covary},
        {"function REF(Item1, Item2: Variant): array of Double;", Reference},
        {"function RANGE(Item, Item2: Variant): array of Double;", Range},
        {"function BETWEEN(Item: array of Double; UpPos, DownPos: Variant): array of Double;", Between},
        {"function CROSS(Item1, Item2: Variant): array of Double;", Cross},
        {"function LONGCROSS(Item1, Item2: array of Double; count: Integer): array of Double;", LongCross},
        {"function IFTHEN(Item: array of Double; UpPos, DownPos: Variant): array of Double;", Choose},
        {"function MAX(Item1, Item2: Variant): array of Double;", Larger},
        {"function MIN(Item1, Item2: Variant): array of Double;", Smaller},
        {"function COUNT(Item: array of Double; count: Integer): array of Double;", Count},
        {"function BACKSET(Item, Count: Variant): array of Double;", MarkBack},
        {"function BARSLAST(Item: array of Double): array of Double;", BarsSince},
        {"function CEILING(Item: array of Double): array of Double;", RoundUp},
        {"function MONTH: array of Double;", DateOfBars<EDatePart::Month>},
        {"function YEAR: array of Double;", DateOfBars<EDatePart::Year>},
        {"function DAY: array of Double;", DateOfBars<EDatePart::Day>},
        {"function ISLASTBAR(): array of Double;", IsLastBar},
    };
    for (const auto& [declaration, function] : functions)
        library.AddFunction(QString::fromLatin1(declaration), function);
}

}  // namespace formula
