#include "standin/counter/CounterStops.h"

#include <algorithm>

namespace standin {

QString TCounterStops::Add(const TCounterBook& book, TCounterStop stop) {
    if (!book.FindCode(stop.Code)) return QStringLiteral("没有该合约");
    if (stop.BuySell < 1 || stop.BuySell > 2) return QStringLiteral("买卖不正确");
    if (stop.Gain <= 0 || stop.Loss <= 0 || stop.Gain == stop.Loss) return QStringLiteral("价格不正确");
    if (stop.Quantity <= 0) return QStringLiteral("数量不正确");
    if (stop.Quantity > book.MaxQuantity(stop.User, stop.Code, stop.BuySell, ToClose))
        return QStringLiteral("持仓不足");
    stop.No = int(stops_.size()) + 1;
    stop.Time = CounterNow();
    stops_.push_back(std::move(stop));
    return {};
}

bool TCounterStops::Withdraw(const QString& user, int no) {
    const auto at = std::ranges::find(stops_, no, &TCounterStop::No);
    if (at == stops_.end() || at->User != user || at->State != TCounterStop::EState::Waits) return false;
    at->State = TCounterStop::EState::Withdrawn;
    return true;
}

void TCounterStops::Follow(TCounterBook& book) {
    for (TCounterStop& stop : stops_) {
        if (stop.State != TCounterStop::EState::Waits) continue;
        TCounterOrder order;
        order.User = stop.User;
        order.Code = stop.Code;
        order.BuySell = stop.BuySell;
        order.OpenClose = ToClose;
        order.Quantity = stop.Quantity;
        order.IsMarket = true;
        const double price = book.BestPrice(order);
        if (price <= 0) continue;
        const bool isBuy = stop.BuySell == 1;
        const double above = isBuy ? stop.Loss : stop.Gain, below = isBuy ? stop.Gain : stop.Loss;
        if (price < above && price > below) continue;
        QString refusal;
        stop.State = book.Place(order, refusal) ? TCounterStop::EState::Fired : TCounterStop::EState::Refused;
    }
}

std::vector<TCounterStop> TCounterStops::List(const QString& user) const {
    std::vector<TCounterStop> list;
    std::copy_if(stops_.rbegin(), stops_.rend(), std::back_inserter(list),
                 [&](const TCounterStop& stop) { return stop.User == user; });
    return list;
}

}  // namespace standin
