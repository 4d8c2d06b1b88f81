#include "quotetable/model/MarketRegistry.h"

#include <QFile>
#include <QFileInfo>

#include <algorithm>

#include "foundation/Files.h"
#include "platform/Paths.h"
#include "quotetable/files/UserFiles.h"
#include "quotetable/model/Categories.h"
#include "quotetable/model/CodeLists.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

constexpr int FirstOptionMarket = 200;
constexpr QLatin1String MarketExtension(".BK2");
constexpr QLatin1String TypeExtension(".Type");

/// The name of an exchange market's file, and of its record if the user hasn't renamed it.
QString MarketFileBase(int id) {
    return QStringLiteral("M%1").arg(id);
}

TTitleMode DefaultTitleMode(int id) {
    const QString columns = id == ArbitrageSector
                                ? QStringLiteral("0,4,5,6,7,8,9,10,11,13,14,16,18,20,22,24,26,28,30")
                                : QStringLiteral("0,37,9,14,15,17,16,10,11,13,5,7,8,6,4,38");
    return {PriceText(cDefaultTitleModeName), *TextToTitleLayout(columns)};
}

void InitGridStore(TGridStore& store, int id) {
    const TTitleMode mode = DefaultTitleMode(id);
    store.TitleModeName = mode.Name;
    store.TitleModes = {mode};
    store.SubMarketFlags.set();
}

/// Names of sectors are file names too, so letter case makes no difference.
bool IsSameName(const QString& a, const QString& b) {
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

bool IsSameFile(const QString& a, const QString& b) {
    return QFileInfo(a).canonicalFilePath() == QFileInfo(b).canonicalFilePath();
}

/// Loads a market from the user's file, or else from the delivered one. It will be saved to the user's file.
std::unique_ptr<TMarketInfo> LoadOwnFile(const QString& path, const TDataFacade& data, QString* error) {
    const QString source = FindUserFile(path);
    std::unique_ptr<TMarketInfo> market = source.isEmpty() ? nullptr : LoadMarketFile(source, data, error);
    if (market) market->FileName = platform::ResolvePath(path);
    return market;
}

}  // namespace

bool IsUserSector(const TMarketInfo& market) {
    return market.IsSector() && market.Id != ArbitrageSector &&
           market.Name != PriceText(cDefaultCustomMarketName) &&
           market.Name != PriceText(cDefaultTLMarketName);
}

TMarketRegistry::TMarketRegistry(const TDataFacade& data, QString folder)
    : data_(data), folder_(std::move(folder)) {}

TMarketInfo* TMarketRegistry::Find(TMarketHandle handle) const {
    const auto found = std::find_if(markets_.begin(), markets_.end(),
                                    [&](const auto& market) { return market->Handle == handle; });
    return found == markets_.end() ? nullptr : found->get();
}

TMarketInfo* TMarketRegistry::FindMarketByName(const QString& displayName) const {
    const auto found = std::find_if(markets_.begin(), markets_.end(), [&](const auto& market) {
        return IsSameName(GetMarketDisplayName(*market), displayName);
    });
    return found == markets_.end() ? nullptr : found->get();
}

TMarketInfo* TMarketRegistry::FindMarketById(int id) const {
    const auto found =
        std::find_if(markets_.begin(), markets_.end(), [&](const auto& market) { return market->Id == id; });
    return found == markets_.end() ? nullptr : found->get();
}

TMarketInfo* TMarketRegistry::FindMarketRecord(int id, const QString& name) {
    if (id >= 0) {
        if (TMarketInfo* market = FindMarketById(id)) return market;
        return data_.Codes().IsMarketUsed(id) ? Add(LoadExchangeMarket(id)) : nullptr;
    }
    const auto found = std::find_if(markets_.begin(), markets_.end(), [&](const auto& market) {
        return market->IsSector() && IsSameName(market->Name, name);
    });
    if (found != markets_.end()) return found->get();
    std::unique_ptr<TMarketInfo> sector = IsValidSectorName(name) ? LoadSector(name, id) : nullptr;
    return sector ? Add(std::move(sector)) : nullptr;
}

QString TMarketRegistry::GetMarketDisplayName(const TMarketInfo& market) const {
    const bool isOwnName =
        market.IsSector() || (!market.Name.isEmpty() && market.Name != MarketFileBase(market.Id));
    return isOwnName ? market.Name : data_.Codes().GetMarketName(market.Id);
}

