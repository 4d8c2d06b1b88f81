#pragma once

#include "tradedesk/DeskRegistry.h"

namespace autotrade {

/// The trader and arbitrage windows, the price-control rules and their pages.
void RegisterDesk(tradedesk::TDeskRegistry& registry);

}  // namespace autotrade
