#include "trading/auto/OrderQueue.h"

#include <QPointer>

namespace trading {

namespace {
constexpr int MaxSending = 16;
constexpr qint64 PriceLife = 10000;  // an order that has waited so long would go out at an old price
}  // namespace

void TOrderQueue::Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) {
    waiting_.push_back({order, std::move(done), TCounterHub::Now()});
    // Whoever sends has more to do before the answer.
    QMetaObject::invokeMethod(this, &TOrderQueue::SendNext, Qt::QueuedConnection);
}

void TOrderQueue::SendNext() {
    if (waiting_.empty() || sending_ >= MaxSending) return;
    const TWaiting next = std::move(waiting_.front());
    waiting_.pop_front();
    const auto account = session_.AccountNames().indexOf(next.Order.Account);
    QString refusal;
    if (account < 0)
        refusal = QStringLiteral("帐户“%1”没有登录").arg(next.Order.Account);
    else if (session_.Accounts()[size_t(account)].IsLost)
        refusal = QStringLiteral("帐户“%1”的登录已经失效，请重新登录").arg(next.Order.Account);
    if (TCounterHub::Now() > next.Since + PriceLife) refusal = QStringLiteral("柜台太慢，价格已经过时。");
    if (!refusal.isEmpty()) {
        next.Done({false, refusal, EFate::NotSent});
        QMetaObject::invokeMethod(this, &TOrderQueue::SendNext, Qt::QueuedConnection);
        return;
    }
    ++sending_;
    session_.Hub().Post(
        session_.Type(),
        [common = *session_.Accounts()[size_t(account)].Common, order = next.Order] {
            return common.PlaceOrder(order.Code, order.Quantity, order.Price, order.BuySell, order.OpenClose);
        },
        [receiver = QPointer(this), done = next.Done](const TTradeAnswer& answer) {
            if (!receiver) return;
            --receiver->sending_;
            // Without a login or out of hours the counter placed nothing: the order may go when that is over.
            TTradeAnswer told = answer;
            if (!told.Ok && told.Fate == EFate::Answered &&
                (IsLoginRefused(told.Text) || IsRefusedForTime(told.Text)))
                told.Fate = EFate::NotSent;
            done(told);
            receiver->SendNext();
        });
}

}  // namespace trading
