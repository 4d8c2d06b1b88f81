#pragma once

#include <QHash>
#include <QSet>

#include "tradesets/SetList.h"
#include "trading/OrderIdentity.h"
#include "trading/OrderTexts.h"

namespace tradesets {

/// Today's orders. Both servers list the same cells up to the dealt quantity, and tell nothing by themselves:
/// the list is asked for all the time, often while an order lives, and what is new in it brings the other
/// lists up to date.
class TSetOrders : public TSetList {
    Q_OBJECT
public:
    TSetOrders(TSetAccount& account, const QStringList& titles, std::function<TSetAccount::TRequest()> ask);

    /// Orders that have ended in one of these states are not shown; one that lives always is.
    void Hide(const QSet<trading::EOrderState>& states);

Q_SIGNALS:
    void HiddenChanged(int orders);

protected:
    bool Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) override;
    void ShowRows() override;
    void AskNowAndThen() override;

private:
    enum ECell : int { State, OrderNo, Code, BuySell, OpenClose, Price, Quantity, Dealt };

    void AddPlaced(const trading::TPlacedOrder& order);
    trading::TOrderIdentity GetIdentity(const QStringList& cells) const;
    /// Asks the user and cancels it, if it is still the one that he chose.
    void Cancel(const trading::TOrderIdentity& chosen);
    void SetCancelled(const QString& orderNo);
    bool HasEnded(const QStringList& cells) const;

    QSet<trading::EOrderState> hiddenStates_;
    qint64 changedAt_ = 0;            // a list that was asked for before doesn't know it
    QSet<QString> unlisted_;          // placed here, and in no list since
    QHash<QString, int> cancelling_;  // the requests that the server hasn't answered yet
    int quietTimes_ = 0;              // in a row without an order that lives
};

}  // namespace tradesets
