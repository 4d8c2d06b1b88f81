#pragma once

#include "standin/counter/CounterBook.h"

namespace standin {

/// An order that closes a position once the price reaches one of two limits.
struct TCounterStop {
    enum class EState { Waits, Fired, Withdrawn, Refused };

    int No = 0;
    QString User, Code;
    int BuySell = 2;  // of the closing order
    int Quantity = 0;
    double Gain = 0, Loss = 0;
    QDateTime Time;
    EState State = EState::Waits;
};

class TCounterStops {
public:
    /// Empty when it was taken, else why not.
    QString Add(const TCounterBook& book, TCounterStop stop);
    /// False when it doesn't wait any more.
    bool Withdraw(const QString& user, int no);
    /// Sends what the present prices set off, as market orders.
    void Follow(TCounterBook& book);
    /// The newest first.
    std::vector<TCounterStop> List(const QString& user) const;

private:
    std::vector<TCounterStop> stops_;
};

}  // namespace standin