bool TMarketRegistry::Refresh() {
    const std::pair now{data_.Codes().GetTables().GetGeneration(), data_.Codes().GetMarkets().GetStamp()};
    if (!markets_.empty() && now == refreshedAt_) return false;
    refreshedAt_ = now;
    SaveModified();

    TMarkets old = std::move(markets_);
    markets_.clear();
    const auto take = [&](auto isWanted) -> std::unique_ptr<TMarketInfo> {
        const auto found = std::find_if(old.begin(), old.end(), isWanted);
        if (found == old.end()) return nullptr;
        std::unique_ptr<TMarketInfo> market = std::move(*found);
        old.erase(found);
        return market;
    };
    const auto takeOrLoad = [&](auto isWanted, auto load) {
        if (std::unique_ptr<TMarketInfo> market = take(isWanted)) {
            markets_.push_back(std::move(market));
        } else {
            Add(load());
        }
    };
    for (const auto& [name, id] : {std::pair{PriceText(cDefaultCustomMarketName), CommonSector},
                                   std::pair{PriceText(cDefaultTLMarketName), ArbitrageSector}}) {
        takeOrLoad([&](const auto& market) { return market->IsSector() && market->Name == name; },
                   [&] {
                       std::unique_ptr<TMarketInfo> sector = LoadSector(name, id);
                       return sector ? std::move(sector) : InitMarketInfo(name, id);
                   });
        markets_.back()->Name = name;
        markets_.back()->Id = id;
        markets_.back()->Visible = true;
    }
    for (const int id : data_.GetListedMarkets())
        takeOrLoad([&](const auto& market) { return market->Id == id; },
                   [&] { return LoadExchangeMarket(id); });
    while (std::unique_ptr<TMarketInfo> sector = take([](const auto& market) { return market->IsSector(); }))
        markets_.push_back(std::move(sector));

    for (const auto& market : markets_)
        RecheckMarketCodes(*market);
    return true;
}

void TMarketRegistry::RecheckMarketCodes(TMarketInfo& market) {
    if (market.CodeStamp == data_.Codes().GetTables().GetGeneration()) return;
    if (RefreshMarketCodes(market, data_)) market.Modified = true;
    RefreshCategories(market);
}

TMarketInfo* TMarketRegistry::Add(std::unique_ptr<TMarketInfo> market) {
    market->Handle = TMarketHandle(++lastHandle_);
    LoadCategories(*market);
    RefreshCategories(*market);
    return markets_.emplace_back(std::move(market)).get();
}

std::unique_ptr<TMarketInfo> TMarketRegistry::InitMarketInfo(const QString& name, int id) const {
    auto market = std::make_unique<TMarketInfo>();
    market->Name = name;
    market->Id = id;
    InitGridStore(*market, id);
    market->Modified = true;
    RefreshMarketCodes(*market, data_);
    return market;
}

std::unique_ptr<TMarketInfo> TMarketRegistry::LoadSector(const QString& name, int id) const {
    QString path = FindFileInTree(folder_, name + MarketExtension);
    if (path.isEmpty()) path = folder_ + QStringLiteral("Custom/") + name + MarketExtension;
    QString error;
    std::unique_ptr<TMarketInfo> sector = LoadOwnFile(path, data_, &error);
    if (!sector) {
        if (error.isEmpty()) return nullptr;
        foundation::KeepDamagedFile(path, error);
        return InitMarketInfo(name, id);
    }
    if (!sector->IsSector()) sector->Id = id;
    // A file that was copied still has the name of the original sector.
    const QString fileName = QFileInfo(path).completeBaseName();
    if (!IsSameName(sector->Name, fileName)) sector->Name = fileName;
    return sector;
}

std::unique_ptr<TMarketInfo> TMarketRegistry::LoadExchangeMarket(int id) const {
    const QString base = MarketFileBase(id);
    const QString path = folder_ + QStringLiteral("Fixed/") + base + MarketExtension;
    QString error;
    std::unique_ptr<TMarketInfo> market = LoadOwnFile(path, data_, &error);
    if (!error.isEmpty()) foundation::KeepDamagedFile(path, error);
    if (!market) market = InitMarketInfo(base, id);
    if (market->Id != id) {
        market->Id = id;
        market->Name = base;
        RefreshMarketCodes(*market, data_);
    }
    market->Visible = false;
    return market;
}

void TMarketRegistry::LoadCategories(TMarketInfo& market) const {
    InitGridStore(market.Types, market.Id);
    const QString path = FindFileInTree(folder_, market.Name + TypeExtension);
    if (path.isEmpty()) return;
    bool ok = false;
    const QByteArray bytes = platform::ReadWholeFile(path, &ok);
    if (!ok) return;
    TMarketTypeInfo types;
    const TMarketFileResult result = ReadMarketTypeFile(bytes, path, types);
    if (result.Ok) {
        market.Types = std::move(types);
    } else {
        foundation::KeepDamagedFile(path, result.Error);
    }
}

void TMarketRegistry::RefreshCategories(TMarketInfo& market) {
    market.Types.SubMarketCodes = GetSubMarketCodes(market.Types.SubMarkets, data_);
    const bool isFirst = market.Types.RootMarkets.empty();
    const bool grouped = market.Types.Grouped;
    VerifyCategories(market.Types, data_);
    const bool isFresh =
        std::find(keepTreeFresh_.begin(), keepTreeFresh_.end(), market.Id) != keepTreeFresh_.end();
    if ((!isFresh && market.Id < FirstOptionMarket) || market.Codes.empty()) return;
    RebuildCategories(market);
    if (!isFirst) market.Types.Grouped = grouped;
}

