#include "quotetable/model/QuoteModel.h"

#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "foundation/Log.h"
#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "quotetable/files/UserFiles.h"
#include "quotetable/model/CodeLists.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

const QString KeepTreeFreshSection = QStringLiteral("KeepTreeFresh");
const QString KeepTreeFreshKey = QStringLiteral("M");

QString UserFile(const QString& name) {
    return platform::GetUserFolder() + name;
}

QString TotalsFile() {
    return UserFile(QStringLiteral("DataTotalOption.conf"));
}

QString ArbitrageTitleFile() {
    return platform::GetPrivateFolder() + QStringLiteral("MarketTitle.dat");
}

/// The switches that the settings file holds as 1 and 0.
struct TSwitch {
    EPriceText Section;
    EPriceText Key;
    bool TPriceReminders::*Value;
};
constexpr std::array<TSwitch, 4> Switches{{
    {cPromptSection, cNotNeedPromptBeforeDeleteMarketId, &TPriceReminders::NoDeletePrompt},
    {cPromptSection, cIsMemoColumnAlwaysStayLastId, &TPriceReminders::MemoColumnLast},
    {cPromptSection, cNotNeedPromptIfCustomMarketColumnSortingId, &TPriceReminders::NoWatchSortPrompt},
    {cMarketSetMenuSection, cCreateSubMarketMenu, &TPriceReminders::SubMarketMenu},
}};

QString OwnSettingsFile() {
    return platform::ResolvePath(UserFile(PriceText(cMarketIniFileName)));
}

bool Report(bool ok, const QString& error) {
    if (!ok) foundation::ReportUnsaved(error);
    return ok;
}

}  // namespace

std::shared_ptr<TPriceGlobalData> TPriceGlobalData::Share(datacenter::TMarketServices& services) {
    static std::weak_ptr<TPriceGlobalData> shared;
    std::shared_ptr<TPriceGlobalData> model = shared.lock();
    if (!model) {
        model = std::make_shared<TPriceGlobalData>(services);
        shared = model;
    }
    return model;
}

TPriceGlobalData::TPriceGlobalData(datacenter::TMarketServices& services)
    : data_(services), markets_(data_, UserFile(QStringLiteral("market/"))) {
    saveTimer_.setSingleShot(true);
    saveTimer_.callOnTimeout([this] { SaveAll(); });
    EnsureUserMarketFolder();
    settingsFile_ = FindUserFile(OwnSettingsFile());
    if (settingsFile_.isEmpty()) settingsFile_ = OwnSettingsFile();
    EnsureNotShowCodesFile();
    Titles.InitTitleNames(data_);
    Titles.LoadArbitrageTitles(ArbitrageTitleFile());
    LoadReminders();
    CodeMemos.Load(UserFile(PriceText(cCodeMemoFileName)), data_);
    CodeLinks.Load(UserFile(PriceText(cCodeLinkFileName)), data_);
    markets_.SetKeepTreeFresh(Reminders.KeepTreeFresh);
    markets_.Refresh();
    Totals.Load(TotalsFile(), Titles.GetTitleNames());
    LoadPriceUnits();
}

QString TPriceGlobalData::GetColumnCaption(int column, const TMarketInfo* market) const {
    return Titles.GetColumnCaption(column, market, data_);
}

void TPriceGlobalData::MergeTitleModes(TGridStore& store, const TTitleModes& modes) {
    TTitleModes merged;
    for (const TTitleMode& old : store.TitleModes) {
        const int place = FindTitleMode(old.Name, modes);
        if (place >= 0) merged.push_back(modes[place]);
    }
    for (const TTitleMode& mode : modes) {
        if (FindTitleMode(mode.Name, merged) < 0) merged.push_back(mode);
    }
    if (merged.empty()) return;
    if (Reminders.MemoColumnLast) {
        for (TTitleMode& mode : merged)
            MoveMemoColumnLast(mode.Layout);
    }
    store.TitleModes = std::move(merged);
    if (FindTitleMode(store.TitleModeName, store.TitleModes) < 0)
        store.TitleModeName = store.TitleModes.front().Name;
    store.Modified = true;
}

