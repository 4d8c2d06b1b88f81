#pragma once

#include <QString>

#include "standin/counter/CounterBook.h"
#include "standin/FaultyServer.h"

namespace standin {

/// Lets a test, or a user of the command port, act as the exchange behind a trade server.
class ICounterControls {
public:
    virtual ~ICounterControls() = default;

    /// For its faults and the requests that it got.
    virtual TFaultyServer& TradeServer() = 0;

    /// These three change an order as the exchange would, and report it to the clients that get reports. They
    /// return false if the order is no longer waiting.
    virtual bool Deal(int orderNo, int quantity, double price) = 0;
    virtual bool Reject(int orderNo) = 0;
    virtual bool Cancel(int orderNo) = 0;

    /// While on, each new order is dealt and the deal reported before the order request is answered.
    virtual void SetDealFirst(bool on) = 0;
    /// Sets the text of the next answer to a request of this operation.
    virtual void SetAnswer(int operation, const QString& text) = 0;

    virtual TCounterHabits GetHabits() const = 0;
    virtual void SetHabits(const TCounterHabits& habits) = 0;
};

}  // namespace standin
