#include "tradesets/ZyqStore.h"

namespace tradesets {

namespace {

/// Fields of a stop order.
enum EField : int {
    CodeField = 1,
    QuantityField,
    GainPriceField,
    LossPriceField,
    BuySellField,
    AccountField = 7,
    ModeField = 9
};

}  // namespace

void TZyqStore::AddPreOrder(const trading::TPlacedOrder& order) {
    PreOrders.Add(trading::TOrderLine{order}.ToFields().join(u'|'));
    Q_EMIT Changed();
}

void TZyqStore::AddStopOrder(const TStopOrder& order) {
    const auto number = [](auto value) { return QString::number(int(value)); };
    const QStringList fields{QStringLiteral("1"),
                             order.Code,
                             order.Quantity,
                             order.GainPrice,
                             order.LossPrice,
                             number(order.BuySell),
                             number(trading::EOpenClose::Close),
                             order.Account,
                             {},
                             order.Mode,
                             {}};
    stopOrders_.Add(fields.join(u'|'));
    Q_EMIT Changed();
}

std::vector<TZyqStore::TStopOrder> TZyqStore::StopOrdersOf(const QString& account) const {
    std::vector<TStopOrder> orders;
    for (int number = 0; number < stopOrders_.Lines().size(); ++number) {
        const auto line = *stopOrders_.Get(number);
        const QStringList fields = line.Text.split(u'|');
        if (fields.value(AccountField) == account)
            orders.push_back({account, fields.value(CodeField), fields.value(QuantityField),
                              trading::EBuySell(fields.value(BuySellField).toInt()),
                              fields.value(GainPriceField), fields.value(LossPriceField),
                              fields.value(ModeField), line});
    }
    return orders;
}

QString TZyqStore::GetEndWarning() const {
    int waiting = 0;
    for (int number = 0; number < PreOrders.Lines().size(); ++number)
        waiting += PreOrders.IsWaiting(number);
    QStringList lost;
    if (waiting > 0) lost += QStringLiteral("%1张预埋单").arg(waiting);
    if (!AutoOrders.empty()) lost += QStringLiteral("%1张自动单").arg(AutoOrders.size());
    if (const qsizetype stops = stopOrders_.Lines().size(); stops > 0)
        lost += QStringLiteral("%1张止盈止损单").arg(stops);
    return lost.isEmpty() ? QString()
                          : QStringLiteral("远期交易还有%1没有发出，退出后不再保留。").arg(lost.join(u'和'));
}

}  // namespace tradesets
