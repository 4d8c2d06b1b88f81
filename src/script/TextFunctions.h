#pragma once

#include "script/Library.h"

namespace script {

/// What programs need to work with texts and counters: IntToStr, FloatToStr, StrToInt, StrToFloat, Length,
/// Copy, Pos, Inc and Dec.
void AddTextFunctions(TLibrary& library);

}  // namespace script
