#pragma once

#include "script/Value.h"

namespace script {

enum class EOperator : quint8 {
    Add,
    Subtract,
    Multiply,
    Divide,
    IntDivide,
    Modulo,
    ShiftLeft,
    ShiftRight,
    And,
    Or,
    Xor,
    Equal,
    NotEqual,
    Less,
    LessEqual,
    Greater,
    GreaterEqual,
    In,
    Is,
    Not,     // one operand
    Negate,  // one operand
};

constexpr bool IsComparison(EOperator op) {
    return op >= EOperator::Equal && op <= EOperator::GreaterEqual;
}

/// Apply an operator. The result is null if an operand is null. With a series, it is computed bar by bar.
/// Operands are passed by value, so that the result can use the memory of a temporary series.
TValue Combine(EOperator op, TValue left, TValue right);
TValue Apply(EOperator op, TValue operand);

/// The same if at least one operand is a series. Operators that don't work on series fail with an
/// invalid-operation error, and so do empty series.
TValue CombineSeries(EOperator op, TValue left, TValue right);
TValue ApplyToSeries(EOperator op, TValue operand);

}  // namespace script
