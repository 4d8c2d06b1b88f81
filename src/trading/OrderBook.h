#pragma once

#include <QHash>

#include <deque>
#include <functional>
#include <set>
#include <tuple>
#include <vector>

#include "trading/AnswerTable.h"
#include "trading/MarketDay.h"
#include "trading/OrderIdentity.h"
#include "trading/OrderList.h"
#include "trading/OrderReport.h"
#include "trading/OrderTexts.h"

namespace trading {

/// A counter's list may lack a deal that was reported so short before it was asked for. And one list may be
/// wrong: what it lacks is gone when another one that is asked for so much later lacks it too.
constexpr qint64 SlowestDeal = 1000, SecondLook = 5000;

/// An order's place in the book.
enum class TBookId : int { None = -1 };

/// An order at the counter, whoever placed it.
struct TBookOrder : TOrderIdentity {
    double Price = 0;
    int Dealt = 0, Cancelled = 0;
    EOrderState State = EOrderState::Unknown;
    double Turnover = 0, FirstPrice = 0;  // of its deals
    QDateTime FirstDealAt = {}, LastDealAt = {};
    QDateTime NamedOn = {};  // when an answer or a list named it last
    // The same and the next ones on the clock of TCounterHub::Now.
    qint64 NamedAt = 0;
    qint64 KnownAt = 0, DealtAt = 0, ToldAt = 0;  // the last of its state
    qint64 AskedAt = 0, AnsweredAt = 0;           // the newest list that had it
    qint64 LessAt = 0;                            // the first list that lacked deals
    qint64 DoubtedAt = 0;                         // a report told of a deal that may be the last one again
    qint64 CancelTakenAt = 0;                     // and its report is still to come
    qint64 OtherAt = 0;                           // an answer or a report had its number for another order

    /// Nothing more comes for it.
    bool HasEnded() const { return trading::HasEnded(State, Quantity, Dealt, Cancelled); }
    /// Only an order that waits, wholly or in part, can be cancelled, and once; and not while its number may
    /// be another's.
    bool CanCancel() const {
        return !HasEnded() && CanBeCancelled(State) && CancelTakenAt == 0 && OtherAt <= AskedAt;
    }
    /// Lists tell the time of day at most, and may name it for days.
    QDateTime PlacedOn() const {
        const QDateTime knownOn = NamedOn.addMSecs(KnownAt - NamedAt);
        return Time.isValid() ? MomentOf(Time, knownOn) : knownOn;
    }
    /// As the counter lists it, with what it has told since; see TOrderList.
    QStringList GetCells() const;

private:
    friend class TOrderBook;
    void SetCell(int place, const QString& text);
    QStringList cells_;
};

/// Everybody's orders of the accounts: the one place that knows what a counter's reports and lists do to an
/// order. Only answers and lists bring new ones, since numbers begin anew; a report that may mean another
/// order counts when a list has it. An order ends when the counter says so.
class TOrderBook {
public:
    /// Hears of each order that has changed, and how much more of it was dealt; below 0: a list took it back.
    using TChanged = std::function<void(TBookId id, int dealt)>;
    TOrderBook(const ITradeHours& hours, TChanged changed) : hours_(hours), changed_(std::move(changed)) {}
    Q_DISABLE_COPY_MOVE(TOrderBook)

    /// Reports of others don't count.
    void SetAccounts(const QStringList& accounts) { accounts_ = accounts; }
    /// False: it isn't counted, or may be counted twice. Ask for the account's lists.
    bool TakeReport(const TOrderReport& report, qint64 arrivedAt, const QDateTime& now);
    /// The account's orders; false: ask again.
    bool TakeList(ECounterType type, const QString& account, const TAnswerTable& table, qint64 askedAt,
                  qint64 answeredAt, const QDateTime& now);
    /// The order that the counter took under that number; it was sent at `since`.
    TBookId Claim(const TPlacedOrder& order, qint64 since, qint64 clock, const QDateTime& now);
    /// The counter took a cancel for it.
    void NoteCancel(const TOrderIdentity& order, qint64 clock);
    /// Reports may be missing: none counts before the next list.
    void Doubt(qint64 now) { doubtedAt_ = now; }

    const TBookOrder& Get(TBookId id) const { return orders_[size_t(id)]; }
    int Count() const { return int(orders_.size()); }
    /// The orders that the counters list, and on top of each account's those that were placed since.
    std::vector<TBookId> GetListed() const { return Collect(&TList::Orders); }
    /// Orders that worked, and that only the newest list lacks: one list may be wrong.
    std::vector<TBookId> GetLacked() const { return Collect(&TList::Lacked); }
    /// Its day has ended, and no list has named it since: only the counter can say that it has ended, but it
    /// binds nothing.
    bool HasLapsed(TBookId id) const {
        return hours_.HasLapsed(Get(id).Code, Get(id).PlacedOn(), Get(id).NamedOn);
    }
    /// When the account's newest list was asked for; 0: never.
    qint64 ListedAt(const QString& account) const;
    /// The newest deal of the account.
    qint64 DealtAt(const QString& account) const { return dealtAt_.value(account); }
    const ITradeHours& Hours() const { return hours_; }

private:
    using TNumber = std::pair<QString, QString>;  // account and order: each account may count for itself
    struct TList {
        qint64 AskedAt = 0;
        std::vector<TBookId> Orders, Lacked;
    };
    struct TCounted {  // a deal by a report: a list that was asked for before may lack it
        TBookId Id;
        int Quantity;
        qint64 ArrivedAt;
    };

    std::vector<TBookId> Collect(std::vector<TBookId> TList::*part) const;
    TBookOrder& At(TBookId id) { return orders_[size_t(id)]; }
    TBookId Add(const TOrderIdentity& order, qint64 clock);
    /// The account's newest order with the number.
    TBookId FindNewest(const QString& account, const QString& orderNo) const;
    /// The order that a row of a list is about; None: a new one.
    TBookId FindListed(const TBookOrder& row, qint64 askedAt, const QDateTime& now) const;
    int CountedSince(TBookId id, qint64 time) const;
    /// `price`: of what is new, or of all with `isAverage`.
    void SetDealt(TBookId id, int dealt, double price, bool isAverage, qint64 at, const QDateTime& now);
    /// Deals that were reported since then are those of a newer order with its number.
    void TakeBack(TBookId id, qint64 since, qint64 at, const QDateTime& now);
    /// False when list and reports don't agree.
    bool TakeRow(TBookId id, const TBookOrder& row, qint64 askedAt, qint64 answeredAt, const QDateTime& now);

    const ITradeHours& hours_;
    const TChanged changed_;
    QStringList accounts_;
    std::deque<TBookOrder> orders_;                 // whoever hears of one may look at it while others come
    QHash<TNumber, std::vector<TBookId>> numbers_;  // the newest last
    QHash<QString, TList> lists_;
    QHash<QString, qint64> dealtAt_;
    qint64 doubtedAt_ = 0;
    std::deque<TCounted> counted_;
    /// Deals that reports told of, with quantity and price: one like them may be the same again.
    std::set<std::tuple<TBookId, int, QString>> reported_;
    QHash<TNumber, qint64> unread_;  // orders of reported deals that only a list can count, and since when
};

}  // namespace trading
