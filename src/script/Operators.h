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

/// Null when an operand is null; bar by bar when one is a series. Operands are taken by value so that the
/// memory of a temporary series can carry the result.
TValue Combine(EOperator op, TValue left, TValue right);
TValue Apply(EOperator op, TValue operand);

/// The bar-by-bar forms; at least one operand is a series. An operator without one fails with an
/// invalid-operation error, and so does an empty series.
TValue CombineSeries(EOperator op, TValue left, TValue right);
TValue ApplyToSeries(EOperator op, TValue operand);

}  // namespace script
