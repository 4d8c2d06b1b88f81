#pragma once

#include <QList>

#include <array>
#include <atomic>
#include <memory>
#include <vector>

#include "standin/counter/TradeCounter.h"

namespace standin {

/// The counters of all kinds beside each other, and a port for whoever wants to play the exchange: it takes
/// one command a line, and `help` lists them.
class TCounterDesk {
public:
    explicit TCounterDesk(const TMarketBook& market);
    ~TCounterDesk();

    /// Request and push port of the first three counters, the port for commands, and the request ports of the
    /// other two. False when one is taken.
    bool Listen(const QList<quint16>& ports);
    /// Takes commands for that server too, which has to live longer.
    void Control(ICounterControls& server) { controlled_.push_back(&server); }
    void FollowMarket(const TMarketBook& market, TSec1900 utc);
    /// False: whoever gives commands deals the orders.
    bool DealsByItself() const { return autoFill_; }

private:
    QByteArray Obey(const QByteArray& line);

    std::array<std::unique_ptr<TTradeCounter>, 5> counters_;
    std::vector<ICounterControls*> controlled_;
    std::atomic<bool> autoFill_ = true;
    TFaultyServer control_;  // last: its thread uses the rest
};

}  // namespace standin
