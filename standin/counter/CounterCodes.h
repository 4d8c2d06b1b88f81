#pragma once

#include "standin/counter/CounterBook.h"
#include "standin/MarketBook.h"

namespace standin {

/// The codes that a futures counter trades: all whose trading code begins with a letter.
std::vector<TCounterCode> CodesOf(const TMarketBook& market);

/// Sets the prices to the exchange's quotes at that time.
void TakePrices(TCounterBook& book, const TMarketBook& market, TSec1900 utc);

}  // namespace standin
