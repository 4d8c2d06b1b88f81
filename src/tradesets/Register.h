#pragma once

#include "tradedesk/DeskRegistry.h"

namespace tradesets {

/// The page sets of the market-maker and the forward-contract server.
void RegisterDesk(tradedesk::TDeskRegistry& registry);

}  // namespace tradesets
