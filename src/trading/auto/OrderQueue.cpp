#include "trading/auto/OrderQueue.h"

#include <QPointer>

#include <algorithm>

namespace trading {

namespace {
constexpr int MaxSending = 16;
constexpr qint64 PriceLife = 10000;  // ms; the price of an order that has waited longer is outdated
}  // namespace

void TOrderQueue::Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) {
    waiting_.push_back({order, std::move(done), TCounterHub::Now()});
    // Queued, as the caller isn't ready for the answer yet.
    QMetaObject::invokeMethod(this, &TOrderQueue::SendNext, Qt::QueuedConnection);
}

QString TOrderQueue::GetRefusal(const QString& account) const {
    const auto place = std::ranges::find(session_.Accounts(), account, &TTradeAccount::Name);
    if (place == session_.Accounts().end()) return QStringLiteral("帐户“%1”没有登录").arg(account);
    return place->IsLost ? QStringLiteral("帐户“%1”的登录已经失效，请重新登录").arg(account) : QString();
}

void TOrderQueue::Cancel(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) {
    if (!GetRefusal(order.Account).isEmpty()) return;
    const auto account = std::ranges::find(session_.Accounts(), order.Account, &TTradeAccount::Name);
    session_.Hub().Post(
        session_.Type(),
        [common = *account->Common, order] {
            return common.CancelOrder(QStringLiteral("A"), order.BuySell, order.OpenClose, order.OrderNo);
        },
        [receiver = QPointer(this), done = std::move(done)](const TTradeAnswer& answer) {
            if (receiver) done(answer);
        });
}

void TOrderQueue::SendNext() {
    if (waiting_.empty() || sending_ >= MaxSending) return;
    const TWaiting next = std::move(waiting_.front());
    waiting_.pop_front();
    const auto account = session_.AccountNames().indexOf(next.Order.Account);
    QString refusal = GetRefusal(next.Order.Account);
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
            TTradeAnswer told = answer;
            told.Fate = FateOfOrder(answer);
            done(told);
            receiver->SendNext();
        });
}

}  // namespace trading
