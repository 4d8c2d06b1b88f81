#pragma once

#include <QDateTime>
#include <QHash>
#include <QSet>

#include <deque>
#include <functional>
#include <set>
#include <tuple>
#include <vector>

#include "trading/AnswerTable.h"
#include "trading/OrderList.h"

namespace trading {

/// An order's place in the book.
enum class TBookId : int { None = -1 };

/// An order at the counter, whoever placed it.
struct TBookOrder {
    QString Account = {}, OrderNo = {}, Code = {};
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    int Quantity = 0;  // 0: nobody has told it yet
    double Price = 0;
    int Dealt = 0, Cancelled = 0;
    EOrderState State = EOrderState::Unknown;
    double Turnover = 0, FirstPrice = 0;  // of its deals
    QDateTime FirstDealAt = {};
    QDate Day = {};
    QTime Time = {};  // as the counter lists it; before, when it was first heard of
    bool IsListed = false, IsClaimed = false;
    // On the clock of TCounterHub::Now.
    qint64 KnownAt = 0, DealtAt = 0, ToldAt = 0;  // the last of its state
    qint64 AskedAt = 0, AnsweredAt = 0;           // the newest list that had it
    qint64 LessAt = 0;                            // the first list that lacked deals

    bool HasEnded() const { return trading::HasEnded(State, Quantity, Dealt, Cancelled); }
};

/// Whether the two may be one order: what both name agrees.
bool IsAlike(const TPlacedOrder& order, const TBookOrder& other);

/// Everybody's orders of the accounts, as the counter's reports and lists tell of them: the one place where
/// deals are counted for automatic trading. Numbers come again each day; an order here is one of its day.
class TOrderBook {
public:
    /// Hears of each order that has changed, and how much more of it was dealt; below 0: a list took it back.
    using TChanged = std::function<void(TBookId id, int dealt)>;
    explicit TOrderBook(TChanged changed) : changed_(std::move(changed)) {}
    Q_DISABLE_COPY_MOVE(TOrderBook)

    /// Reports of others don't count.
    void SetAccounts(const QStringList& accounts) { accounts_ = accounts; }
    /// False: it may be counted already, or its number may be another order's. Ask for the account's lists.
    bool TakeReport(const TOrderReport& report, qint64 arrivedAt, const QDateTime& now);
    /// The account's orders of today; false: ask again.
    bool TakeList(ECounterType type, const QString& account, const TAnswerTable& table, qint64 askedAt,
                  qint64 answeredAt, const QDateTime& now);
    /// The order that the counter took under that number; it was sent at `since`, 0: by an earlier run of the
    /// program.
    TBookId Claim(const TPlacedOrder& order, qint64 since, qint64 clock, const QDateTime& now);
    /// Reports may be missing, or numbers may have begun anew: no report counts before the next list.
    void Doubt(qint64 now);

    const TBookOrder& Get(TBookId id) const { return orders_[size_t(id)]; }
    int Count() const { return int(orders_.size()); }
    /// When the account's newest list was asked for, and its first one; 0: never.
    qint64 ListedAt(const QString& account) const { return listed_.value(account).Newest; }
    qint64 FirstListedAt(const QString& account) const { return listed_.value(account).First; }
    /// The newest deal of the account.
    qint64 DealtAt(const QString& account) const { return dealtAt_.value(account); }

private:
    using TNumber = std::pair<QString, QString>;  // account and order: each account may count for itself
    struct TListed {
        qint64 First = 0, Newest = 0;
    };
    struct TCounted {  // a deal by a report: a list that was asked for before may lack it
        TBookId Id;
        int Quantity;
        qint64 ArrivedAt;
    };

    TBookOrder& At(TBookId id) { return orders_[size_t(id)]; }
    TBookId Add(TBookOrder order);
    /// The newest order with the number; of any account when that is -1 or less.
    TBookId FindNewest(const QString& orderNo, int account) const;
    /// The order that a row of a list is about; None: a new one.
    TBookId FindListed(const TBookOrder& row);
    int CountedSince(TBookId id, qint64 time) const;
    /// `price`: of what is new, or of all with `isAverage`.
    void SetDealt(TBookId id, int dealt, double price, bool isAverage, qint64 at, const QDateTime& now);
    /// False when list and reports don't agree.
    bool TakeRow(TBookId id, const TBookOrder& row, qint64 askedAt, qint64 answeredAt, const QDateTime& now);

    const TChanged changed_;
    QStringList accounts_;
    std::deque<TBookOrder> orders_;                 // whoever hears of one may look at it while others come
    QHash<TNumber, std::vector<TBookId>> numbers_;  // the newest last
    QHash<QString, TListed> listed_;
    QHash<QString, qint64> dealtAt_;
    qint64 doubtedAt_ = 0;
    std::deque<TCounted> counted_;
    /// Deals that reports told of, with quantity and price: one like them may be the same again.
    std::set<std::tuple<TBookId, int, QString>> reported_;
};

}  // namespace trading
