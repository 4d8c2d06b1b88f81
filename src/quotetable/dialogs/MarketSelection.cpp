#include "quotetable/dialogs/MarketSelection.h"

#include <QDirIterator>
#include <QFileInfo>

#include <algorithm>

#include "platform/Paths.h"
#include "quotetable/files/UserFiles.h"
#include "quotetable/model/MarketRows.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

QStringList SectorFiles(const QString& folder) {
    QStringList files;
    QDirIterator iterator(platform::ResolvePath(folder), {QStringLiteral("*.BK2")}, QDir::Files,
                          QDirIterator::Subdirectories);
    while (iterator.hasNext())
        files += iterator.next();
    files.sort();
    return files;
}

bool IsWatchList(const TMarketInfo& market) {
    return market.IsSector() && market.Name == PriceText(cDefaultCustomMarketName);
}

}  // namespace

QString SectorFolder(const TPriceGlobalData& model) {
    return model.Markets().GetFolder() + QStringLiteral("Custom/");
}

std::vector<TMarketChoice> BuildMarketSelection(const TPriceGlobalData& model, const QString& folder,
                                                bool withFiles, bool withMarkets) {
    const TMarketRegistry& registry = model.Markets();
    std::vector<TMarketChoice> choices;
    for (const auto& market : registry.GetMarkets()) {
        if (!market->IsSector() && !withMarkets) continue;
        choices.push_back({registry.GetMarketDisplayName(*market), market->Id, market->Visible, false,
                           market->FileName, market->Handle});
    }
    if (!withFiles) return choices;
    for (const QString& file : SectorFiles(folder)) {
        const QString name = QFileInfo(file).completeBaseName();
        if (!registry.FindMarketByName(name)) choices.push_back({name, CommonSector, false, false, file, {}});
    }
    return choices;
}

void ApplyMarketSelection(TPriceGlobalData& model, std::vector<TMarketChoice> choices) {
    const bool nothingTicked = std::none_of(choices.begin(), choices.end(),
                                            [](const TMarketChoice& choice) { return choice.Visible; });
    for (TMarketChoice& choice : choices) {
        if (nothingTicked && choice.Id == ArbitrageSector) choice.Visible = true;
        if (choice.Delete) {
            if (choice.Handle != TMarketHandle::None) {
                model.DeleteUserSector(choice.Handle);
            } else {
                QFile::remove(choice.Path);
            }
            continue;
        }
        TMarketInfo* market = model.Markets().Find(choice.Handle);
        if (!market && choice.Visible) market = model.Markets().FindMarketRecord(choice.Id, choice.Name);
        if (!market) continue;
        const bool visible = choice.Visible || IsWatchList(*market);
        market->Modified |= market->Visible != visible;
        market->Visible = visible;
    }
}

std::vector<TMarketChoice> ListSectorsInFolder(const QString& folder,
                                               const std::vector<TMarketChoice>& choices) {
    std::vector<TMarketChoice> found;
    for (const QString& file : SectorFiles(folder)) {
        const QString name = QFileInfo(file).completeBaseName();
        const auto choice = std::find_if(choices.begin(), choices.end(), [&](const TMarketChoice& candidate) {
            return candidate.Id < 0 && candidate.Name.compare(name, Qt::CaseInsensitive) == 0;
        });
        if (choice != choices.end()) found.push_back(*choice);
    }
    return found;
}

std::vector<TSectorCopy> CopyUserSectors(const TPriceGlobalData& model) {
    std::vector<TSectorCopy> copies;
    for (const auto& market : model.Markets().GetMarkets()) {
        if (market->IsSector() && market->Id != ArbitrageSector)
            copies.push_back({market->Name, market->SubMarkets, market->SubMarketCodes, market->Codes,
                              market->Handle, false});
    }
    return copies;
}

void ApplyUserSectors(TPriceGlobalData& model, const std::vector<TSectorCopy>& copies) {
    for (const TSectorCopy& copy : copies) {
        if (!copy.Edited) continue;
        TMarketInfo* market = copy.Handle == TMarketHandle::None ? model.Markets().AddSector(copy.Name)
                                                                 : model.Markets().Find(copy.Handle);
        if (market) SetSectorCodes(*market, copy.SubMarkets, copy.SubMarketCodes, copy.Codes);
    }
}

}  // namespace quotetable
