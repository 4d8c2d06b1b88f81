#pragma once

#include "quotetable/model/QuoteModel.h"

/// What the dialogs that choose and edit sectors work on, and how their result reaches the model.
namespace quotetable {

/// A market of the model, or a sector file that the model doesn't hold.
struct TMarketChoice {
    QString Name;  // display name
    int Id = CommonSector;
    bool Visible = false;
    bool Delete = false;
    QString Path;
    TMarketHandle Handle = TMarketHandle::None;
};

/// Where the files of sectors lie.
QString SectorFolder(const TPriceGlobalData& model);
/// `withFiles` adds the sector files of the folder that aren't loaded, `withMarkets` the exchange markets.
std::vector<TMarketChoice> BuildMarketSelection(const TPriceGlobalData& model, const QString& folder,
                                                bool withFiles, bool withMarkets);
/// Deletes, loads, shows and hides. "自选" stays visible; when nothing is ticked, "套利" does too.
void ApplyMarketSelection(TPriceGlobalData& model, std::vector<TMarketChoice> choices);
/// The sectors among the choices whose files lie in the folder or below, in the order of the files.
std::vector<TMarketChoice> ListSectorsInFolder(const QString& folder,
                                               const std::vector<TMarketChoice>& choices);

/// The editor's copy of a sector.
struct TSectorCopy {
    QString Name;
    TSubMarkets SubMarkets;
    TPriceCodes SubMarketCodes;
    TPriceCodes Codes;
    TMarketHandle Handle = TMarketHandle::None;  // none: a new sector
    bool Edited = false;
};
/// Every sector but "套利".
std::vector<TSectorCopy> CopyUserSectors(const TPriceGlobalData& model);
/// New sectors are made, edited ones take the copies' codes.
void ApplyUserSectors(TPriceGlobalData& model, const std::vector<TSectorCopy>& copies);

}  // namespace quotetable
