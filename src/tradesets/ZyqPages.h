#pragma once

#include "tradesets/PageSetView.h"

namespace tradesets {

/// The pages for the forward contracts' server.
TPageSetView* MakeZyqPages(tradedesk::ITradeDesk& desk);
extern const QString ZyqSection;

}  // namespace tradesets
