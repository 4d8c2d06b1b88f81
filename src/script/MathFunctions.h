#pragma once

#include "script/Library.h"

namespace script {

/// Adds functions for rounding, roots, logarithms, trigonometric and hyperbolic functions. All but the
/// rounding ones take a number or a whole series. Bars without a value stay without one.
void AddMathFunctions(TLibrary& library);

}  // namespace script
