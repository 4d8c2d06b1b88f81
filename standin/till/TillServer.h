#pragma once

#include <memory>
#include <mutex>

#include "standin/counter/CounterBank.h"
#include "standin/counter/CounterBook.h"
#include "standin/counter/CounterControls.h"
#include "standin/MarketBook.h"

namespace standin {

/// The trade server of Tillbrook, with a request port and a push port. The accounts are demo and u2, each
/// with the password demo. Thread-safe.
class TTillServer : public ICounterControls {
public:
    explicit TTillServer(const TMarketBook& market);
    ~TTillServer() override;

    bool Listen(quint16 tradePort = 0, quint16 pushPort = 0);
    quint16 GetTradePort() const { return trade_.GetPort(); }
    quint16 GetPushPort() const { return push_.GetPort(); }
    TFaultyServer& TradeServer() override { return trade_; }
    TFaultyServer& PushServer() { return push_; }

    /// Takes the exchange's prices at that time and pushes them. With `deal`, also deals the orders that can
    /// be dealt at these prices.
    void FollowMarket(const TMarketBook& market, TSec1900 utc, bool deal);
    void SetPrices(const QString& code, double bid, double ask);

    bool Deal(int orderNo, int quantity, double price) override;
    bool Reject(int orderNo) override;
    bool Cancel(int orderNo) override;
    void SetDealFirst(bool on) override;
    void SetAnswer(int operation, const QString& text) override;
    TCounterHabits GetHabits() const override;
    void SetHabits(const TCounterHabits& habits) override;
    /// Sets the version (yyyyMMddHHmmss) of `TillGuide`. Clients with an older one load it again.
    void SetGuideStamp(const QString& stamp);
    /// Sends a message to every client.
    void Push(QChar kind, const QString& body);

private:
    QByteArray Answer(const QByteArray& line);
    /// Returns an error message if the user or the password is wrong, otherwise an empty text.
    QString CheckAccount(const QStringList& fields) const;
    QString AnswerLine(const QStringList& fields);
    QString Logon(const QString& user);
    QString Order(const QStringList& fields);
    QString CancelOrder(const QStringList& fields);
    QByteArray Bill(const QStringList& fields) const;
    QString ClientInfo(const QString& user) const;
    void ReportDeal(const TCounterOrder& order, int quantity, double price);

    mutable std::recursive_mutex mutex_;
    TCounterBook book_{1001};
    TCounterBank bank_;
    std::map<int, QByteArray> answers_;
    QString guideStamp_ = QStringLiteral("20260105090000");
    bool dealFirst_ = false;
    TFaultyServer push_, trade_;  // last members: their threads use the others
};

}  // namespace standin
