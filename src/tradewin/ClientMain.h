#pragma once

#include <QListWidget>
#include <QPointer>
#include <QTabWidget>

#include "pages/PageInterfaces.h"
#include "tradewin/TradeDesk.h"

class QPushButton;

namespace tradewin {

class TCounterPages;
class TfrmUsualTrans;

/// The trading window in the bottom panel of the main window: accounts, pages, order windows and the log of
/// what was done.
class TfrmClient : public QWidget, public pages::TPageComponent, public ITradeDesk {
    Q_OBJECT
public:
    TfrmClient(datacenter::TMarketServices& services, QWidget* parent = nullptr);
    ~TfrmClient() override;

    /// After the panel was shown: asks for the first account.
    void ShowTradePanel();

    trading::TTradeSession& GetSession() override { return session_; }
    datacenter::TMarketServices& GetServices() override { return services_; }
    void AddLog(const QString& text) override;
    void ShowFailure(const QString& text) override;
    void SetCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode QuoteCodeOfTradeCode(const QString& tradeCode) const override;
    void AddPlacedOrder(const trading::TPlacedOrder& order) override;

    QList<datacenter::TQuoteCode> GetCodes() override { return {code_}; }
    datacenter::TQuoteCode GetCode() override { return code_; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;

Q_SIGNALS:
    void HideWanted();

private:
    QWidget* MakeToolBar();
    void OnAdapterEvent(const trading::TCounterEvent& event);
    void LoginAccount();
    TfrmUsualTrans* OpenOrderWindow();

    datacenter::TMarketServices& services_;
    trading::TTradeSession session_;
    datacenter::TQuoteCode code_;
    QPointer<TfrmUsualTrans> orderWindow_;

    QTabWidget* PageControl1;
    TCounterPages* TabSheetUT;
    QListWidget* lstLog;
};

}  // namespace tradewin
