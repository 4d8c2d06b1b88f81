#pragma once

#include "pages/ProgramParts.h"
#include "tradedesk/DeskRegistry.h"

namespace tradewin {

/// The trade button, with the trading window or the separate order program behind it.
void RegisterParts(pages::TPartRegistry& registry, tradedesk::TDeskRegistry desk = {});

}  // namespace tradewin
