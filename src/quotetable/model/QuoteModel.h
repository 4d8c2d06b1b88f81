#pragma once

#include <QTimer>

#include <functional>

#include "platform/IniFile.h"
#include "quotetable/model/CodeLinks.h"
#include "quotetable/model/MarketBook.h"
#include "quotetable/model/NoteBook.h"
#include "quotetable/model/PriceViewer.h"
#include "quotetable/model/TitleNames.h"
#include "quotetable/model/Totals.h"

namespace quotetable {

/// Switches of the settings file that all quote tables share.
struct TPriceReminders {
    bool NoDeletePrompt = false;     // no question before a sector is deleted
    bool NoWatchSortPrompt = false;  // kept for older installations
    bool MemoColumnLast = false;     // the note column stays last in every layout
    bool SubMarketMenu = false;      // the market menu offers sub-markets
    bool NoWatchList = false;        // "自选" is hidden
    bool NoArbitrage = false;        // "套利" is hidden
    std::vector<int> KeepTreeFresh;  // markets whose categories follow the sub-markets
};

/// The one model behind all quote tables: markets and sectors with their layouts, notes, links, units,
/// totals. Pages change the records in place, mark them modified and announce the change.
class TPriceGlobalData {
public:
    /// The model of this program, made by the first page that asks and gone with the last one that holds it.
    static std::shared_ptr<TPriceGlobalData> Share(datacenter::TMarketServices& services);

    explicit TPriceGlobalData(datacenter::TMarketServices& services);
    Q_DISABLE_COPY_MOVE(TPriceGlobalData)

    const TDataFacade& Data() const { return data_; }
    TMarketBook& Markets() { return markets_; }
    const TMarketBook& Markets() const { return markets_; }

    TTitleNames Titles;
    TCodeMemoBook CodeMemos;
    TCodeLinkBook CodeLinks;
    TPriceUnitDB PriceUnits;
    TColumnTotals Totals;
    TPriceReminders Reminders;

    /// User\商品报价配置.ini; the delivered one while the user has none.
    const QString& GetSettingsFile() const { return settingsFile_; }

    QString GetColumnCaption(int column, const TMarketInfo* market) const;
    /// Replaces the modes of a market by the list; the note column goes last when the user wants it there.
    void MergeTitleModes(TGridStore& store, const TTitleModes& modes);

    /// Once for each reload of the code tables, however many pages ask.
    void ReloadMarkets();

    /// All saves write only what changed. What can't be written is reported and stays to be saved.
    bool SaveAll();
    bool SaveModified();
    void SaveMarketsAndNotify();
    bool SaveReminders();
    /// Within a second, once for any number of changes. Every notice to the viewers asks for it.
    void SaveSoon();
    /// Looks that new quote tables begin with, in the settings file.
    bool SaveDefaults(const std::function<void(platform::TIniFile&)>& write);

    /// With its links and files; every viewer hears of it.
    bool DeleteUserSector(TMarketHandle sector);
    /// With its links and files; every viewer hears of it. False with a sentence for the user when refused.
    bool RenameMarket(TMarketHandle market, const QString& name, QString* error = nullptr);

    void RegisterViewer(IPriceViewer* viewer);
    void UnregisterViewer(IPriceViewer* viewer);
    bool HasSingleViewer() const { return viewers_.size() == 1; }
    /// The price group used last, and the last one among the main groups.
    IPriceViewer* GetActiveViewer() const { return activeViewer_; }
    IPriceViewer* GetActiveMainViewer() const { return activeMainViewer_; }
    void SetActiveViewer(IPriceViewer* viewer);
    /// To every viewer but the sender, in the order of registration.
    void NotifyViewers(const IPriceViewer* sender, TMarketHandle market, EPriceNotice notice);
    void RefreshViewersCode(const TPriceCode* code);

private:
    void LoadReminders();
    void LoadPriceUnits();
    template <typename TEdit>
    bool EditSettings(QString* error, TEdit edit);
    template <typename TCall>
    void ForEachViewer(TCall call);

    QTimer saveTimer_;
    TDataFacade data_;
    QString settingsFile_;
    TMarketBook markets_;
    std::vector<IPriceViewer*> viewers_;
    IPriceViewer* activeViewer_ = nullptr;
    IPriceViewer* activeMainViewer_ = nullptr;
};

}  // namespace quotetable
