#pragma once

#include <memory>
#include <mutex>

#include "standin/counter/CounterControls.h"
#include "standin/counter/PageSetSpeech.h"
#include "standin/MarketBook.h"

namespace standin {

/// The two servers with a page set of their own, beside the counters 0 to 2. They push nothing.
constexpr int MakerCounter = 3, ForwardCounter = 4;

/// One trading counter: its request port and its push port. Account demo, password demo; 0012 and u2 with the
/// same password. Any thread.
class TTradeCounter : public ICounterControls {
public:
    /// Orders are numbered from 10001 at the first type, from 20001 at the second one, and so on.
    TTradeCounter(int type, const TMarketBook& market);
    ~TTradeCounter() override;

    bool Listen(quint16 tradePort = 0, quint16 pushPort = 0);
    quint16 GetTradePort() const { return trade_.GetPort(); }
    quint16 GetPushPort() const { return push_.GetPort(); }
    TFaultyServer& TradeServer() override { return trade_; }
    TFaultyServer& PushServer() { return push_; }

    /// Takes the exchange's prices of that time. With `deal`, deals what they allow, half an order at a
    /// time. Call it every two seconds: it also sends a quote now and then, as a sign of life.
    void FollowMarket(const TMarketBook& market, TSec1900 utc, bool deal);

    /// See TCounterBook. FollowMarket does it at the hour that the habits name.
    void EndDay();

    bool Deal(int orderNo, int quantity, double price) override;
    bool Reject(int orderNo) override;
    bool Cancel(int orderNo) override;
    void SetDealFirst(bool on) override;
    void SetAnswer(int operation, const QString& text) override;
    TCounterHabits GetHabits() const override;
    void SetHabits(const TCounterHabits& habits) override;
    void SetScramble(bool on);
    void PushText(const QString& text);

    int GetOrderCount() const;
    std::optional<TCounterOrder> FindOrder(int orderNo) const;

private:
    bool HasPushes() const { return type_ < MakerCounter; }
    QByteArray Answer(const QByteArray& line);
    /// Names in `changed` the order that was placed or cancelled.
    QString AnswerText(const QStringList& fields, int& changed);
    void Report(const TCounterOrder& order, int dealQuantity = 0, double dealPrice = 0);

    const int type_;
    mutable std::recursive_mutex mutex_;
    TCounterOffice office_;
    TCounterBook& book_ = office_.Book;
    std::map<int, QString> answers_;
    bool dealFirst_ = false, scramble_ = false;
    int lifeSigns_ = 0;
    TFaultyServer push_, trade_;  // last: their threads use the rest
};

}  // namespace standin
