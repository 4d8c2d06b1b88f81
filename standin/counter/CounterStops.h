#pragma once

#include "standin/counter/CounterBook.h"

namespace standin {

/// A stop order: closes a position when the price reaches one of two limits.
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
    /// Returns an empty text if the stop was accepted, otherwise the reason for the refusal.
    QString Add(const TCounterBook& book, TCounterStop stop);
    /// Returns false if the stop is no longer waiting.
    bool Withdraw(const QString& user, int no);
    /// Sends a market order for every stop whose limit the current prices have reached.
    void Follow(TCounterBook& book);
    /// The stops of one user, the newest first.
    std::vector<TCounterStop> List(const QString& user) const;

private:
    std::vector<TCounterStop> stops_;
};

}  // namespace standin
