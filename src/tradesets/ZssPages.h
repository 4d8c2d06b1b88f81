#pragma once

#include "tradesets/SetPages.h"

namespace tradesets {

/// The market makers' pages.
TSetPages* MakeZssPages(tradedesk::ITradeDesk& desk);
extern const QString ZssSection;

}  // namespace tradesets
