#include "tradesets/ZyqStore.h"

namespace tradesets {

namespace {
/// Fields of a pre-order.
enum EField : int { Code = 1, Amount, Price, BuySell, OpenClose, Account = 7, Mode = 9 };
}  // namespace

const QString TZyqStore::Waiting = QStringLiteral("待提交");

void TZyqStore::AddPreOrder(const trading::TPlacedOrder& order) {
    PreOrders.Add(QStringList{QStringLiteral("1"),
                              order.Code,
                              QString::number(order.Quantity),
                              order.Price,
                              QString::number(int(order.BuySell)),
                              QString::number(int(order.OpenClose)),
                              {},
                              order.Account,
                              {},
                              QStringLiteral("0")}
                      .join(u'|'));
    Q_EMIT Changed();
}

std::optional<TZyqStore::TPreOrder> TZyqStore::GetPreOrder(int number) const {
    const auto line = PreOrders.Get(number);
    if (!line) return std::nullopt;
    const QStringList fields = line->Text.split(u'|');
    TPreOrder order{{}, fields.value(Mode), *line};
    order.Order.Account = fields.value(Account);
    order.Order.Code = fields.value(Code);
    order.Order.BuySell = trading::EBuySell(fields.value(BuySell).toInt());
    order.Order.OpenClose = trading::EOpenClose(fields.value(OpenClose).toInt());
    order.Order.Price = fields.value(Price);
    order.Order.Quantity = fields.value(Amount).toInt();
    return order;
}

std::vector<int> TZyqStore::PreOrdersOf(const QString& account, bool onlyWaiting) const {
    std::vector<int> numbers;
    for (int number = 0; number < PreOrders.Lines().size(); ++number) {
        const TPreOrder order = *GetPreOrder(number);
        if (order.Order.Account == account && (!onlyWaiting || order.Line.State == Waiting))
            numbers.push_back(number);
    }
    return numbers;
}

QString TZyqStore::GetEndWarning() const {
    int waiting = 0;
    for (int number = 0; number < PreOrders.Lines().size(); ++number)
        waiting += PreOrders.Get(number)->State == Waiting;
    QStringList lost;
    if (waiting > 0) lost += QStringLiteral("%1张预埋单").arg(waiting);
    if (!AutoOrders.empty()) lost += QStringLiteral("%1张自动单").arg(AutoOrders.size());
    if (const qsizetype stops = GainLossOrders.Lines().size(); stops > 0)
        lost += QStringLiteral("%1张止盈止损单").arg(stops);
    return lost.isEmpty() ? QString()
                          : QStringLiteral("远期交易还有%1没有发出，退出后不再保留。").arg(lost.join(u'和'));
}

}  // namespace tradesets
