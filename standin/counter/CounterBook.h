#pragma once

#include <QDateTime>
#include <QString>

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "datacenter/Records.h"

/// The data of a trading counter: accounts, orders, deals, positions and funds. No network code and no text
/// formats.
namespace standin {

/// The exchange's time, which is that of Beijing.
QDateTime CounterNow();

struct TCounterCode {
    QString Code;  // the trading code
    QString Name;
    QString Group;
    int Decimals = 0;
    double Step = 1;
    double Bid = 0, Ask = 0;  // of the current quote, in yuan
    datacenter::TQuoteRecord Quote = {};
};

constexpr int ToOpen = 1, ToClose = 2;
constexpr double MarginRate = 0.1, FeePerPiece = 0.5;

struct TCounterOrder {
    int No = 0;
    QString User, Code;
    int BuySell = 1;    // 1 buy, 2 sell
    int OpenClose = 1;  // 1 open, 2 close, 3 close a certain position, 4 close one of today
    double Price = 0;
    bool IsMarket = false;  // a market order: accepts any price
    int Quantity = 0, Dealt = 0, Cancelled = 0;
    char State = 'a';  // a waiting, p partly dealt, c dealt, d cancelled, b rest cancelled, m void
    QDateTime Time;
    double Turnover = 0;  // sum of price times quantity over its deals
    double Profit = 0;    // of closing deals

    bool IsOpen() const { return State == 'a' || State == 'p'; }
    int Rest() const { return Quantity - Dealt - Cancelled; }
    double DealPrice() const { return Dealt > 0 ? Turnover / Dealt : 0; }
};

struct TCounterDeal {
    int No = 0, OrderNo = 0;
    QString User, Code;
    int BuySell = 1, OpenClose = 1;
    double Price = 0;
    int Quantity = 0;
    QDateTime Time;
    double Profit = 0;  // for closing deals
};

struct TCounterPosition {
    QString User, Code;
    int BuySell = 1;  // the side of the order that opened it
    int Quantity = 0;
    int Pending = 0;  // in closing orders that are waiting
    double AveragePrice = 0;

    int Available() const { return Quantity - Pending; }
};

struct TCounterFunds {
    double Begin = 0, Margin = 0, Floating = 0, Closed = 0, Fees = 0;
    double Moved = 0;  // deposits less withdrawals

    double Equity() const { return Begin + Moved + Floating + Closed - Fees; }
    double Available() const { return Equity() - Margin; }
    /// Profits of open positions can't be withdrawn.
    double Withdrawable() const { return std::max(0.0, Available() - std::max(0.0, Floating)); }
};

enum class ETimeForm { Colons, Plain };  // 21:00:03, 210003

/// Differences between the counters of different brokers.
struct TCounterHabits {
    /// The hour at which `TCounterBook::EndDay` is called; none: never. At six, all night sessions are over
    /// and no morning session has begun. At midnight, orders would be cancelled in the middle of a night
    /// session.
    std::optional<int> NewDayHour = 6;
    /// The form of times in the order list and in reports; none: the usual one of this kind of counter.
    std::optional<ETimeForm> OrderTimes = {};
    /// Whether the position list still shows the positions from before the account's newest deal.
    bool ListsPositionsLate = false;
};

class TCounterBook {
public:
    /// Orders are numbered from `firstOrderNo`.
    explicit TCounterBook(int firstOrderNo = 10001) : firstOrderNo_(firstOrderNo) {}

    TCounterHabits& Habits() { return habits_; }
    const TCounterHabits& Habits() const { return habits_; }

    void SetCodes(std::vector<TCounterCode> codes) { codes_ = std::move(codes); }
    const std::vector<TCounterCode>& Codes() const { return codes_; }
    const TCounterCode* FindCode(const QString& code) const;
    void SetQuote(const QString& code, const datacenter::TQuoteRecord& quote);

    void AddAccount(const QString& user, const QString& password) { passwords_[user] = password; }
    bool CheckPassword(const QString& user, const QString& password) const;
    bool HasAccount(const QString& user) const { return passwords_.contains(user); }
    void SetPassword(const QString& user, const QString& password) { passwords_[user] = password; }

    /// Returns the new order, or nullptr with the reason in `refusal`.
    const TCounterOrder* Place(TCounterOrder order, QString& refusal);
    /// nullptr if the order is no longer waiting.
    const TCounterOrder* Cancel(int orderNo);
    const TCounterOrder* Reject(int orderNo);
    /// Cancels waiting orders, deletes all orders and starts their numbers again. Positions stay.
    void EndDay();
    /// Calls `EndDay` if its hour has passed since the last call.
    void PassTime(const QDateTime& now);
    /// Deals at most the rest of the order. Returns nullptr if the order is no longer waiting.
    const TCounterOrder* Deal(int orderNo, int quantity, double price);
    /// The price at which the order would be dealt now; 0 if there is none.
    double BestPrice(const TCounterOrder& order) const;
    /// The profit from closing the position now.
    double Profit(const TCounterPosition& position) const;
    /// Deals that the current prices allow: first half of an order, then the rest.
    std::vector<TCounterDeal> NextDeals() const;

    void MoveMoney(const QString& user, double yuan) { moved_[user] += yuan; }

    int MaxQuantity(const QString& user, const QString& code, int buySell, int openClose) const;
    const TCounterOrder* FindOrder(int orderNo) const;
    /// The orders of one user, the newest first.
    std::vector<TCounterOrder> Orders(const QString& user) const;
    /// The deals of all codes if `code` is empty.
    std::vector<TCounterDeal> Deals(const QString& user, const QDate& from, const QDate& to,
                                    const QString& code = {}) const;
    std::vector<TCounterPosition> Positions(const QString& user) const;
    /// What the position list shows: the same, or the positions before the newest deal. See `TCounterHabits`.
    std::vector<TCounterPosition> ListedPositions(const QString& user) const;
    TCounterFunds Funds(const QString& user) const;

private:
    TCounterOrder* FindWaiting(int orderNo);
    TCounterPosition& Position(const QString& user, const QString& code, int buySell);

    std::vector<TCounterCode> codes_;
    std::map<QString, QString> passwords_;
    std::vector<TCounterOrder> orders_;
    std::vector<TCounterDeal> deals_;
    std::vector<TCounterPosition> positions_;
    std::map<QString, TCounterPosition> beforeDeal_;  // by user: the position before the newest deal
    std::map<QString, double> closedProfit_, fees_, moved_;
    int firstOrderNo_;
    int nextOrderNo_ = firstOrderNo_;
    TCounterHabits habits_;
    QDateTime now_;  // of the last PassTime
};

}  // namespace standin
