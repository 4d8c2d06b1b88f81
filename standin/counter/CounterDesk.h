#pragma once

#include <QList>

#include <array>
#include <atomic>
#include <memory>
#include <vector>

#include "standin/counter/TradeCounter.h"

namespace standin {

/// One counter of each kind, and a port for commands, by which a person or a script can act as the exchange.
/// It takes one command per line; `help` lists them.
class TCounterDesk {
public:
    explicit TCounterDesk(const TMarketBook& market);
    ~TCounterDesk();

    /// The request and push ports of the first three counters, the port for commands, and the request ports
    /// of the other two. Returns false if one is taken.
    bool Listen(const QList<quint16>& ports);
    /// Makes the commands work for this server too. It has to outlive this object.
    void Control(ICounterControls& server) { controlled_.push_back(&server); }
    void FollowMarket(const TMarketBook& market, TSec1900 utc);
    /// Whether orders are dealt automatically, and not only by commands.
    bool DealsByItself() const { return autoFill_; }

private:
    QByteArray Obey(const QByteArray& line);

    std::array<std::unique_ptr<TTradeCounter>, 5> counters_;
    std::vector<ICounterControls*> controlled_;
    std::atomic<bool> autoFill_ = true;
    TFaultyServer control_;  // last member: its thread uses the others
};

}  // namespace standin
