#pragma once

#include "details/BarRows.h"
#include "details/DealRows.h"
#include "details/MinuteRows.h"
#include "details/OwnerDrawGrid.h"
#include "dialogs/FormVSkin.h"
#include "feeds/DealFeed.h"

class QComboBox;
class QLabel;
class QSpinBox;
class QTabWidget;

namespace platform {
class TIniFile;
}

namespace details {

/// The window with all data of a code: every trade and minute of the trading day, and as many bars as the
/// user wants. They can be sorted and exported.
class TFrmDetailData : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TFrmDetailData(datacenter::TMarketServices& services);

    /// Shows the window with the tab of that kind and loads it.
    void ShowCode(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind, int multiplier);
    void SetPriceColors(const datacenter::TStockColors& colors);
    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    void QuotesUpdated();

    /// The grid of the active tab.
    TOwnerDrawGrid& Grid();
    void Download();
    /// The grid's rows as they are sorted, as comma-separated lines in GBK.
    QByteArray ExportText(const TOwnerDrawGrid& grid) const;

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    enum class EState { Idle, Loading, Loaded };
    struct TTab {
        const char* Prefix;  // of its keys in the settings file
        TOwnerDrawGrid* Grid = nullptr;
        QLabel* Hint = nullptr;
        EState State = EState::Idle;
        datacenter::TDataID Asked;
    };

    void BuildTab(TTab& tab, const platform::TIniFile& file, const char* prefix, const char* title,
                  const char* menuText, const TTableColumns& columns, QWidget* top);
    QWidget* BuildBarChoice();
    void ShowRows(TTab& tab, const ITableRows& rows);
    void TakeBars(const datacenter::THisData& data);
    void RefreshHint(const TTab& tab);
    void ChangeLook(TTab& tab, const QString& title);
    void Export(TTab& tab);
    void SaveSizes();

    datacenter::TMarketServices& services_;
    datacenter::TQuoteCode code_;
    pages::TDealTexts texts_;
    QTabWidget* pages_;
    TTab tabs_[3];
    QComboBox* barKind_;
    QSpinBox* multiplier_;
    QSpinBox* count_;

    // The data as downloaded. Later quotes don't change it.
    feeds::TDealFeed deals_;
    feeds::TDayFeed minutes_;
    feeds::THistoryQuestion barsAsked_;
    std::vector<datacenter::TKLineBar> bars_;
    datacenter::TDataID period_;  // of the bars
    int barsWanted_ = 0;          // bars of the period that the user has asked for
    const TDealRows dealRows_;
    TMinuteRows minuteRows_;
    const TBarRows barRows_;
};

}  // namespace details
