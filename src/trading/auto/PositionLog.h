#pragma once

#include <functional>
#include <vector>

#include "trading/auto/Cover.h"
#include "trading/OrderBook.h"

namespace trading {

/// What happened to one position, in its order: the deals by their orders, and what the counter's lists add.
/// Whose deal one was is looked up when the log is folded, since an answer may come after its deals.
class TPositionLog {
public:
    using TLotOf = std::function<TOrderId(TBookId order)>;
    /// `lotOf`: the machine's opening order that a deal of that order opened or closed for; None: others'.
    /// `isNew`: lists of the account had no such position.
    TPositionLog(TLotOf lotOf, bool isNew) : lotOf_(std::move(lotOf)), wasCompared_(isNew) {}

    /// `at`: on the clock of TCounterHub::Now, like the next; never before what is there.
    void Add(const TCoverStep& step, qint64 at = 0);
    /// Something that is known only now: it belongs before all that came later.
    void AddLate(const TCoverStep& step, qint64 at);
    /// Below 0: the counter's list took deals of the order back.
    void AddDeal(TBookId order, bool isOpening, int quantity, qint64 at);
    /// An order has found its owner.
    void Refold() { folded_ = 0; }
    const TCover& Cover() const;

    /// The counter listed so much of the position; false: ask again, one list may be wrong. `isSure`: all
    /// deals are known that the list may contain.
    bool Compare(int quantity, qint64 askedAt, bool isSure);
    /// What the newest list lacks of the newest deals; below 0: it still has what they closed. Some counters
    /// list a position so until its next deal, so it is no loss.
    int Behind() const { return behind_; }
    /// A new day: lists have all deals of the ones before.
    void Settle() { newest_ = {}; }

private:
    struct TNote {
        TCoverStep Step;
        qint64 At;
        TBookId Deal = TBookId::None;
    };
    /// Of one moment: a list of orders may tell of several deals at once, and of an order's as one.
    struct TDeals {
        qint64 At = 0;
        int Opened = 0, Closed = 0;
    };
    /// In its place by time.
    void Insert(const TNote& note);
    void Shrink(ECover what, TBookId deal, int& quantity);

    const TLotOf lotOf_;
    std::vector<TNote> notes_;
    mutable TCover cover_;  // of the first notes
    mutable size_t folded_ = 0;
    int differs_ = 0;       // what lists have more; below 0: less
    qint64 differsAt_ = 0;  // the first that did
    TDeals newest_;
    int behind_ = 0;
    bool wasCompared_;
};

}  // namespace trading
