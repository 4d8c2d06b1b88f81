#include "script/Operators.h"

#include <limits>

namespace script {

namespace {

/// Limits the length of joined texts, so that a loop can't use up the memory.
constexpr qsizetype MaxTextLength = 1 << 14;

[[noreturn]] void FailOperator() {
    Fail(EErrorKind::InvalidOperation, QStringLiteral("这些值之间不能做该运算"));
}

/// Whether the value is calculated as a whole number. A text never is, even if it contains one.
bool IsWhole(const TValue& value) {
    return value.IsInteger() || value.IsBoolean();
}

/// Whole numbers have a whole result, unless it exceeds 64 bits: then it is a floating-point number.
TValue Calculate(EOperator op, const TValue& left, const TValue& right) {
    if (IsWhole(left) && IsWhole(right)) {
        const qint64 a = left.ToInteger();
        const qint64 b = right.ToInteger();
        qint64 result = 0;
        const bool overflow = op == EOperator::Add        ? qAddOverflow(a, b, &result)
                              : op == EOperator::Subtract ? qSubOverflow(a, b, &result)
                                                          : qMulOverflow(a, b, &result);
        if (!overflow) return result;
    }
    const double a = left.ToDouble();
    const double b = right.ToDouble();
    return op == EOperator::Add ? a + b : op == EOperator::Subtract ? a - b : a * b;
}

TValue CalculateWhole(EOperator op, const TValue& left, const TValue& right) {
    if (op == EOperator::ShiftLeft || op == EOperator::ShiftRight) {
        const quint32 bits = quint32(left.ToInt32());
        const int count = right.ToInt32() & 31;
        return qint32(op == EOperator::ShiftLeft ? bits << count : bits >> count);
    }
    const qint64 a = left.ToInteger();
    const qint64 b = right.ToInteger();
    if (b == 0) Fail(EErrorKind::InvalidOperation, QStringLiteral("整数除以零"));
    if (b == -1) return op == EOperator::IntDivide ? Calculate(EOperator::Subtract, 0, a) : TValue(0);
    return op == EOperator::IntDivide ? a / b : a % b;
}

TValue CombineBits(EOperator op, const TValue& left, const TValue& right) {
    const qint64 a = left.ToInteger();
    const qint64 b = right.ToInteger();
    const qint64 result = op == EOperator::And ? a & b : op == EOperator::Or ? a | b : a ^ b;
    if (left.IsBoolean() && right.IsBoolean()) return result != 0;
    return result;
}

template <typename T>
bool Compare(EOperator op, const T& a, const T& b) {
    switch (op) {
        case EOperator::Equal:
            return a == b;
        case EOperator::NotEqual:
            return a != b;
        case EOperator::Less:
            return a < b;
        case EOperator::LessEqual:
            return a <= b;
        case EOperator::Greater:
            return a > b;
        default:
            return a >= b;
    }
}

bool CompareValues(EOperator op, const TValue& left, const TValue& right) {
    if (left.IsText() && right.IsText()) return Compare(op, left.ToText(), right.ToText());
    if (IsWhole(left) && IsWhole(right)) {
        // False is less than True, although they count as 0 and -1 in calculations.
        if (left.IsBoolean() && right.IsBoolean()) return Compare(op, left.ToBoolean(), right.ToBoolean());
        return Compare(op, left.ToInteger(), right.ToInteger());
    }
    const double a = left.ToDouble(), b = right.ToDouble();
    switch (op) {
        case EOperator::Less:
            return IsAbove(b, a);
        case EOperator::LessEqual:
            return IsAtLeast(b, a);
        case EOperator::Greater:
            return IsAbove(a, b);
        case EOperator::GreaterEqual:
            return IsAtLeast(a, b);
        default:
            return Compare(op, a, b);
    }
}

}  // namespace

TValue Combine(EOperator op, TValue left, TValue right) {
    if (left.IsNull() || right.IsNull()) return {};
    if (left.IsSeries() || right.IsSeries()) return CombineSeries(op, std::move(left), std::move(right));
    if (left.IsRecord() || right.IsRecord()) FailOperator();
    switch (op) {
        case EOperator::Add:
            if (left.IsText() && right.IsText()) {
                const QString first = left.ToText();
                const QString second = right.ToText();
                if (first.size() + second.size() > MaxTextLength)
                    Fail(EErrorKind::Limit, QStringLiteral("文字太长"));
                return first + second;
            }
            [[fallthrough]];
        case EOperator::Subtract:
        case EOperator::Multiply:
            return Calculate(op, left, right);
        case EOperator::Divide:
            return left.ToDouble() / right.ToDouble();
        case EOperator::IntDivide:
        case EOperator::Modulo:
        case EOperator::ShiftLeft:
        case EOperator::ShiftRight:
            return CalculateWhole(op, left, right);
        case EOperator::And:
        case EOperator::Or:
        case EOperator::Xor:
            return CombineBits(op, left, right);
        default:
            if (IsComparison(op)) return CompareValues(op, left, right);
            FailOperator();
    }
}

TValue Apply(EOperator op, TValue operand) {
    if (operand.IsNull()) return {};
    if (operand.IsSeries()) return ApplyToSeries(op, std::move(operand));
    if (operand.IsRecord()) FailOperator();
    if (op == EOperator::Negate) return Calculate(EOperator::Subtract, 0, operand);
    if (operand.IsBoolean()) return !operand.ToBoolean();
    return ~operand.ToInteger();
}

}  // namespace script
