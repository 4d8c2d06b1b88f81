#pragma once

#include <QSet>

#include <utility>

#include "tradedesk/ListPage.h"
#include "trading/OrderLedger.h"

namespace tradewin {

/// Today's orders of all accounts, kept up to date by the counters' reports.
class TOrderPage : public tradedesk::TListPage {
    Q_OBJECT
public:
    explicit TOrderPage(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

    void AddPlacedOrder(const trading::TPlacedOrder& order);
    void ApplyReport(const trading::TCounterEvent& event);
    /// The selected order; nullopt if there is none.
    std::optional<trading::TOrderIdentity> GetSelected();
    /// Asks the user and cancels the order, if that is still possible after the answer.
    void Cancel(const trading::TOrderIdentity& chosen);

protected:
    bool Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) override;
    void ShowRows() override;

private:
    void TakeAccounts();
    void SendCancel(const trading::TOrderIdentity& order, const QString& name);

    tradedesk::ITradeDesk& desk_;
    const trading::TTradeHours hours_;
    QTimer show_;
    trading::TOrderLedger orders_;
    QSet<std::pair<QString, QString>> cancelling_;  // account and number of orders with an unanswered cancel
};

}  // namespace tradewin
