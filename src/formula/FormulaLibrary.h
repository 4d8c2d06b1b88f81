#pragma once

#include "script/Library.h"

namespace formula {

/// Everything that a formula may name besides its own lines: constants, mathematical functions, the built-in
/// series functions and the drawing routines. Functions work for the TFormulaRun that is the context's host.
/// Made once and shared by all formulas on all threads.
std::shared_ptr<const script::TLibrary> FormulaLibrary();

void AddSeriesFunctions(script::TLibrary& library);
void AddDrawingRoutines(script::TLibrary& library);

}  // namespace formula