bool TMarketRegistry::RebuildCategories(TMarketInfo& market) {
    return market.Id >= FirstOptionMarket ? BuildOptionCategories(market)
                                          : BuildSubMarketCategories(market, data_);
}

QString TMarketRegistry::NewSectorName() const {
    int number = 0;
    while (!IsNewSectorName(FormatPriceText(cNewMarketName, number)))
        ++number;
    return FormatPriceText(cNewMarketName, number);
}

bool TMarketRegistry::IsNewSectorName(const QString& name, QString* error) const {
    if (!IsValidSectorName(name, error)) return false;
    if (!FindMarketByName(name) && FindFileInTree(folder_, name + MarketExtension).isEmpty()) return true;
    if (error) *error = FormatPriceText(cMarketExistsPrompt, name);
    return false;
}

TMarketInfo* TMarketRegistry::AddSector(const QString& name, const TTitleModes& modes, QString* error) {
    const QString trimmed = name.trimmed();
    if (!IsNewSectorName(trimmed, error)) return nullptr;
    std::unique_ptr<TMarketInfo> sector = InitMarketInfo(trimmed, CommonSector);
    if (!modes.empty()) {
        sector->TitleModes = modes;
        sector->TitleModeName = modes.front().Name;
    }
    return Add(std::move(sector));
}

bool TMarketRegistry::DeleteSector(TMarketHandle handle) {
    const auto found = std::find_if(markets_.begin(), markets_.end(),
                                    [&](const auto& market) { return market->Handle == handle; });
    if (found == markets_.end() || !IsUserSector(**found)) return false;
    for (const QLatin1String extension : {MarketExtension, TypeExtension}) {
        const QString file = FindFileInTree(folder_, (*found)->Name + extension);
        if (!file.isEmpty()) QFile::remove(file);
    }
    markets_.erase(found);
    return true;
}

bool TMarketRegistry::Rename(TMarketInfo& market, const QString& name, QString* error) {
    const QString trimmed = name.trimmed();
    if (trimmed == GetMarketDisplayName(market)) return true;
    QString newName = trimmed;
    if (!market.IsSector() && trimmed == data_.Codes().GetMarketName(market.Id)) {
        newName = MarketFileBase(market.Id);
    } else if (!IsNewSectorName(trimmed, error)) {
        return false;
    }
    const QString typeFile = FindFileInTree(folder_, market.Name + TypeExtension);
    const QString oldName = std::exchange(market.Name, newName);
    market.Modified = true;
    market.Types.Modified |= !typeFile.isEmpty();
    if (!SaveMarket(market, error)) {
        market.Name = oldName;
        market.Modified = true;
        return false;
    }
    if (!typeFile.isEmpty()) QFile::remove(typeFile);
    return true;
}

QString TMarketRegistry::MarketFilePath(const TMarketInfo& market) const {
    if (!market.IsSector())
        return folder_ + QStringLiteral("Fixed/") + MarketFileBase(market.Id) + MarketExtension;
    const QString name = market.Name + MarketExtension;
    const QString found = FindFileInTree(folder_, name);
    if (!found.isEmpty()) return found;
    // A renamed sector stays in its folder, and a new one goes to "Custom".
    return market.FileName.isEmpty() ? folder_ + QStringLiteral("Custom/") + name
                                     : QFileInfo(market.FileName).path() + QLatin1Char('/') + name;
}

QString TMarketRegistry::TypeFilePath(const QString& name) const {
    const QString found = FindFileInTree(folder_, name + TypeExtension);
    return found.isEmpty() ? folder_ + QStringLiteral("CodeType/") + name + TypeExtension : found;
}

bool TMarketRegistry::SaveMarket(TMarketInfo& market, QString* error) {
    if (market.Modified) {
        const QString path = platform::ResolvePath(MarketFilePath(market));
        if (!platform::WriteFileSafely(path, WriteMarketFile(market), error)) return false;
        if (QFile::exists(market.FileName) && !IsSameFile(market.FileName, path))
            QFile::remove(market.FileName);
        market.FileName = path;
        market.Modified = false;
    }
    if (market.Types.Modified) {
        VerifyCategories(market.Types, data_);
        const QString path = TypeFilePath(market.Name);
        if (!platform::WriteFileSafely(path, WriteMarketTypeFile(market), error)) return false;
        market.Types.Modified = false;
    }
    return true;
}

bool TMarketRegistry::SaveModified() {
    bool ok = true;
    for (const auto& market : markets_)
        ok &= SaveMarket(*market);
    return ok;
}

}  // namespace quotetable
