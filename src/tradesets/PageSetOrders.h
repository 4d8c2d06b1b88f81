#pragma once

#include <QHash>
#include <QSet>

#include "tradesets/PageSetList.h"
#include "trading/OrderIdentity.h"
#include "trading/OrderTexts.h"

namespace tradesets {

/// Today's orders. The servers don't report changes by themselves, so this list is loaded all the time, more
/// often while an order is working. When it has changed, the other lists are refreshed. Both servers have the
/// same columns up to the dealt quantity.
class TPageSetOrders : public TPageSetList {
    Q_OBJECT
public:
    TPageSetOrders(TPageSetAccount& account, const QStringList& titles,
                   std::function<TPageSetAccount::TRequest()> ask);

    /// Hides orders that have ended in one of these states. Working orders are always shown.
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
    /// Asks the user, then cancels the order, if it is still the one that he chose.
    void Cancel(const trading::TOrderIdentity& chosen);
    void SetCancelled(const QString& orderNo);
    /// Writes into a row that the rest of its order was cancelled.
    void MarkCancelled(QStringList& cells) const;
    static bool IsSameOrder(const QStringList& a, const QStringList& b);
    bool HasEnded(const QStringList& cells) const;

    QSet<trading::EOrderState> hiddenStates_;
    QHash<QString, qint64>
        changed_;             // when rows were changed here, by order number; until a newer list comes
    QSet<QString> unlisted_;  // numbers of orders that were placed here and are in no list yet
    QHash<QString, int> cancelling_;  // requests of unanswered cancels, by order number
    int quietTimes_ = 0;              // timeouts in a row without a working order
};

}  // namespace tradesets
