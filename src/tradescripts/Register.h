#pragma once

#include "tradedesk/DeskRegistry.h"

namespace tradescripts {

/// Trading scripts and their manager.
void RegisterDesk(tradedesk::TDeskRegistry& registry);

}  // namespace tradescripts
