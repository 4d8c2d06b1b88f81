#pragma once

#include "tradesets/SetPages.h"

namespace tradesets {

/// The forward contracts' pages.
TSetPages* MakeZyqPages(tradedesk::ITradeDesk& desk);
extern const QString ZyqSection;

}  // namespace tradesets