void TPriceGlobalData::ReloadMarkets() {
    if (!markets_.Refresh()) return;
    CodeLinks.RefreshCodes(data_);
    CodeMemos.RefreshNoteCodes(data_);
    PriceUnits.RefreshRateCodes(data_);
}

bool TPriceGlobalData::SaveAll() {
    bool ok = SaveModified();
    QString error;
    ok &= Report(Totals.Save(TotalsFile(), Titles.GetTitleNames(), &error), error);
    ok &= Report(Titles.SaveArbitrageTitles(ArbitrageTitleFile(), &error), error);
    return ok;
}

bool TPriceGlobalData::SaveModified() {
    bool ok = SaveReminders();
    QString error;
    for (const auto& market : markets_.GetMarkets())
        ok &= Report(markets_.SaveMarket(*market, &error), error);
    ok &= Report(CodeMemos.Save(UserFile(PriceText(cCodeMemoFileName)), &error), error);
    ok &= Report(CodeLinks.Save(UserFile(PriceText(cCodeLinkFileName)), &error), error);
    return ok;
}

void TPriceGlobalData::SaveMarketsAndNotify() {
    SaveModified();
    NotifyViewers(nullptr, TMarketHandle::None, EPriceNotice::MarketList);
}

/// Edits the settings file, and writes it only if that has changed it.
template <typename TEdit>
bool TPriceGlobalData::EditSettings(QString* error, TEdit edit) {
    platform::TIniFile file(settingsFile_);
    const QByteArray before = file.ToBytes();
    edit(file);
    if (file.ToBytes() == before) return true;
    const QString own = OwnSettingsFile();
    const bool ok = settingsFile_ == own ? file.Save(error) : file.SaveAs(own, error);
    if (ok) settingsFile_ = own;
    return ok;
}

void TPriceGlobalData::LoadReminders() {
    const platform::TIniFile file(settingsFile_);
    for (const TSwitch& item : Switches)
        Reminders.*item.Value = file.ReadBool(PriceText(item.Section), PriceText(item.Key));
    const QString noWatchList = PriceText(cNotNeedDefaultCustomMarket);
    Reminders.NoWatchList = file.ReadBool(noWatchList, PriceText(cDefaultCustomMarketName));
    Reminders.NoArbitrage =
        file.ReadBool(PriceText(cNotNeedDefaultCustomMarketTL), PriceText(cDefaultTLMarketName));
    Reminders.KeepTreeFresh =
        TextToInts(file.ReadString(KeepTreeFreshSection, KeepTreeFreshKey), QLatin1Char(','));
    if (file.SectionExists(noWatchList)) return;
    EditSettings(nullptr, [&](platform::TIniFile& edited) {
        edited.WriteInteger(noWatchList, PriceText(cDefaultCustomMarketName), 0);
    });
}

bool TPriceGlobalData::SaveReminders() {
    markets_.SetKeepTreeFresh(Reminders.KeepTreeFresh);
    // Only older installations read the list of sectors.
    const QStringList sectors{PriceText(cDefaultCustomMarketName), PriceText(cDefaultTLMarketName)};
    QStringList markets;
    for (const int id : Reminders.KeepTreeFresh)
        markets += QString::number(id);
    QString error;
    bool ok = EditSettings(&error, [&](platform::TIniFile& file) {
        for (const TSwitch& item : Switches)
            file.WriteInteger(PriceText(item.Section), PriceText(item.Key), Reminders.*item.Value);
        file.WriteString(KeepTreeFreshSection, KeepTreeFreshKey, markets.join(QLatin1Char(',')));
        file.WriteString(PriceText(cMarketListSection), PriceText(cMarketListId),
                         sectors.join(QLatin1Char(',')));
    });
    ok = Report(ok, error);
    const QByteArray lines = platform::ToGbk(sectors.join(QStringLiteral("\r\n")) + QStringLiteral("\r\n"));
    return Report(UpdateUserFile(UserFile(PriceText(cMarketListId1)), lines, &error), error) && ok;
}

