#pragma once

#include <QString>

#include "standin/counter/CounterBook.h"
#include "standin/FaultyServer.h"

namespace standin {

/// How a test, or somebody at the command port, plays the exchange behind a trade server.
class ICounterControls {
public:
    virtual ~ICounterControls() = default;

    /// For faults and for the requests that came.
    virtual TFaultyServer& TradeServer() = 0;

    /// As the exchange would do it; clients that are told hear of it. False when the order no longer waits.
    virtual bool Deal(int orderNo, int quantity, double price) = 0;
    virtual bool Reject(int orderNo) = 0;
    virtual bool Cancel(int orderNo) = 0;

    /// A new order is dealt, and the deal reported, before the order is answered.
    virtual void SetDealFirst(bool on) = 0;
    /// The next answer to requests of this operation.
    virtual void SetAnswer(int operation, const QString& text) = 0;

    virtual TCounterHabits GetHabits() const = 0;
    virtual void SetHabits(const TCounterHabits& habits) = 0;
};

}  // namespace standin
