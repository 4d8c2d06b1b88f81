#pragma once

#include "quotetable/model/DataFacade.h"
#include "quotetable/model/MarketRecord.h"

/// What a grid shows of a market, and how edits of its rows reach a sector.
namespace quotetable {

/// The row that opens and closes a category in the tree.
struct TTreeNode {
    int Row = 0;  // from 0, in TMarketRows::Codes
    bool Expanded = false;
    int Count = 0;
    int Category = 0;  // in TMarketTypeInfo::RootMarkets
};

struct TMarketRows {
    TPriceCodes Codes;
    std::vector<TTreeNode> Nodes;  // only of a market shown as a tree
};

/// The rows for the record's SubMarketFlags, as a tree while it is grouped. The flags of a sector and of a
/// tree choose nothing.
TMarketRows BuildMarketRows(const TMarketInfo& market, const TDataFacade& data);

/// The edits change the own codes of a sector, answer whether they did, and mark it modified. For an exchange
/// market they change nothing.

/// "套利" holds the user's spreads and nothing else.
bool AcceptsCode(const TMarketInfo& market, const TPriceCode& code);

/// Takes the codes that the sector doesn't hold yet, in front of the code `before`; at the end when that is
/// none of its own. The last of `codes` comes first, as a grid inserts a block.
bool InsertSectorCodes(TMarketInfo& sector, const TPriceCodes& codes, const TPriceCode& before);
/// Whole sub-markets that held the code become single codes, so that it doesn't come back with them.
bool DeleteSectorCode(TMarketInfo& sector, const TPriceCode& code);
/// Everything that is shown goes, whole sub-markets too.
bool ClearSector(TMarketInfo& sector, const TDataFacade& data);
bool SwapSectorCodes(TMarketInfo& sector, const TPriceCode& a, const TPriceCode& b);
/// The sector's codes take the order of the rows, those of whole sub-markets as single ones. Codes that no
/// row shows keep their places at the end.
bool StoreSectorOrder(TMarketInfo& sector, const TPriceCodes& rows);

/// Codes of a code-list file. Without `replace` only those that the sector doesn't show yet are appended.
bool ImportSectorCodes(TMarketInfo& sector, const TPriceCodes& codes, bool replace);

}  // namespace quotetable
