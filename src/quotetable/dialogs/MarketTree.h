#pragma once

#include "quotetable/model/MarketRegistry.h"

/// Makes trees and lists of markets, sectors and codes for dialogs. They are plain data without widgets.
namespace quotetable {

/// The data of a tree node: a market, a sub-market, a sector, or a single code.
struct TMarketProperty {
    QString Name;
    int MarketId = CommonSector;  // AllMarkets for the root
    int SubMarketId = AllSubMarkets;
    TSubMarkets SubMarkets;  // of a sector, with their codes in the next list
    TPriceCodes SubMarketCodes;
    TPriceCodes Codes;
    bool IsCode = false;
};
constexpr int AllMarkets = -2;

enum class EMarketNode {
    Property,  // has data
    Folder,    // of sector files
    StandardMarkets,
    Sectors,
    CommonSectors,
};

struct TMarketNode {
    QString Text;
    EMarketNode Kind = EMarketNode::Property;
    TMarketProperty Data;
    std::vector<TMarketNode> Children;
};

/// Every market in use with its sub-markets and, as leaves, its codes.
std::vector<TMarketNode> BuildMarketTree(const TMarketRegistry& registry, const TDataFacade& data);
/// The node "标准市场" with all codes. Below it are the markets with their sub-markets, and the user's
/// spreads.
TMarketNode BuildStandardMarketTree(const TMarketRegistry& registry, const TDataFacade& data);

/// The sectors in a folder's files, then its sub-folders. Files that can't be read are left out.
std::vector<TMarketNode> ListSectorFolder(const QString& folder, const TDataFacade& data);
/// The fixed nodes of the selection dialogs, one of them with the folders of sectors.
std::vector<TMarketNode> BuildSectorFolderTree(const QString& folder, bool withStandardMarkets);

/// The categories of a market: the first code of each, with the others below it.
std::vector<TMarketNode> BuildTypeMarketTree(const TMarketTypeInfo& types, const TDataFacade& data);

struct TCodeLine {
    QString Text;     // "???" if the code tables don't have the code
    TPriceCode Code;  // empty if `Text` is "???"
};
/// Lines for the codes of a node whose code, name or initials contain the filter, in any letter case.
std::vector<TCodeLine> ListCodesOfProperty(const TMarketProperty& property, const QString& filter,
                                           const TDataFacade& data);

}  // namespace quotetable
