#pragma once

#include "details/DealRows.h"
#include "details/KLineFeed.h"
#include "details/MinuteFeed.h"
#include "details/OwnerDrawGrid.h"
#include "dialogs/FormVSkin.h"

class QComboBox;
class QLabel;
class QSpinBox;
class QTabWidget;

namespace platform {
class TIniFile;
}

namespace details {

/// The window with all data of a code: every trade and every minute of the trading day, and as many bars as
/// the user wants, to be sorted, compared and exported.
class TFrmDetailData : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TFrmDetailData(datacenter::TMarketServices& services);

    /// Shows the window with the tab of that kind and loads it.
    void ShowCode(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind, int multiplier);
    void SetPriceColors(const datacenter::TStockColors& colors);
    void TakeAnswer(const datacenter::THisEventParam& answer);

    /// Of the active tab.
    TOwnerDrawGrid& Grid();
    void Download();
    /// The grid as it is sorted, one line a row, fields parted by commas; GBK.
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
        datacenter::THisRequest Request;
        std::vector<foundation::TSec1900> DaysLeft;  // still to be asked for
    };

    void BuildTab(TTab& tab, const platform::TIniFile& file, const char* prefix, const char* title,
                  const char* menuText, const TTableColumns& columns, QWidget* top);
    QWidget* BuildBarChoice();
    void Ask(TTab& tab);
    void TakeDeals(const datacenter::THisData& data);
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

    std::vector<pages::TDeal> deals_;
    std::vector<TMinuteRow> minutes_;
    std::vector<datacenter::TKLineBar> bars_;
    datacenter::TDataID period_;  // of the bars
    const TDealRows dealRows_;
    const TMinuteRows minuteRows_;
    const TBarRows barRows_;
};

}  // namespace details
