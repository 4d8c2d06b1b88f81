#pragma once

#include <QList>

#include <array>
#include <memory>

#include "standin/counter/TradeCounter.h"

namespace standin {

/// The three kinds of counters beside each other, and a port for whoever wants to play the exchange: it takes
/// one command a line, and `help` lists them.
class TCounterDesk {
public:
    explicit TCounterDesk(const TMarketBook& market);
    ~TCounterDesk();

    /// Request and push port of each counter, then the port for commands. False when one is taken.
    bool Listen(const QList<quint16>& ports);
    void FollowMarket(const TMarketBook& market, TSec1900 utc);

private:
    QByteArray Obey(const QByteArray& line);

    std::array<std::unique_ptr<TTradeCounter>, 3> counters_;
    std::atomic<bool> autoFill_ = true;
    TFaultyServer control_;  // last: its thread uses the rest
};

}  // namespace standin
