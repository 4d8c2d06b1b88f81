#pragma once

#include "quotetable/model/QuoteModel.h"

/// The data that dialogs for choosing and editing sectors work with, and functions that apply the result to
/// the model.
namespace quotetable {

/// A market of the model, or the file of a sector that isn't loaded.
struct TMarketChoice {
    QString Name;  // display name
    int Id = CommonSector;
    bool Visible = false;
    bool Delete = false;
    QString Path;
    TMarketHandle Handle = TMarketHandle::None;
};

/// The folder with the files of the sectors.
QString SectorFolder(const TPriceGlobalData& model);
/// `withFiles` adds the sector files of the folder that aren't loaded, `withMarkets` the exchange markets.
std::vector<TMarketChoice> BuildMarketSelection(const TPriceGlobalData& model, const QString& folder,
                                                bool withFiles, bool withMarkets);
/// Deletes, loads, shows and hides markets as chosen. "自选" always stays visible, and so does "套利" if
/// nothing is ticked.
void ApplyMarketSelection(TPriceGlobalData& model, std::vector<TMarketChoice> choices);
/// The sectors among `choices` whose files are in the folder or its subfolders, in the order of the files.
std::vector<TMarketChoice> ListSectorsInFolder(const QString& folder,
                                               const std::vector<TMarketChoice>& choices);

/// A copy of a sector for the editor.
struct TSectorCopy {
    QString Name;
    TSubMarkets SubMarkets;
    TPriceCodes SubMarketCodes;
    TPriceCodes Codes;
    TMarketHandle Handle = TMarketHandle::None;  // none: a new sector
    bool Edited = false;
};
/// Copies all sectors but "套利".
std::vector<TSectorCopy> CopyUserSectors(const TPriceGlobalData& model);
/// Creates new sectors, and stores the codes of edited ones.
void ApplyUserSectors(TPriceGlobalData& model, const std::vector<TSectorCopy>& copies);

}  // namespace quotetable