void TPriceGlobalData::SaveSoon() {
    constexpr int delay = 500;
    if (!saveTimer_.isActive()) saveTimer_.start(delay);
}

bool TPriceGlobalData::SaveDefaults(const std::function<void(platform::TIniFile&)>& write) {
    QString error;
    return Report(EditSettings(&error, write), error);
}

void TPriceGlobalData::LoadPriceUnits() {
    const QString shared = platform::AppPath(QStringLiteral("data/baseinfo/0003.dat"));
    const bool hasShared = foundation::GetFileTimeAndSize(shared);
    QString error;
    if (PriceUnits.Load(hasShared ? shared : UserFile(QStringLiteral("CodePriceExt.XML")), data_, &error))
        return;
    foundation::WriteLog(error);
    foundation::GetDialogs().ShowMessage(error);
}

bool TPriceGlobalData::DeleteUserSector(TMarketHandle sector) {
    const TMarketInfo* market = markets_.Find(sector);
    if (!market) return false;
    const QString name = market->Name;
    const int id = market->Id;
    if (!markets_.DeleteSector(sector)) return false;
    CodeLinks.RenameSectorInLinks(name, id, QString(), CommonSector);
    SaveMarketsAndNotify();
    return true;
}

bool TPriceGlobalData::RenameMarket(TMarketHandle handle, const QString& name, QString* error) {
    TMarketInfo* market = markets_.Find(handle);
    if (!market) return false;
    const QString before = markets_.GetMarketDisplayName(*market);
    if (!markets_.Rename(*market, name, error)) return false;
    CodeLinks.RenameSectorInLinks(before, market->Id, markets_.GetMarketDisplayName(*market), market->Id);
    NotifyViewers(nullptr, handle, EPriceNotice::Renamed);
    return true;
}

void TPriceGlobalData::RegisterViewer(IPriceViewer* viewer) {
    viewers_.push_back(viewer);
}

void TPriceGlobalData::UnregisterViewer(IPriceViewer* viewer) {
    std::erase(viewers_, viewer);
    if (activeViewer_ == viewer) activeViewer_ = viewers_.empty() ? nullptr : viewers_.back();
    if (activeMainViewer_ == viewer) {
        const auto main = std::find_if(viewers_.rbegin(), viewers_.rend(),
                                       [](IPriceViewer* candidate) { return candidate->IsMainViewer(); });
        activeMainViewer_ = main == viewers_.rend() ? nullptr : *main;
    }
}

void TPriceGlobalData::SetActiveViewer(IPriceViewer* viewer) {
    activeViewer_ = viewer;
    if (viewer->IsMainViewer()) activeMainViewer_ = viewer;
}

template <typename TCall>
void TPriceGlobalData::ForEachViewer(TCall call) {
    // A call may delete viewers or add new ones.
    const std::vector<IPriceViewer*> viewers = viewers_;
    for (IPriceViewer* viewer : viewers) {
        if (std::find(viewers_.begin(), viewers_.end(), viewer) != viewers_.end()) call(viewer);
    }
}

void TPriceGlobalData::NotifyViewers(const IPriceViewer* sender, TMarketHandle market, EPriceNotice notice) {
    SaveSoon();
    ForEachViewer([&](IPriceViewer* viewer) {
        if (viewer != sender) viewer->Notify(market, notice);
    });
}

void TPriceGlobalData::RefreshViewersCode(const TPriceCode* code) {
    SaveSoon();
    ForEachViewer([&](IPriceViewer* viewer) { viewer->RefreshVisibleCodes(code); });
}

}  // namespace quotetable
