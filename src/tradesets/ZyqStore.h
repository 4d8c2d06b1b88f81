#pragma once

#include <QObject>

#include <memory>
#include <vector>

#include "trading/OrderLine.h"
#include "trading/PreOrders.h"

namespace tradesets {

/// Orders that the forward contracts' pages keep on this computer until the program ends.
class TZyqStore : public QObject {
    Q_OBJECT
public:
    /// A stop order that would close a position. It is only stored, and never sent.
    struct TStopOrder {
        QString Account;
        QString Code;
        QString Quantity;
        trading::EBuySell BuySell = trading::EBuySell::None;
        QString GainPrice, LossPrice;
        QString Mode = QStringLiteral("0");
        trading::TGainLossOrderList::TOrder Line = {};
    };

    /// Adds an order that the user can send later.
    void AddPreOrder(const trading::TPlacedOrder& order);
    trading::TPreOrderList PreOrders;

    void AddStopOrder(const TStopOrder& order);
    /// The account's stop orders, the oldest first.
    std::vector<TStopOrder> StopOrdersOf(const QString& account) const;

    /// Orders with a trigger, as the cells of their list, the newest first. They are only stored: no trigger
    /// is watched yet.
    std::vector<QStringList> AutoOrders;

    /// A sentence on what is lost when the program ends; empty if nothing is.
    QString GetEndWarning() const;

Q_SIGNALS:
    /// To be emitted by whoever changes a list.
    void Changed();

private:
    trading::TGainLossOrderList stopOrders_;
};

}  // namespace tradesets
