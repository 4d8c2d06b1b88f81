#include "script/Operators.h"

#include <algorithm>

// Tells the compiler that no bar depends on another one. So it can process several at once, even if the
// result is stored in the memory of an operand.
#if defined(__GNUC__) && !defined(__clang__)
#define SCRIPT_INDEPENDENT_BARS _Pragma("GCC ivdep")
#else
#define SCRIPT_INDEPENDENT_BARS
#endif

namespace script {

namespace {

[[noreturn]] void FailOperator() {
    Fail(EErrorKind::InvalidOperation, QStringLiteral("该运算不能用于序列"));
}

/// An operand in the loop: a series, or a number that is the same for every bar.
struct TSeriesOperand {
    const double* Bars;
    double operator[](qsizetype index) const { return Bars[index]; }
};
struct TNumberOperand {
    double Number;
    double operator[](qsizetype) const { return Number; }
};

/// Returns memory for the result: that of an operand that isn't shared, otherwise new memory.
TSeries TakeResult(TValue& left, TValue& right, qsizetype size) {
    for (TValue* operand : {&left, &right}) {
        if (!operand->IsSeries()) continue;
        TSeries& series = operand->EditSeries();
        if (series.Size() == size && !series.IsShared()) return std::move(series);
    }
    return TSeries::Uninitialized(size);
}

template <typename TLeft, typename TRight, typename TRule>
void RunBars(TLeft left, TRight right, std::span<double> result, TRule rule) {
    double* bars = result.data();
    const auto size = qsizetype(result.size());
    SCRIPT_INDEPENDENT_BARS
    for (qsizetype i = 0; i < size; ++i)
        bars[i] = rule(left[i], right[i]);
}

template <typename TRule>
TValue Run(TValue& left, TValue& right, TRule rule) {
    const bool both = left.IsSeries() && right.IsSeries();
    const double number = both ? 0 : (left.IsSeries() ? right : left).ToBarValue();
    const double* a = left.IsSeries() ? left.Series().Data() : nullptr;
    const double* b = right.IsSeries() ? right.Series().Data() : nullptr;
    const qsizetype size = both ? std::min(left.Series().Size(), right.Series().Size())
                                : (left.IsSeries() ? left : right).Series().Size();
    if (size == 0) FailOperator();

    TSeries result = TakeResult(left, right, size);
    if (both)
        RunBars(TSeriesOperand{a}, TSeriesOperand{b}, result.Edit(), rule);
    else if (a)
        RunBars(TSeriesOperand{a}, TNumberOperand{number}, result.Edit(), rule);
    else
        RunBars(TNumberOperand{number}, TSeriesOperand{b}, result.Edit(), rule);
    return result;
}

/// For all operators except = and <>: a bar has no result if an operand has no value there.
template <typename TRule>
TValue RunWithValues(TValue& left, TValue& right, TRule rule) {
    return Run(left, right, [rule](double a, double b) {
        const double result = rule(a, b);
        return HasValue(a) & HasValue(b) ? result : NoValue;
    });
}

}  // namespace

TValue CombineSeries(EOperator op, TValue left, TValue right) {
    switch (op) {
        case EOperator::Add:
            return RunWithValues(left, right, [](double a, double b) { return a + b; });
        case EOperator::Subtract:
            return RunWithValues(left, right, [](double a, double b) { return a - b; });
        case EOperator::Multiply:
            return RunWithValues(left, right, [](double a, double b) { return a * b; });
        case EOperator::Divide:
            return RunWithValues(left, right, [](double a, double b) { return b == 0 ? NoValue : a / b; });
        case EOperator::Less:
            return RunWithValues(left, right, [](double a, double b) { return IsAbove(b, a) ? 1.0 : 0.0; });
        case EOperator::LessEqual:
            return RunWithValues(left, right, [](double a, double b) { return IsAtLeast(b, a) ? 1.0 : 0.0; });
        case EOperator::Greater:
            return RunWithValues(left, right, [](double a, double b) { return IsAbove(a, b) ? 1.0 : 0.0; });
        case EOperator::GreaterEqual:
            return RunWithValues(left, right, [](double a, double b) { return IsAtLeast(a, b) ? 1.0 : 0.0; });
        case EOperator::And:
            return RunWithValues(left, right,
                                 [](double a, double b) { return (a > 0) & (b > 0) ? 1.0 : 0.0; });
        case EOperator::Or:
            return RunWithValues(left, right,
                                 [](double a, double b) { return (a > 0) | (b > 0) ? 1.0 : 0.0; });
        case EOperator::Equal:
            return Run(left, right, [](double a, double b) { return a == b ? 1.0 : 0.0; });
        case EOperator::NotEqual:
            return Run(left, right, [](double a, double b) { return a != b ? 1.0 : 0.0; });
        default:
            FailOperator();
    }
}

TValue ApplyToSeries(EOperator op, TValue operand) {
    TValue zero = 0;  // an operand that the rules below ignore
    switch (op) {
        case EOperator::Not:
            return RunWithValues(operand, zero, [](double a, double) { return a > 0 ? 0.0 : 1.0; });
        case EOperator::Negate:
            return RunWithValues(operand, zero, [](double a, double) { return -a; });
        default:
            FailOperator();
    }
}

}  // namespace script
