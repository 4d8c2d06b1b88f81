#pragma once

#include "quotetable/model/DataFacade.h"
#include "quotetable/model/MarketRecord.h"

/// The categories by which a market's codes can be shown as a tree.
namespace quotetable {

/// Makes one category for each sub-market that has codes. Returns false and changes nothing if the market has
/// no sub-markets.
bool BuildSubMarketCategories(TMarketInfo& market, const TDataFacade& data);
/// Makes one category for each run of calls or puts in the sorted option codes, and shows the market as a
/// tree.
bool BuildOptionCategories(TMarketInfo& market);

/// Removes codes that no longer exist, and categories without codes. Returns whether there were any.
bool VerifyCategories(TMarketTypeInfo& types, const TDataFacade& data);

/// Exchanges two codes of a tree. If both are the first ones of neighbouring categories, exchanges the
/// categories.
bool SwapRootMarketCodes(TMarketTypeInfo& types, const TPriceCode& a, const TPriceCode& b);

}  // namespace quotetable
