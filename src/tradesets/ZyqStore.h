#pragma once

#include <QObject>

#include <memory>
#include <vector>

#include "trading/OrderLine.h"
#include "trading/PreOrders.h"

namespace tradesets {

/// What the forward contracts' pages keep on this machine, until the program ends.
class TZyqStore : public QObject {
    Q_OBJECT
public:
    struct TPreOrder {
        trading::TOrderLine Request;
        trading::TPreOrderList::TOrder Line;
    };
    /// To close a position; only noted.
    struct TStopOrder {
        QString Account;
        QString Code;
        QString Quantity;
        trading::EBuySell BuySell = trading::EBuySell::None;
        QString GainPrice, LossPrice;
        QString Mode = QStringLiteral("0");
        trading::TGainLossOrderList::TOrder Line = {};
    };

    /// Sent when the user says so.
    void AddPreOrder(const trading::TPlacedOrder& order);
    /// Nothing for a number without one.
    std::optional<TPreOrder> GetPreOrder(int number) const;
    /// Numbers of those of the account, in the order in which they were made.
    std::vector<int> PreOrdersOf(const QString& account, bool onlyWaiting) const;
    trading::TPreOrderList PreOrders;
    static const QString Waiting;

    void AddStopOrder(const TStopOrder& order);
    /// Of the account, in the order in which they were made.
    std::vector<TStopOrder> StopOrdersOf(const QString& account) const;

    /// Orders with a trigger, which nobody watches yet: the cells of their list, newest first.
    std::vector<QStringList> AutoOrders;

    /// What is lost when the program ends; empty when nothing is.
    QString GetEndWarning() const;

Q_SIGNALS:
    /// Whoever changes a list says so.
    void Changed();

private:
    trading::TGainLossOrderList stopOrders_;
};

}  // namespace tradesets
