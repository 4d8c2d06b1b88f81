#pragma once

#include <QObject>

#include <deque>
#include <functional>

#include "trading/OrderList.h"
#include "trading/TradeSession.h"

namespace trading {

/// Sends the machine's orders in the background, in their order and not too many at once: a crash may fire
/// thousands.
class TOrderQueue : public QObject {
    Q_OBJECT
public:
    explicit TOrderQueue(TTradeSession& session) : session_(session) {}

    /// Why no order of the account can go out now; empty when one can.
    QString GetRefusal(const QString& account) const;
    /// `done` is never called from inside.
    void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done);
    /// Waits for no order: the sooner it arrives, the less has dealt.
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
