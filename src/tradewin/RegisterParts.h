#pragma once

#include "pages/ProgramParts.h"

namespace tradewin {

/// The trade button, with the trading window or the separate order program behind it.
void RegisterParts(pages::TPartRegistry& registry);

}  // namespace tradewin
