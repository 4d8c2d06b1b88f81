#pragma once

#include "tradesets/SetPages.h"

namespace tradesets {

/// The pages for the market makers' server.
TSetPages* MakeZssPages(tradedesk::ITradeDesk& desk);
extern const QString ZssSection;

}  // namespace tradesets
