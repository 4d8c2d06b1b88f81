#pragma once

#include <memory>

#include "quotetable/model/CodeEntry.h"
#include "quotetable/model/TitleLayout.h"

namespace quotetable {

/// Ids of sectors. Those of exchange markets are 0 or more.
constexpr int CommonSector = -1;     // also the watch list, "自选"
constexpr int OrdinarySector = -2;   // not offered in the copy and move menus
constexpr int ArbitrageSector = -3;  // "套利"

/// Identifies a market as long as the model exists, also when the markets are loaded again. For a deleted
/// market, `TMarketRegistry::Find` returns nullptr.
enum class TMarketHandle : int { None = 0 };

/// How a market is displayed. Each market has one of these for the list and one for the tree.
struct TGridStore {
    TSubMarketMask SubMarketFlags;
    QString TitleModeName;  // name of the layout in use
    TTitleModes TitleModes;
    TPriceCode SelectedCode;
    int TopRow = 0;
    bool Modified = false;  // must be written to its file

    /// The layout in use, or the first one if none has that name. There is always one.
    TTitleLayout& CurrentLayout();
    int CurrentModeIndex() const;
};

/// A category: a range of `Codes`, the first of which is its head in the tree.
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
    QString Name;  // for an exchange market "M" and its id, unless the user has renamed it
    int Id = CommonSector;
    bool Visible = true;
    TSubMarkets SubMarkets;      // whole sub-markets that a sector contains
    TPriceCodes SubMarketCodes;  // their codes, rebuilt from the code tables
    /// A market's codes from the code tables, or a sector's own in the user's order. A sector also keeps
    /// codes that the present tables lack, as they may return; BuildMarketRows leaves them out.
    TPriceCodes Codes;
    QString PanelTitle;  // empty: the built-in caption
    QString FileName;    // last read from or written to
    int CodeStamp = -1;  // generation of the code tables that the codes come from

    TMarketTypeInfo Types;

    bool IsSector() const { return Id < 0; }
    /// The display settings in use: those of the tree or of the list.
    TGridStore& CurrentLayoutStore() { return Types.Grouped ? static_cast<TGridStore&>(Types) : *this; }
};
using TMarkets = std::vector<std::unique_ptr<TMarketInfo>>;

}  // namespace quotetable
