#pragma once

#include <memory>
#include <mutex>

#include "standin/counter/CounterControls.h"
#include "standin/counter/PageSetSpeech.h"
#include "standin/MarketBook.h"

namespace standin {

/// The types of the two servers that have their own page sets. Unlike the counters 0 to 2, they push nothing.
constexpr int MakerCounter = 3, ForwardCounter = 4;

/// One trading counter, with a request port and a push port. The accounts are demo, 0012 and u2, each with
/// the password demo. Thread-safe.
class TTradeCounter : public ICounterControls {
public:
    /// Order numbers start at 10001 for type 0, at 20001 for type 1, and so on.
    TTradeCounter(int type, const TMarketBook& market);
    ~TTradeCounter() override;

    bool Listen(quint16 tradePort = 0, quint16 pushPort = 0);
    quint16 GetTradePort() const { return trade_.GetPort(); }
    quint16 GetPushPort() const { return push_.GetPort(); }
    TFaultyServer& TradeServer() override { return trade_; }
    TFaultyServer& PushServer() { return push_; }

    /// Takes the exchange's prices at that time. With `deal`, also deals the orders that they allow, half an
    /// order at a time. To be called every two seconds, as it also sends a quote now and then to show that
    /// the connection is alive.
    void FollowMarket(const TMarketBook& market, TSec1900 utc, bool deal);

    /// See `TCounterBook::EndDay`. `FollowMarket` does the same at the hour set in the habits.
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
    /// `changed` gets the number of the order that was placed or cancelled.
    QString AnswerText(const QStringList& fields, int& changed);
    void Report(const TCounterOrder& order, int dealQuantity = 0, double dealPrice = 0);

    const int type_;
    mutable std::recursive_mutex mutex_;
    TCounterOffice office_;
    TCounterBook& book_ = office_.Book;
    std::map<int, QString> answers_;
    bool dealFirst_ = false, scramble_ = false;
    int lifeSigns_ = 0;
    TFaultyServer push_, trade_;  // last members: their threads use the others
};

}  // namespace standin
