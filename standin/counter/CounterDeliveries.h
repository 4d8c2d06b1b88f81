#pragma once

#include "standin/counter/CounterBook.h"

namespace standin {

/// A request to settle a position by delivery of the goods.
struct TCounterDelivery {
    QString User, Code;
    int BuySell = 1;  // of the position
    int Quantity = 0;
    int Kind = 1;  // 1 margin, 2 neutral, 3 offsetting
    QDate Day;
};

class TCounterDeliveries {
public:
    /// Returns an empty text if the request was accepted, otherwise the reason for the refusal. No more can
    /// be delivered than the position has.
    QString Apply(const TCounterBook& book, TCounterDelivery delivery);
    int Applied(const QString& user, const QString& code, int buySell) const;
    std::vector<TCounterDelivery> List(const QString& user) const;

private:
    std::vector<TCounterDelivery> deliveries_;
};

}  // namespace standin
