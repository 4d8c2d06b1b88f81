#pragma once

#include "tradedesk/DeskRegistry.h"

namespace tradesets {

/// Adds the pages for the servers of the market makers and of the forward contracts.
void RegisterDesk(tradedesk::TDeskRegistry& registry);

}  // namespace tradesets
