#pragma once

#include <memory>

#include "quotetable/model/CodeEntry.h"
#include "quotetable/model/TitleLayout.h"

namespace quotetable {

/// Ids of records that are no exchange markets.
constexpr int CommonSector = -1;     // the watch list too
constexpr int OrdinarySector = -2;   // left out of the copy and move menus
constexpr int ArbitrageSector = -3;  // "套利"

/// Names a market for as long as the model lives. Survives reloads; after a deletion it finds nothing.
enum class TMarketHandle : int { None = 0 };

/// What a grid reads and writes while it shows a market, once for the list and once for the tree.
struct TGridStore {
    TSubMarketMask SubMarketFlags;
    QString TitleModeName;  // the mode in use
    TTitleModes TitleModes;
    TPriceCode SelectedCode;
    int TopRow = 0;
    bool Modified = false;  // must be written to its file

    /// The mode in use, the first one when the name finds none. There is always one.
    TTitleLayout& CurrentLayout();
    int CurrentModeIndex() const;
};

/// A run of Codes that belongs to one category; its first code heads the category in the tree.
struct TRootMarket {
    int First = 0;
    bool Expanded = false;  // not stored
    int Count = 0;
};

/// The codes of a market by categories.
struct TMarketTypeInfo : TGridStore {
    bool Grouped = false;  // the market is shown as a tree
    std::vector<TRootMarket> RootMarkets;
    TPriceCodes Codes;  // of all categories one after the other
    TSubMarkets SubMarkets;
    TPriceCodes SubMarketCodes;
};

/// An exchange market or a sector of the user.
struct TMarketInfo : TGridStore {
    TMarketHandle Handle = TMarketHandle::None;  // given by the model
    QString Name;  // of a market "M" and its id while the exchange's own name is shown
    int Id = CommonSector;
    bool Visible = true;
    TSubMarkets SubMarkets;      // whole sub-markets that a sector contains
    TPriceCodes SubMarketCodes;  // their codes, rebuilt from the code tables
    /// A market's codes from the code tables, or a sector's own in the user's order. A sector also keeps the
    /// codes of markets whose table isn't loaded; BuildMarketRows leaves them out.
    TPriceCodes Codes;
    QString PanelTitle;  // empty: the built-in caption
    QString FileName;    // last read from or written to
    int CodeStamp = -1;  // of the code tables that the codes come from

    TMarketTypeInfo Types;

    bool IsSector() const { return Id < 0; }
    /// The store that a grid uses now: the tree's or the list's.
    TGridStore& CurrentLayoutStore() { return Types.Grouped ? static_cast<TGridStore&>(Types) : *this; }
};
using TMarkets = std::vector<std::unique_ptr<TMarketInfo>>;

}  // namespace quotetable
