#pragma once

#include <QObject>

#include <deque>
#include <functional>

#include "trading/OrderList.h"
#include "trading/TradeSession.h"

namespace trading {

/// Sends automatic orders in the background, in sequence and only some at a time, as a fall in prices may
/// trigger thousands.
class TOrderQueue : public QObject {
    Q_OBJECT
public:
    explicit TOrderQueue(TTradeSession& session) : session_(session) {}

    /// Why no order of the account can be sent now; empty if one can.
    QString GetRefusal(const QString& account) const;
    /// `done` is never called before this returns.
    void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done);
    /// Sends a cancel at once, ahead of waiting orders: the sooner it arrives, the less has been dealt.
    void Cancel(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done);

private:
    void SendNext();

    struct TWaiting {
        TPlacedOrder Order;
        std::function<void(const TTradeAnswer&)> Done;
        qint64 Since;
    };
    TTradeSession& session_;
    std::deque<TWaiting> waiting_;
    int sending_ = 0;
};

}  // namespace trading
