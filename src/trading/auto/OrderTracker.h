#pragma once

#include <QHash>

#include <deque>
#include <functional>
#include <optional>
#include <set>

#include "trading/auto/AutoRecords.h"
#include "trading/LineRequest.h"
#include "trading/OrderBook.h"

namespace trading {

enum class EMachineState {
    Sending,
    NotSent,
    Nameless,  // the counter took it and gave no number, or nobody knows whether it did
    Working,
    Dealt,
    Cancelled,  // ended with a rest
    Refused,
};

/// An order that a machine sent, and what became of it.
struct TMachineOrder {
    TPlacedOrder Order;
    EMachineState State = EMachineState::Sending;
    TBookId Known = TBookId::None;  // as the counter tells of it
    bool IsAnswered = false;        // Nameless: the counter took it,
    bool IsUnlisted = false;        //   or a list that was asked for since can't tell which it is
    QString Refusal = {};           // the counter's words
    bool IsGone = false;            // it ended while its market was closed: no list has it any more
    int Filled = 0;
    double Turnover = 0;
    double FirstPrice = 0;
    QDateTime SentAt = {}, FirstDealAt = {};
    qint64 Started = 0, Answered = 0;  // on the clock of TCounterHub::Now, like the next
    qint64 LackedAt = 0;               // the first of two lists that lack it
    QDateTime LackedOn = {};
    bool IsMissed = false;  // both did, though its market never closed: it lives on when it is listed again

    /// It may still deal.
    bool Works() const { return State <= EMachineState::Working && State != EMachineState::NotSent; }
    int Rest() const { return Order.Quantity - Filled; }
    /// Nobody knows yet which of the counter's orders it is, if any.
    bool IsUnnamed() const {
        return State == EMachineState::Sending || (State == EMachineState::Nameless && !IsMissed);
    }
};

/// The orders that a machine sent, each tied to the counter's order under whose number it goes.
class TOrderTracker {
public:
    /// `changed` hears of each order whose state or deals have changed, by reports and lists.
    TOrderTracker(TOrderBook& book, std::function<void(TOrderId id)> changed)
        : book_(book), changed_(std::move(changed)) {}
    Q_DISABLE_COPY_MOVE(TOrderTracker)

    /// About to go out. With `again`: one that never left.
    TOrderId Start(const TPlacedOrder& order, qint64 clock, const QDateTime& now,
                   TOrderId again = TOrderId::None);
    /// One that an earlier run of the program sent at that time; the counter's lists tell the rest.
    TOrderId Adopt(const TPlacedOrder& order, qint64 clock, const QDateTime& sentAt);
    /// Tells nobody: the caller has the answer, and asks for CatchUp when he has used it. False when the
    /// order's number isn't known: ask for the counter's lists.
    bool TakeAnswer(TOrderId id, const TTradeAnswer& answer, qint64 clock, const QDateTime& now);
    /// Takes over what the counter has told of the order before.
    void CatchUp(TOrderId id);
    /// The book's order has changed.
    void Follow(TBookId known);

    /// What the program around knows of orders that are no machine's.
    struct TOthers {
        std::function<bool(TBookId order, qint64 since)>
            IsForeign;                                              // somebody else sent that one, since then
        std::function<bool(const TPlacedOrder& order)> IsLikeLost;  // somebody lost the answer to one like it
        bool IsSending = false;                                     // an answer is still to come
    };
    /// After a list of the account: finds orders whose number never came, and looks after those that the list
    /// lacks.
    void Compare(const QString& account, const TOthers& others, const QDateTime& now);

    const TMachineOrder& Get(TOrderId id) const { return orders_[size_t(id)]; }
    int Count() const { return int(orders_.size()); }
    /// Of one that works: its number still means this order.
    bool CanCancel(TOrderId id) const { return book_.Get(Get(id).Known).CanCancel(); }
    /// None: not one of these.
    TOrderId OwnerOf(TBookId known) const { return owners_.value(known, TOrderId::None); }
    /// Nobody's orders that may be these whose numbers are still to come: a list may be faster than an
    /// answer.
    QHash<TBookId, TOrderId> GuessOwners() const;
    /// Another list would tell more.
    bool IsUnsure() const;
    /// Accounts and codes of orders whose numbers are still to come: their deals seem somebody else's.
    std::set<std::pair<QString, QString>> GetNaming() const;

private:
    TMachineOrder& At(TOrderId id) { return orders_[size_t(id)]; }
    void Name(TOrderId id, TBookId known);
    /// Whether the counter's order agrees in all with the one that went out.
    static bool IsLike(const TBookOrder& other, const TMachineOrder& order);
    /// The listed order that is like it; None in doubt.
    TBookId FindNumber(TOrderId id, const TOthers& others) const;
    /// The account's newest list lacks it.
    void TakeLack(TOrderId id, const QDateTime& now);
    /// So did one some seconds before, while its market was open.
    bool IsLackedAgain(TOrderId id, bool hasClosed, const QDateTime& now);

    TOrderBook& book_;
    const std::function<void(TOrderId)> changed_;
    std::deque<TMachineOrder> orders_;  // whoever hears of a change may look at one while others come
    QHash<TBookId, TOrderId> owners_;
};

}  // namespace trading
