#pragma once

#include "pages/ProgramParts.h"
#include "tradedesk/DeskRegistry.h"

namespace tradewin {

/// Adds the trade button for the trading window or the separate order program, and the quotes for that.
void RegisterParts(pages::TPartRegistry& registry, tradedesk::TDeskRegistry desk = {});

}  // namespace tradewin
