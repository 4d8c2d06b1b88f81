#pragma once

#include "pages/ValueBoard.h"

namespace kline {

/// What the value board says of one bar, by the keys of its rows. `previousClose` and `basis` are scaled like
/// the bar's prices. Empty for an unknown code.
pages::TBoardValues MakeBoardValues(const datacenter::TMarketServices& services,
                                    const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind,
                                    const datacenter::TKLineBar& bar, double previousClose, double basis);

}  // namespace kline
