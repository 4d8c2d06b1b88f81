#include "standin/counter/CounterDeliveries.h"

#include <algorithm>

namespace standin {

QString TCounterDeliveries::Apply(const TCounterBook& book, TCounterDelivery delivery) {
    if (delivery.Kind < 1 || delivery.Kind > 3) return QStringLiteral("交收类别不正确");
    if (delivery.Quantity <= 0) return QStringLiteral("数量不正确");
    int held = 0;
    for (const TCounterPosition& position : book.Positions(delivery.User))
        if (position.Code == delivery.Code && position.BuySell == delivery.BuySell)
            held = position.Available();
    if (delivery.Quantity > held - Applied(delivery.User, delivery.Code, delivery.BuySell))
        return QStringLiteral("持仓不足");
    delivery.Day = CounterNow().date();
    deliveries_.push_back(std::move(delivery));
    return {};
}

int TCounterDeliveries::Applied(const QString& user, const QString& code, int buySell) const {
    int quantity = 0;
    for (const TCounterDelivery& delivery : deliveries_)
        if (delivery.User == user && delivery.Code == code && delivery.BuySell == buySell)
            quantity += delivery.Quantity;
    return quantity;
}

std::vector<TCounterDelivery> TCounterDeliveries::List(const QString& user) const {
    std::vector<TCounterDelivery> list;
    std::ranges::copy_if(deliveries_, std::back_inserter(list),
                         [&](const TCounterDelivery& delivery) { return delivery.User == user; });
    return list;
}

}  // namespace standin
