#pragma once

#include <QTimer>

#include <functional>

#include "platform/IniFile.h"
#include "quotetable/model/CodeLinks.h"
#include "quotetable/model/MarketRegistry.h"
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

/// The model shared by all quote tables: markets and sectors with their layouts, notes, links, units and
/// totals. Pages change the records directly, set `Modified`, and call `NotifyViewers`.
class TPriceGlobalData {
public:
    /// The model of this program. It is created for the first page that needs it, and deleted with the last
    /// one.
    static std::shared_ptr<TPriceGlobalData> Share(datacenter::TMarketServices& services);

    explicit TPriceGlobalData(datacenter::TMarketServices& services);
    Q_DISABLE_COPY_MOVE(TPriceGlobalData)

    const TDataFacade& Data() const { return data_; }
    TMarketRegistry& Markets() { return markets_; }
    const TMarketRegistry& Markets() const { return markets_; }

    TTitleNames Titles;
    TCodeMemoBook CodeMemos;
    TCodeLinkBook CodeLinks;
    TPriceUnitDB PriceUnits;
    TColumnTotals Totals;
    TPriceReminders Reminders;

    /// Path of User\商品报价配置.ini, or of the delivered file if the user has none.
    const QString& GetSettingsFile() const { return settingsFile_; }

    QString GetColumnCaption(int column, const TMarketInfo* market) const;
    /// Replaces the layouts of a market, but keeps the order of those that it had. The note column goes last
    /// if the user has chosen that.
    void MergeTitleModes(TGridStore& store, const TTitleModes& modes);

    /// Updates the markets after the code tables were loaded again. Does nothing if another page has called
    /// it already.
    void ReloadMarkets();

    /// The following functions write only what has changed. What can't be written is reported, and written
    /// the next time.
    bool SaveAll();
    bool SaveModified();
    void SaveMarketsAndNotify();
    bool SaveReminders();
    /// Saves everything half a second later, once for all calls until then. Every notice to the viewers calls
    /// it.
    void SaveSoon();
    /// Writes the settings that new quote tables start with to the settings file.
    bool SaveDefaults(const std::function<void(platform::TIniFile&)>& write);

    /// Deletes a sector with its links and files, and notifies all viewers.
    bool DeleteUserSector(TMarketHandle sector);
    /// Renames a market with its links and files, and notifies all viewers. Returns false with a message for
    /// the user if the name can't be used.
    bool RenameMarket(TMarketHandle market, const QString& name, QString* error = nullptr);

    void RegisterViewer(IPriceViewer* viewer);
    void UnregisterViewer(IPriceViewer* viewer);
    bool HasSingleViewer() const { return viewers_.size() == 1; }
    /// The price group used last, and the main group used last.
    IPriceViewer* GetActiveViewer() const { return activeViewer_; }
    IPriceViewer* GetActiveMainViewer() const { return activeMainViewer_; }
    void SetActiveViewer(IPriceViewer* viewer);
    /// Notifies all viewers but the sender, in the order of registration.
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
    TMarketRegistry markets_;
    std::vector<IPriceViewer*> viewers_;
    IPriceViewer* activeViewer_ = nullptr;
    IPriceViewer* activeMainViewer_ = nullptr;
};

}  // namespace quotetable
