#pragma once

#include "pages/ProgramParts.h"

namespace spreads {

/// The book of the user's spread instruments.
void RegisterParts(pages::TPartRegistry& registry);

}  // namespace spreads
