#pragma once

#include <QSet>

#include "tradesets/SetList.h"

namespace tradesets {

/// Today's orders. Both servers list the same cells up to the dealt quantity.
class TSetOrders : public TSetList {
    Q_OBJECT
public:
    TSetOrders(TSetAccount& account, const QStringList& titles, std::function<TSetAccount::TRequest()> ask);

protected:
    bool Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) override;

private:
    enum ECell : int { State, OrderNo, Code, BuySell, OpenClose, Price, Quantity };

    void AddPlaced(const trading::TPlacedOrder& order);
    /// Asks the user and cancels the order of that row, as the list had it when he chose it.
    void Cancel(const QStringList& cells);
    /// Or tells him why it can't be cancelled.
    bool CanCancel(const QString& orderNo) const;
    void SetCancelled(const QString& orderNo);
    static bool Waits(const QStringList& cells);

    qint64 changedAt_ = 0;      // a list that was asked for before doesn't know it
    QSet<QString> cancelling_;  // the server hasn't answered yet
    QTimer watch_;              // the servers don't tell of deals
};

}  // namespace tradesets
