#pragma once

#include "script/Library.h"

namespace formula {

/// The names that every formula may use: constants, mathematical functions, series functions and drawing
/// routines. The functions work on the `TFormulaRun` that is the host of the context. The library is made
/// once and shared by all threads.
std::shared_ptr<const script::TLibrary> FormulaLibrary();

void AddSeriesFunctions(script::TLibrary& library);
void AddDrawingRoutines(script::TLibrary& library);

}  // namespace formula
