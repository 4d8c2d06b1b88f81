#pragma once

#include <QSet>

#include "tradedesk/ListPage.h"
#include "trading/OrderList.h"

namespace tradewin {

/// Today's orders of all accounts, kept up to date by the counters' reports.
class TOrderPage : public tradedesk::TListPage {
    Q_OBJECT
public:
    explicit TOrderPage(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

    void AddPlacedOrder(const trading::TPlacedOrder& order);
    void ApplyReport(const trading::TCounterEvent& event);
    /// Asks the user and cancels the order of that row, as the list had it when he chose it.
    void Cancel(const QStringList& cells);

protected:
    bool Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) override;
    void ShowRows() override;

private:
    /// The order of that row as it stands now; nullptr when it isn't listed any more.
    const trading::TOrderList::TRow* Find(const QStringList& cells) const;
    void SendCancel(const trading::TOrderList::TRow& order, const QString& name);

    tradedesk::ITradeDesk& desk_;
    trading::TOrderList orders_;
    QTimer show_;
    QSet<QString> cancelling_;  // the counter hasn't answered yet
};

}  // namespace tradewin
