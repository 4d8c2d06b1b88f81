#pragma once

#include "quotetable/model/DataFacade.h"
#include "quotetable/model/MarketRecord.h"

/// Makes the rows that a grid shows for a market, and applies changes of them to a sector.
namespace quotetable {

/// The row that opens and closes a category in the tree.
struct TTreeNode {
    int Row = 0;  // index in `TMarketRows::Codes`
    bool Expanded = false;
    int Count = 0;
    int Category = 0;  // index in `TMarketTypeInfo::RootMarkets`
};

struct TMarketRows {
    TPriceCodes Codes;
    std::vector<TTreeNode> Nodes;  // only for a market shown as a tree
};

/// Makes the rows of a market, as a tree if it is grouped. The list of an exchange market has only the
/// sub-markets in `SubMarketFlags`.
TMarketRows BuildMarketRows(const TMarketInfo& market, const TDataFacade& data);

/// The following functions change the codes of a sector, mark it as modified, and return whether anything has
/// changed. They never change an exchange market. If the sector is shown as a tree, each new code becomes a
/// category of its own.

/// Whether the code can be in the market: "套利" has the user's spreads only.
bool AcceptsCode(const TMarketInfo& market, const TPriceCode& code);

/// Inserts the codes that the sector doesn't have yet, in reverse order, in front of the code `before`. If
/// the sector doesn't have that code, they go to the end.
bool InsertSectorCodes(TMarketInfo& sector, const TPriceCodes& codes, const TPriceCode& before);
/// Deletes a code. A whole sub-market that has it is first replaced by its single codes; otherwise the code
/// would come back with it.
bool DeleteSectorCode(TMarketInfo& sector, const TPriceCode& code);
/// Deletes all codes that are shown, and the whole sub-markets.
bool ClearSector(TMarketInfo& sector, const TDataFacade& data);
bool SwapSectorCodes(TMarketInfo& sector, const TPriceCode& a, const TPriceCode& b);
/// Gives the sector's codes the order of the rows. Whole sub-markets become single codes, and codes that no
/// row shows go to the end.
bool StoreSectorOrder(TMarketInfo& sector, const TPriceCodes& rows);

/// Replaces all codes of a sector, and the whole sub-markets.
void SetSectorCodes(TMarketInfo& sector, const TSubMarkets& subMarkets, const TPriceCodes& subMarketCodes,
                    const TPriceCodes& codes);
/// Appends the codes of a code-list file that the sector doesn't have yet. With `replace`, they replace all
/// its codes.
bool ImportSectorCodes(TMarketInfo& sector, const TPriceCodes& codes, bool replace);

}  // namespace quotetable
