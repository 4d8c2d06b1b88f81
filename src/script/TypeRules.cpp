#include "script/TypeRules.h"

namespace script {

namespace {

bool IsWhole(EType type) {
    return type >= EType::Byte && type <= EType::Integer;
}
bool IsNumber(EType type) {
    return IsWhole(type) || type == EType::Double;
}
bool IsText(EType type) {
    return type == EType::Char || type == EType::String;
}

EType FormulaType(EOperator op, EType left, EType right) {
    if (left == EType::Array) {
        switch (op) {
            case EOperator::IntDivide:
            case EOperator::ShiftLeft:
            case EOperator::ShiftRight:
            case EOperator::In:
            case EOperator::Is:
                return EType::None;
            default:
                return EType::Array;
        }
    }
    return right == EType::Array ? EType::Array : EType::Variant;
}

}  // namespace

EType ResultType(EDialect dialect, EOperator op, EType left, EType right) {
    if (dialect == EDialect::Formula) return FormulaType(op, left, right);
    if (left == EType::BoundedArray || right == EType::BoundedArray) return EType::None;
    const bool anyVariant = left == EType::Variant || right == EType::Variant;
    switch (op) {
        case EOperator::Add:
            if (IsText(left) && IsText(right)) return EType::String;
            [[fallthrough]];
        case EOperator::Subtract:
        case EOperator::Multiply:
            if (anyVariant) return EType::Variant;
            if (IsWhole(left) && IsWhole(right)) return EType::Integer;
            [[fallthrough]];
        case EOperator::Divide:
            return anyVariant || (IsNumber(left) && IsNumber(right)) ? EType::Double : EType::None;
        case EOperator::And:
        case EOperator::Or:
        case EOperator::Xor:
            if (left == EType::Boolean && right == EType::Boolean) return EType::Boolean;
            [[fallthrough]];
        case EOperator::IntDivide:
        case EOperator::Modulo:
        case EOperator::ShiftLeft:
        case EOperator::ShiftRight:
            if (anyVariant) return EType::Variant;
            return IsWhole(left) && IsWhole(right) ? EType::Integer : EType::None;
        case EOperator::Is:
            return EType::None;
        default: {  // comparisons, and `in` for the members of a set
            const bool alike = anyVariant || (IsNumber(left) && IsNumber(right)) ||
                               (IsText(left) && IsText(right)) || (left == right && left == EType::Boolean);
            return alike ? EType::Boolean : EType::None;
        }
    }
}

EType ResultType(EDialect dialect, EOperator op, EType operand) {
    if (dialect == EDialect::Formula || operand == EType::Variant) return operand;
    if (op == EOperator::Negate)
        return IsWhole(operand) ? EType::Integer : IsNumber(operand) ? operand : EType::None;
    return operand == EType::Boolean ? operand : IsWhole(operand) ? EType::Integer : EType::None;
}

bool CanAssign(EDialect dialect, const TType& to, const TType& from) {
    if (from.Kind == EType::None) return false;
    if (from.Kind == EType::BoundedArray) return to == from;
    if (dialect == EDialect::Formula || to.Kind == EType::Variant || from.Kind == EType::Variant) return true;
    if (IsWhole(to.Kind)) return IsWhole(from.Kind);
    if (to.Kind == EType::Double) return IsNumber(from.Kind);
    if (to.Kind == EType::String) return IsText(from.Kind);
    return to == from;
}

}  // namespace script
