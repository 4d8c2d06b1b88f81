#pragma once

#include "script/Operators.h"
#include "script/Script.h"

namespace script {

/// The type checks of the compiler. In formulas, only a few operators on series are refused; all other type
/// errors occur when the formula runs.

/// The type of an operator's result; None if it doesn't accept these operands.
EType ResultType(EDialect dialect, EOperator op, EType left, EType right);
EType ResultType(EDialect dialect, EOperator op, EType operand);

bool CanAssign(EDialect dialect, const TType& to, const TType& from);

}  // namespace script
