#pragma once

#include "pages/ProgramParts.h"

namespace spreads {

/// Adds the manager of the user's spreads to the program.
void RegisterParts(pages::TPartRegistry& registry);

}  // namespace spreads
