#pragma once

#include <functional>
#include <vector>

#include "trading/auto/PositionLots.h"
#include "trading/OrderLedger.h"

namespace trading {

/// The history of one position: the deals with their orders, and corrections by the counter's lists. Who has
/// sent an order is only looked up when the log is evaluated, as the answer that shows it may come after the
/// order's deals.
class TPositionLog {
public:
    using TLotOf = std::function<TOrderId(TLedgerId order)>;
    /// `lotOf` returns the automatic opening order for which a deal of the given order opened or closed lots;
    /// None: others'. `isNew`: earlier lists of the account had no such position.
    TPositionLog(TLotOf lotOf, bool isNew) : lotOf_(std::move(lotOf)), wasCompared_(isNew) {}

    /// Adds a step behind all others. `at` is on the clock of `TCounterHub::Now`, like all times here.
    void Add(const TPositionEvent& step, qint64 at = 0);
    /// Adds a step that is known only now, before all that happened later.
    void AddLate(const TPositionEvent& step, qint64 at);
    /// Adds a deal. Below 0: the counter's list has taken back deals of the order.
    void AddDeal(TLedgerId order, bool isOpening, int quantity, qint64 at);
    /// Evaluates the log anew, for example when it has become known who sent an order.
    void EvaluateAgain() { evaluated_ = 0; }
    const TPositionLots& GetPositionLots() const;

    /// Compares the position with the quantity in the counter's list. False if the list should be loaded
    /// again, as a single one may be wrong. `isSure`: all deals are known that the list may contain.
    bool Compare(int quantity, qint64 askedAt, bool isSure);
    /// Lots of the newest deals that the newest list lacks; below 0: lots that they closed and that it still
    /// has. Some counters update a position only at its next deal, so these are not lost.
    int Behind() const { return behind_; }
    /// Whether the log is complete: the counter has listed the position, and no list has lacked any of its
    /// lots since.
    bool IsComplete() const;
    /// To be called on a new day, when the lists have all deals of earlier ones.
    void Settle() { newest_ = {}; }

private:
    struct TNote {
        TPositionEvent Step;
        qint64 At;
        TLedgerId Deal = TLedgerId::None;
    };
    /// The deals of one moment. A list of orders may bring several at once, and those of one order as a
    /// single deal.
    struct TDeals {
        qint64 At = 0;
        int Opened = 0, Closed = 0;
    };
    /// Inserts a note in its place by time.
    void Insert(const TNote& note);
    void Shrink(EPositionEvent what, TLedgerId deal, int& quantity);

    const TLotOf lotOf_;
    std::vector<TNote> notes_;
    mutable TPositionLots positionLots_;  // evaluated from the first `evaluated_` notes
    mutable size_t evaluated_ = 0;
    int differs_ = 0;       // lots that lists have more than the log; below 0: fewer
    qint64 differsAt_ = 0;  // request of the first list that differed
    int lacks_ = 0;         // lots that the newest list lacks; below 0: it has more
    qint64 lacksAt_ = 0;    // request of the first of the lists that have lacked them ever since
    TDeals newest_;
    int behind_ = 0;
    bool wasCompared_;
};

}  // namespace trading
