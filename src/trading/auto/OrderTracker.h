#pragma once

#include <QHash>

#include <deque>
#include <functional>
#include <optional>
#include <set>

#include "trading/auto/AutoRecords.h"
#include "trading/LineRequest.h"
#include "trading/OrderLedger.h"

namespace trading {

enum class ETrackedState {
    Sending,
    NotSent,
    NumberUnknown,  // accepted without a number, or it is unknown whether it was accepted
    Working,
    Dealt,
    Cancelled,  // ended before all of it was dealt
    Refused,
};

/// An order that was sent automatically, and what has become of it.
struct TTrackedOrder {
    TPlacedOrder Order;
    ETrackedState State = ETrackedState::Sending;
    TLedgerId Known = TLedgerId::None;  // the counter's order in `TOrderLedger`
    bool IsAnswered = false;            // if `NumberUnknown`: the counter has accepted it
    bool IsUnlisted = false;            // if `NumberUnknown`: a later list didn't show the number either
    QString Refusal = {};               // the counter's reason
    bool IsGone = false;                // ended while its market was closed: no list has it any more
    int Filled = 0;
    double FirstPrice = 0;
    QDateTime SentAt = {}, FirstDealAt = {};
    qint64 Started = 0, Answered = 0;  // on the clock of `TCounterHub::Now`, like `LackedAt`
    qint64 LackedAt = 0;  // request of the first list without the order; a second one has to confirm it
    QDateTime LackedOn = {};
    bool IsMissed = false;  // two lists lacked it, though its market never closed

    /// Whether the order may still be dealt.
    bool Works() const { return State <= ETrackedState::Working && State != ETrackedState::NotSent; }
    int Rest() const { return Order.Quantity - Filled; }
    /// Whether it is still unknown which of the counter's orders this is, if any.
    bool IsUnnamed() const {
        return State == ETrackedState::Sending || (State == ETrackedState::NumberUnknown && !IsMissed);
    }
};

/// Orders that were sent automatically, each linked with the counter's order that has its number.
class TOrderTracker {
public:
    /// `changed` is called for each order whose state or deals have changed by a report or list.
    TOrderTracker(TOrderLedger& ledger, std::function<void(TOrderId id)> changed)
        : ledger_(ledger), changed_(std::move(changed)) {}
    Q_DISABLE_COPY_MOVE(TOrderTracker)

    /// Adds an order that is about to be sent. `again` is one that could not be sent, and is tried again.
    TOrderId Start(const TPlacedOrder& order, qint64 clock, const QDateTime& now,
                   TOrderId again = TOrderId::None);
    /// Adds an order that an earlier run of the program sent at that time. The counter's lists show the rest.
    TOrderId Adopt(const TPlacedOrder& order, qint64 clock, const QDateTime& sentAt);
    /// Stores the answer to an order. False if the order's number isn't known, so that the counter's lists
    /// are needed. `changed` is not called: the caller has the answer, and calls `CatchUp` when he has used
    /// it.
    bool TakeAnswer(TOrderId id, const TTradeAnswer& answer, qint64 clock, const QDateTime& now);
    /// Applies what the counter has reported of the order before its answer.
    void CatchUp(TOrderId id);
    /// To be called when an order of the ledger has changed.
    void Follow(TLedgerId known);

    /// What the rest of the program knows of orders that were not sent automatically.
    struct TOthers {
        std::function<bool(TLedgerId order, qint64 since)>
            IsForeign;                                              // another sender has sent it since then
        std::function<bool(const TPlacedOrder& order)> IsLikeLost;  // an order like it has lost its answer
        bool IsSending = false;                                     // another answer is still to come
    };
    /// To be called after each list of the account. Identifies orders whose number never came, and checks on
    /// those that the list lacks.
    void Compare(const QString& account, const TOthers& others, const QDateTime& now);

    const TTrackedOrder& Get(TOrderId id) const { return orders_[size_t(id)]; }
    int Count() const { return int(orders_.size()); }
    /// Whether a working order can be cancelled, so that its number still means this order.
    bool CanCancel(TOrderId id) const { return ledger_.Get(Get(id).Known).CanCancel(); }
    /// None if the order was not sent automatically.
    TOrderId OwnerOf(TLedgerId known) const { return owners_.value(known, TOrderId::None); }
    /// Listed orders that may be those whose numbers are still to come, as a list may be faster than an
    /// answer.
    QHash<TLedgerId, TOrderId> GuessOwners() const;
    /// Whether another list would tell more.
    bool IsUnsure() const;
    /// Accounts and codes of orders whose numbers are still to come. Their deals look like those of others.
    std::set<std::pair<QString, QString>> GetNaming() const;

private:
    TTrackedOrder& At(TOrderId id) { return orders_[size_t(id)]; }
    void Name(TOrderId id, TLedgerId known);
    /// Whether the counter's order has the same data as the one that was sent.
    static bool IsLike(const TLedgerOrder& other, const TTrackedOrder& order);
    /// The listed order that is like this one; None if that is doubtful.
    TLedgerId FindNumber(TOrderId id, const TOthers& others) const;
    /// To be called when the account's newest list lacks the order.
    void TakeLack(TOrderId id, const QDateTime& now);
    /// Whether an earlier list lacked it as well, some seconds before and while its market was open.
    bool IsLackedAgain(TOrderId id, bool hasClosed, const QDateTime& now);

    TOrderLedger& ledger_;
    const std::function<void(TOrderId)> changed_;
    std::deque<TTrackedOrder> orders_;  // a deque keeps references valid when orders are added
    QHash<TLedgerId, TOrderId> owners_;
};

}  // namespace trading
