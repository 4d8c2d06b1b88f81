#pragma once

#include "tradedesk/DeskRegistry.h"

namespace autotrade {

/// Adds the windows and pages of automatic trading: 交易师, 套利宝 and 庄家控价.
void RegisterDesk(tradedesk::TDeskRegistry& registry);

}  // namespace autotrade
