#pragma once

#include "tradesets/SetPages.h"

namespace tradesets {

/// The pages for the forward contracts' server.
TSetPages* MakeZyqPages(tradedesk::ITradeDesk& desk);
extern const QString ZyqSection;

}  // namespace tradesets
