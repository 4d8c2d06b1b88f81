#pragma once

#include "tradedesk/DeskRegistry.h"

namespace tradescripts {

/// Adds trading scripts and their manager to the trading window.
void RegisterDesk(tradedesk::TDeskRegistry& registry);

}  // namespace tradescripts
