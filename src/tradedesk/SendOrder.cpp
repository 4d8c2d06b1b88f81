#include "tradedesk/SendOrder.h"

#include "foundation/Dialogs.h"
#include "trading/OrderReport.h"
#include "trading/OrderTexts.h"

namespace tradedesk {

namespace {

QString AccountName(const QString& account, const QString& server) {
    return server.isEmpty() ? account : QStringLiteral("%1（%2）").arg(account, server);
}

}  // namespace

QString ConfirmOrderText(const trading::TPlacedOrder& order, const QString& server) {
    return QStringLiteral(
               "你要提交的委托单: \r\n帐户: %1\r\n合约: %2\r\n买卖: %3\r\n开平: %4\r\n价格: %5\r\n"
               "数量: %6\r\n\r\n确定发出委托?")
        .arg(AccountName(order.Account, server), order.Code, trading::BuySellText(order.BuySell),
             trading::OpenCloseText(order.OpenClose), order.Price, QString::number(order.Quantity));
}

QString OrderText(const trading::TPlacedOrder& order) {
    return QStringLiteral("委托 %1 %2%3 价格%4 数量%5")
        .arg(order.Code, trading::BuySellText(order.BuySell), trading::OpenCloseText(order.OpenClose),
             order.Price, QString::number(order.Quantity));
}

QString GetResultText(const trading::TTradeAnswer& answer, const QString& what, const QString& page) {
    if (answer.Fate != trading::EFate::Unknown && !answer.Text.trimmed().isEmpty())
        return answer.Text.endsWith(u'|') ? answer.Text.chopped(1) : answer.Text;  // a separator at the end
    return QStringLiteral(
               "%1已经发出，但没有收到柜台的完整答复，不知道柜台是否已经受理。\r\n"
               "请先刷新“%2”核对，不要马上重复操作。")
        .arg(what, page);
}

QString NamedResult(const QString& what, const QString& result) {
    return result.startsWith(what) ? result : what + QStringLiteral("\r\n\r\n") + result;
}

QString NamedResult(const trading::TPlacedOrder& order, const QString& result, const QString& server) {
    return QStringLiteral("帐户%1\r\n").arg(AccountName(order.Account, server)) +
           NamedResult(OrderText(order), result);
}

void TellResult(bool hasWorked, const QString& text) {
    using foundation::EMessageKind;
    foundation::GetDialogs().Tell(text, hasWorked ? EMessageKind::Passing : EMessageKind::Urgent);
}

void SendOrder(ITradeDesk& desk, int account, trading::TPlacedOrder order,
               std::function<void(const TSentOrder&)> done) {
    trading::TTradeSession& session = desk.GetSession();
    const trading::TTradeAccount& owner = session.Accounts()[size_t(account)];
    order.Account = owner.Name;
    const auto take = [&desk, order, done = std::move(done)](const trading::TTradeAnswer& answer) {
        const QString name = OrderText(order);
        TSentOrder sent{order, answer, GetResultText(answer, name)};
        if (answer.Ok) {
            sent.Order.OrderNo = trading::ExtractOrderNo(desk.GetSession().Type(), answer.Text);
            desk.AddPlacedOrder(sent.Order);
        } else if (answer.Fate != trading::EFate::NotSent) {
            if (answer.Fate == trading::EFate::Unknown) desk.GetSession().Hub().NoteLost(order);
            desk.AskOrders();  // the counter may have the order all the same
        }
        Q_EMIT desk.GetSession().Hub().Answered(order, answer);
        desk.AddLog(sent.Text.startsWith(name)
                        ? order.Account + u'-' + sent.Text
                        : QStringLiteral("%1-%2: %3").arg(order.Account, name, sent.Text));
        // Queued, as `done` may wait for the user, and order reports are held back until this call ends.
        if (done)
            QMetaObject::invokeMethod(
                &desk.Quotes(), [done, sent] { done(sent); }, Qt::QueuedConnection);
    };
    Q_EMIT session.Hub().Sending(order);
    session.Hub().Post(
        session.Type(),
        [common = *owner.Common, order] {
            return common.PlaceOrder(order.Code, order.Quantity, order.Price, order.BuySell, order.OpenClose);
        },
        take);
}

}  // namespace tradedesk
