#pragma once

#include "tradesets/PageSetView.h"

namespace tradesets {

/// The pages for the market makers' server.
TPageSetView* MakeZssPages(tradedesk::ITradeDesk& desk);
extern const QString ZssSection;

}  // namespace tradesets
