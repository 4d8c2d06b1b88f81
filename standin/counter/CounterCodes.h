#pragma once

#include "standin/counter/CounterBook.h"
#include "standin/MarketBook.h"

namespace standin {

/// What a futures counter trades: everything whose trading code begins with letters.
std::vector<TCounterCode> CodesOf(const TMarketBook& market);

/// The exchange's best prices of that time.
void TakePrices(TCounterBook& book, const TMarketBook& market, TSec1900 utc);

}  // namespace standin
