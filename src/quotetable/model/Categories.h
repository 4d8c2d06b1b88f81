#pragma once

#include "quotetable/model/DataFacade.h"
#include "quotetable/model/MarketRecord.h"

/// The categories by which a market's codes can be shown as a tree.
namespace quotetable {

/// One category for each sub-market that has codes. False, and nothing changed, for a market without them.
bool BuildSubMarketCategories(TMarketInfo& market, const TDataFacade& data);
/// Option codes by runs of calls and puts. Turns the tree on.
bool BuildOptionCategories(TMarketInfo& market);

/// Drops codes that are gone, and categories that lost all of theirs. True when something changed.
bool VerifyCategories(TMarketTypeInfo& types, const TDataFacade& data);

/// Exchanges two neighbouring codes of a tree, or with both heads their whole categories.
bool SwapRootMarketCodes(TMarketTypeInfo& types, const TPriceCode& a, const TPriceCode& b);

}  // namespace quotetable
