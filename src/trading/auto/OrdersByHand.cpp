#include "trading/auto/OrdersByHand.h"

#include <algorithm>

namespace trading {

namespace {
/// Milliseconds in which an order is dealt if it meets its price at once. Later it rests.
constexpr qint64 DealWait = 900;
}  // namespace

void TOrdersByHand::NoteSending(const TPlacedOrder& order, qint64 clock) {
    std::erase_if(orders_, [this](const TUnderWay& earlier) { return IsSettled(earlier); });
    orders_.push_back({order, clock});
}

void TOrdersByHand::TakeAnswer(const TPlacedOrder& order, const TTradeAnswer& answer, qint64 clock,
                               const QDateTime& now) {
    const auto sent = std::ranges::find_if(orders_, [&order](const TUnderWay& underWay) {
        return underWay.AnsweredAt == 0 && underWay.Order == order;
    });
    if (sent == orders_.end()) return;
    if (!answer.Ok && answer.Fate != EFate::Unknown && !answer.Text.trimmed().isEmpty()) {
        orders_.erase(sent);
        return;
    }
    sent->AnsweredAt = clock;
    TPlacedOrder placed = order;
    placed.OrderNo = answer.OrderNos.value(0);
    if (answer.Ok && !placed.OrderNo.isEmpty()) sent->Known = ledger_.Claim(placed, sent->SentAt, clock, now);
}

bool TOrdersByHand::IsListed(const QString& account, qint64 time) const {
    return ledger_.ListedAt(account) >= time + DealWait;
}

bool TOrdersByHand::IsSettled(const TUnderWay& order) const {
    return order.AnsweredAt > 0 && (IsListed(order.Order.Account, order.AnsweredAt) ||
                                    (order.Known != TLedgerId::None && ledger_.Get(order.Known).HasEnded()));
}

bool TOrdersByHand::AreClosing(const QString& account, const QString& code, EBuySell side) const {
    const qint64 dealtAt = ledger_.UncountedAt(account, code, Opposite(side));
    if (dealtAt > 0 && !IsListed(account, dealtAt)) return true;
    return std::ranges::any_of(orders_, [&](const TUnderWay& underWay) {
        const TPlacedOrder& order = underWay.Order;
        return order.OpenClose != EOpenClose::Open && order.Account == account && order.Code == code &&
               order.BuySell == Opposite(side) && !IsSettled(underWay);
    });
}

}  // namespace trading
