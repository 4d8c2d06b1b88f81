#pragma once

#include "script/Library.h"

namespace script {

/// Adds functions for texts and counters: IntToStr, FloatToStr, StrToInt, StrToFloat, Length, Copy, Pos, Inc
/// and Dec.
void AddTextFunctions(TLibrary& library);

}  // namespace script
