#pragma once

#include "feeds/DayFeed.h"
#include "intraday/board/TickBoard.h"
#include "intraday/chart/SlotGraphic.h"
#include "intraday/tick/TickChart.h"
#include "pages/LiveWatch.h"
#include "pages/PageInterfaces.h"

class QMenu;

namespace intraday {

using TTickGraphic = TGraphicOf<TTickChart>;

/// Which price the tick charts of the program draw.
enum class ETickPrice { Last = 0, Bid = 1, Ask = 2 };

/// The page "闪电图": the newest trades of a code, one by one.
class TTickPanel2 : public QWidget, public pages::TPageComponent, public pages::ICodeReset {
public:
    explicit TTickPanel2(datacenter::TMarketServices& services, QWidget* parent = nullptr);

    QList<datacenter::TQuoteCode> GetCodes() override;
    void SetCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode GetCode() override { return code_; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;
    void OnHisData(const datacenter::THisEventParam& answer) override;
    void LoadSettings(QDomElement node) override;
    void Reload() override { SetCode(code_); }
    void SaveSettings(QDomElement node) override;
    void SetStyle(const QString& style) override;
    QString GetStyleFile() override { return styleFile_; }
    void SetActive(bool active) override;
    void SetUseSelfCode(bool on) override;
    bool GetUseSelfCode() override { return chart_.Chart.OwnCode; }

    void CodeReset(const datacenter::TQuoteCode& code) override;

    TTickGraphic& Graphic() { return chart_; }
    void FillMenu(QMenu& menu);
    /// Chooses the price for all tick charts.
    void ShowPrice(ETickPrice price);
    /// Shows one of the lower panes, by the text of its menu item.
    void ShowLower(const QString& item);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void MakePanes();
    void ConnectChart();
    /// Updates lines and chart after a change of the ticks from `from` on.
    void Update(int from);
    void ShowCursorTick(int slot);
    void UpdateTimeShift();
    void WriteTitle();
    /// Leaves room for the value window, so that it covers nothing.
    void KeepRoom();

    datacenter::TMarketServices& services_;
    TTickGraphic chart_;
    TTickDispForm board_;
    pages::TLiveWatch live_;
    feeds::TDayFeed ticks_;
    std::vector<std::unique_ptr<TDailySubGraphic>> panes_;  // price pane, and those to show below it
    QStringList lowerItems_;                                // menu texts of the lower panes that are offered
    datacenter::TQuoteCode code_;
    bool localTime_ = true;
    QString styleFile_;
};

}  // namespace intraday
