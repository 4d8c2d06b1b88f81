#pragma once

#include "pages/ProgramParts.h"
#include "tradedesk/DeskRegistry.h"

namespace tradewin {

/// Adds the trade button, the trading window that it opens, and the sender of quotes to the separate order
/// program that it may open instead.
void RegisterParts(pages::TPartRegistry& registry, tradedesk::TDeskRegistry desk = {});

}  // namespace tradewin
