#pragma once

#include <memory>
#include <mutex>

#include "standin/counter/CounterBook.h"
#include "standin/FaultyServer.h"
#include "standin/MarketBook.h"

namespace standin {

/// The trade server of Tillbrook: its request port and its push port. Account demo, password demo; u2 with
/// the same password. Any thread.
class TTillServer {
public:
    explicit TTillServer(const TMarketBook& market);
    ~TTillServer();

    bool Listen(quint16 tradePort = 0, quint16 pushPort = 0);
    quint16 GetTradePort() const { return trade_.GetPort(); }
    quint16 GetPushPort() const { return push_.GetPort(); }
    /// For faults and for the requests that came.
    TFaultyServer& TradeServer() { return trade_; }
    TFaultyServer& PushServer() { return push_; }

    /// Takes the exchange's prices of that time and sends them; with `deal`, deals what they allow.
    void FollowMarket(const TMarketBook& market, TSec1900 utc, bool deal);
    void SetPrices(const QString& code, double bid, double ask);

    /// As the exchange would do it; the report goes out. False when the order no longer waits.
    bool Deal(int orderNo, int quantity, double price);
    /// A new order is dealt, and the deal reported, before the order is answered.
    void SetDealFirst(bool on);
    /// One message to every client.
    void Push(QChar kind, const QString& body);

private:
    QByteArray Answer(const QByteArray& line);
    QString AnswerLine(const QStringList& fields);
    QString Logon(const QString& user);
    QString Order(const QStringList& fields);
    QString Cancel(const QStringList& fields);
    void ReportDeal(const TCounterOrder& order, int quantity, double price);

    mutable std::recursive_mutex mutex_;
    TCounterBook book_{1001};
    bool dealFirst_ = false;
    TFaultyServer push_, trade_;  // last: their threads use the rest
};

}  // namespace standin
