#pragma once

#include "pages/ValueBoard.h"

namespace kline {

/// The texts of the value board for one bar, by row key; none for an unknown code. `previousClose` and
/// `basis` are scaled like the bar's prices.
pages::TBoardValues MakeBoardValues(const datacenter::TMarketServices& services,
                                    const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind,
                                    const datacenter::TKLineBar& bar, double previousClose, double basis);

}  // namespace kline
