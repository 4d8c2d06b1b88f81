#pragma once

#include <QDateTime>
#include <QString>

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "datacenter/Records.h"

/// What a trading counter keeps: accounts, orders, deals, positions and funds. No sockets and no formats.
namespace standin {

/// The clock of the exchange, which is in Beijing.
QDateTime CounterNow();

struct TCounterCode {
    QString Code;  // as it is traded
    QString Name;
    QString Group;
    int Decimals = 0;
    double Step = 1;
    double Bid = 0, Ask = 0;  // of the quote, in yuan
    datacenter::TQuoteRecord Quote = {};
};

constexpr int ToOpen = 1, ToClose = 2;
constexpr double MarginRate = 0.1, FeePerPiece = 0.5;

struct TCounterOrder {
    int No = 0;
    QString User, Code;
    int BuySell = 1;    // 1 buy, 2 sell
    int OpenClose = 1;  // 1 open, 2 close, 3 a named position, 4 today's
    double Price = 0;
    bool IsMarket = false;  // takes any price
    int Quantity = 0, Dealt = 0, Cancelled = 0;
    char State = 'a';  // a waits, p partly dealt, c dealt, d cancelled, b rest cancelled, m void
    QDateTime Time;
    double Turnover = 0;  // price times quantity of its deals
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
    double Profit = 0;  // when it closed
};

struct TCounterPosition {
    QString User, Code;
    int BuySell = 1;  // the side that opened it
    int Quantity = 0;
    int Pending = 0;  // in closing orders that wait
    double AveragePrice = 0;

    int Available() const { return Quantity - Pending; }
};

struct TCounterFunds {
    double Begin = 0, Margin = 0, Floating = 0, Closed = 0, Fees = 0;
    double Moved = 0;  // paid in, less what was paid out

    double Equity() const { return Begin + Moved + Floating + Closed - Fees; }
    double Available() const { return Equity() - Margin; }
    /// Gains that are not closed stay here.
    double Withdrawable() const { return std::max(0.0, Available() - std::max(0.0, Floating)); }
};

enum class ETimeForm { Colons, Plain };  // 21:00:03, 210003

/// What counters do differently from each other.
struct TCounterHabits {
    /// The hour at which a day ends, see TCounterBook::EndDay; nothing: none ever ends. At six the night
    /// sessions are over and no morning session has begun; midnight would take their orders away in the midst
    /// of a night.
    std::optional<int> NewDayHour = 6;
    /// Of the order list, and of the reports that name a time; nothing: as this kind of counter writes them.
    std::optional<ETimeForm> OrderTimes = {};
    /// The position list shows what there was before the newest deal of the account.
    bool ListsPositionsLate = false;
};

class TCounterBook {
public:
    /// Order numbers go up from there.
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

    /// The new order, or why it is refused.
    const TCounterOrder* Place(TCounterOrder order, QString& refusal);
    /// nullptr when it no longer waits.
    const TCounterOrder* Cancel(int orderNo);
    const TCounterOrder* Reject(int orderNo);
    /// What waits is cancelled, the orders are forgotten, and their numbers begin anew. Positions stay.
    void EndDay();
    /// Ends the day when its hour has passed since the last call.
    void PassTime(const QDateTime& now);
    /// At most the rest of the order; nullptr when it no longer waits.
    const TCounterOrder* Deal(int orderNo, int quantity, double price);
    /// Where the order would be dealt now; 0 without a price.
    double BestPrice(const TCounterOrder& order) const;
    /// What closing the position now would bring.
    double Profit(const TCounterPosition& position) const;
    /// Orders that the present prices allow: first a half, then the rest.
    std::vector<TCounterDeal> NextDeals() const;

    void MoveMoney(const QString& user, double yuan) { moved_[user] += yuan; }

    int MaxQuantity(const QString& user, const QString& code, int buySell, int openClose) const;
    const TCounterOrder* FindOrder(int orderNo) const;
    /// Of one user, the newest first.
    std::vector<TCounterOrder> Orders(const QString& user) const;
    /// Of all codes when none is given.
    std::vector<TCounterDeal> Deals(const QString& user, const QDate& from, const QDate& to,
                                    const QString& code = {}) const;
    std::vector<TCounterPosition> Positions(const QString& user) const;
    /// The same, or as they were one deal ago, if that is the counter's habit.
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
    std::map<QString, TCounterPosition> beforeDeal_;  // by user: what the newest deal changed
    std::map<QString, double> closedProfit_, fees_, moved_;
    int firstOrderNo_;
    int nextOrderNo_ = firstOrderNo_;
    TCounterHabits habits_;
    QDateTime now_;  // of the last PassTime
};

}  // namespace standin
