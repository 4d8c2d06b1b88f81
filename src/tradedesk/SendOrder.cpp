#include "tradedesk/SendOrder.h"

#include "trading/OrderTexts.h"

namespace tradedesk {

QString ConfirmOrderText(const trading::TPlacedOrder& order) {
    return QStringLiteral(
               "你要提交的委托单: \r\n合约: %1\r\n买卖: %2\r\n开平: %3\r\n价格: %4\r\n数量: %5\r\n\r\n"
               "确定发出委托?")
        .arg(order.Code, trading::BuySellText(order.BuySell), trading::OpenCloseText(order.OpenClose),
             order.Price, QString::number(order.Quantity));
}

QString GetResultText(const trading::TTradeAnswer& answer, const QString& what) {
    if (answer.Fate != trading::EFate::Unknown && !answer.Text.trimmed().isEmpty()) return answer.Text;
    return QStringLiteral(
               "%1已经发出，但没有收到柜台的完整答复，不知道柜台是否已经受理。\r\n"
               "请先刷新“委托查询”核对，不要马上重复操作。")
        .arg(what);
}

QString SendOrder(ITradeDesk& desk, int account, trading::TPlacedOrder order) {
    const trading::TTradeAccount& owner = desk.GetSession().Accounts()[account];
    order.Account = owner.Name;
    const trading::TTradeAnswer answer =
        owner.Common->PlaceOrder(order.Code, order.Quantity, order.Price, order.BuySell, order.OpenClose);
    if (answer.Ok) {
        order.OrderNo = trading::ExtractOrderNo(owner.Common->GetType(), answer.Text);
        desk.AddPlacedOrder(order);
    }
    const QString result = GetResultText(answer, QStringLiteral("委托"));
    desk.AddLog(QStringLiteral("%1-委托 %2 %3%4 价格%5 数量%6: %7")
                    .arg(order.Account, order.Code, trading::BuySellText(order.BuySell),
                         trading::OpenCloseText(order.OpenClose), order.Price,
                         QString::number(order.Quantity), result));
    return result;
}

}  // namespace tradedesk
