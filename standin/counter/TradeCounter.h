#pragma once

#include <memory>
#include <mutex>

#include "standin/counter/CounterBook.h"
#include "standin/FaultyServer.h"
#include "standin/MarketBook.h"

namespace standin {

/// One trading counter: its request port and its push port. Account demo, password demo; 0012 and u2 with the
/// same password. Any thread.
class TTradeCounter {
public:
    /// `type` 0, 1 or 2; orders are numbered from 10001, 20001 or 30001.
    TTradeCounter(int type, const TMarketBook& market);
    ~TTradeCounter();

    bool Listen(quint16 tradePort = 0, quint16 pushPort = 0);
    quint16 GetTradePort() const { return trade_.GetPort(); }
    quint16 GetPushPort() const { return push_.GetPort(); }
    /// For faults and for the requests that came.
    TFaultyServer& TradeServer() { return trade_; }
    TFaultyServer& PushServer() { return push_; }

    /// Takes the exchange's prices of that time. With `deal`, deals what they allow, half an order at a
    /// time. Call it every two seconds: it also sends a quote now and then, as a sign of life.
    void FollowMarket(const TMarketBook& market, TSec1900 utc, bool deal);

    /// As the exchange would do it; the report goes out. False when the order no longer waits.
    bool Deal(int orderNo, int quantity, double price);
    bool Reject(int orderNo);
    bool Cancel(int orderNo);

    /// A new order is dealt, and the deal reported, before the order is answered.
    void SetDealFirst(bool on);
    void SetScramble(bool on);
    /// The next answer to requests of this operation.
    void SetAnswer(int operation, const QString& text);
    void PushText(const QString& text);

    int GetOrderCount() const;
    std::optional<TCounterOrder> FindOrder(int orderNo) const;

private:
    QByteArray Answer(const QByteArray& line);
    void Report(const TCounterOrder& order, int dealQuantity = 0, double dealPrice = 0);

    const int type_;
    mutable std::recursive_mutex mutex_;
    TCounterBook book_;
    std::map<int, QString> answers_;
    bool dealFirst_ = false, scramble_ = false;
    int lifeSigns_ = 0;
    TFaultyServer push_, trade_;  // last: their threads use the rest
};

}  // namespace standin
