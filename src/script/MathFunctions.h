#pragma once

#include "script/Library.h"

namespace script {

/// Rounding, roots, logarithms, trigonometric and hyperbolic functions. But for the rounding ones each takes
/// a number or a whole series; bars without a value stay so.
void AddMathFunctions(TLibrary& library);

}  // namespace script
