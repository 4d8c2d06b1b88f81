#pragma once

#include "script/Operators.h"
#include "script/Script.h"

namespace script {

/// What the compiler refuses by type. Formulas are only refused a few operators on series; everything else is
/// left to the run.

/// The type of the result; None when the operator does not take these operands.
EType ResultType(EDialect dialect, EOperator op, EType left, EType right);
EType ResultType(EDialect dialect, EOperator op, EType operand);

bool CanAssign(EDialect dialect, const TType& to, const TType& from);

}  // namespace script
