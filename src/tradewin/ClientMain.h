#pragma once

#include <QListWidget>
#include <QPointer>
#include <QTabWidget>
#include <QTimer>

#include "pages/PageInterfaces.h"
#include "tradedesk/DeskRegistry.h"
#include "tradedesk/TradeDesk.h"

class QBoxLayout;
class QToolButton;

namespace tradewin {

class TCounterPages;
class TfrmUsualTrans;

/// The trading window in the bottom panel: accounts, pages, order windows and the operation log.
class TfrmClient : public QWidget,
                   public pages::TPageComponent,
                   public pages::IPriceManagerPage,
                   public tradedesk::ITradeDesk {
    Q_OBJECT
public:
    TfrmClient(datacenter::TMarketServices& services, const tradedesk::TDeskRegistry& registry = {},
               QWidget* parent = nullptr);
    ~TfrmClient() override;

    /// To be called when the panel is shown: opens the login window if there is no account yet.
    void ShowTradePanel();

    trading::TTradeSession& GetSession() override { return session_; }
    datacenter::TMarketServices& GetServices() override { return services_; }
    void AddLog(const QString& text) override;
    void ShowFailure(const QString& text) override;
    void Watch(QObject* owner, const QList<datacenter::TQuoteCode>& codes) override;
    tradedesk::TDeskQuotes& Quotes() override { return quotes_; }
    datacenter::TQuoteCode QuoteCodeOfTradeCode(const QString& tradeCode) const override;
    void AddPlacedOrder(const trading::TPlacedOrder& order) override;
    void AskOrders() override;
    void AddService(std::unique_ptr<QObject> service) override;
    void AddPages(const QString& caption, QWidget* pages) override;
    QWidget* AddTool(QAction* tool) override;
    void ShowOrderWindow(tradedesk::TOrderForm* window) override;
    void AddEndWarning(QObject* owner, std::function<QString()> warning) override;
    QWidget* GetWindow() override { return window(); }
    /// What the user should know before he ends the program, a line each; see `AddEndWarning`.
    QString GetEndWarning() const;

    QList<datacenter::TQuoteCode> GetCodes() override;
    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;
    void ReloadMarkets() override {
        session_.AskCodes();  // new contracts come to the counter, too
        Q_EMIT quotes_.TablesReloaded();
    }

Q_SIGNALS:
    void HideWanted();

private:
    QWidget* MakeToolBar();
    void OnAdapterEvent(const trading::TCounterEvent& event);
    void LoginAccount();
    TfrmUsualTrans* OpenOrderWindow();
    void RefreshShownPages();
    void CollectWatchedCodes();
    void ShowNewLines();

    datacenter::TMarketServices& services_;
    trading::TTradeSession session_;
    tradedesk::TDeskQuotes quotes_;
    QHash<QObject*, QList<datacenter::TQuoteCode>> watched_;  // by owner
    QSet<datacenter::TQuoteCode> watchedCodes_;
    std::vector<std::pair<QPointer<QObject>, std::function<QString()>>> endWarnings_;
    std::vector<std::unique_ptr<QObject>> joined_;
    // Two, so that a typed order is still there after a position was closed.
    QPointer<QWidget> orderWindow_, closingWindow_;  // as they are shown
    QPointer<QWidget> usual_;                        // the counter's order window

    QBoxLayout* tools_ = nullptr;
    QTabWidget* PageControl1;
    TCounterPages* TabSheetUT;
    QListWidget* lstLog;
    QToolButton* btnShowLog;
    QStringList newLines_;  // not yet shown
    QTimer showLog_;
};

}  // namespace tradewin
