#pragma once

#include <QHash>

#include <deque>
#include <functional>
#include <limits>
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

/// Milliseconds. A list may lack a deal that was reported less than `SlowestDeal` before the list was
/// requested. As a single list may be wrong, something counts as gone only if a second list lacks it as well,
/// requested at least `SecondLook` later.
constexpr qint64 SlowestDeal = 1000, SecondLook = 5000;

/// The index of an order in `TOrderLedger`.
enum class TLedgerId : int { None = -1 };

/// An order at the counter, whoever placed it.
struct TLedgerOrder : TOrderIdentity {
    static constexpr qint64 Never = std::numeric_limits<qint64>::max();
    double Price = 0;
    int Dealt = 0, Cancelled = 0;
    EOrderState State = EOrderState::Unknown;
    double Turnover = 0, FirstPrice = 0;  // of its deals
    // Of all reports that name a single deal, for the average price, which lists may lack. Includes deals
    // that a list had counted before, and repeated reports.
    int ToldQuantity = 0;
    double ToldTurnover = 0;
    QDateTime FirstDealAt = {}, LastDealAt = {};
    QDateTime LastSeenOn = {};  // when an answer or a list last contained the order
    // The same moment as `LastSeenOn`, and all further times, on the clock of `TCounterHub::Now`; 0: never.
    qint64 LastSeenAt = 0;
    qint64 KnownAt = 0, DealtAt = 0, ToldAt = 0;  // when it was added, dealt last and reported last
    qint64 AskedAt = 0, AnsweredAt = 0;           // request and answer of the newest list with the order
    qint64 LessAt = Never;                        // request of the first list with fewer deals than known
    qint64 DoubtedAt = Never;                     // a report whose deal may have been counted already
    qint64 CancelTakenAt = 0;                     // a cancel was accepted, but not reported yet
    qint64 OtherAt = 0;                           // the number was used for another order since

    /// Whether the order is done, so that no deal or cancel can follow. Not yet after an accepted cancel,
    /// though `GetCells` shows the order as cancelled then.
    bool HasEnded() const { return trading::HasEnded(State, Quantity, Dealt, Cancelled); }
    /// Whether the order can be cancelled: it still waits, at least in part, no cancel was accepted yet, and
    /// its number still means this order.
    bool CanCancel() const {
        return !HasEnded() && CanBeCancelled(State) && CancelTakenAt == 0 && OtherAt <= AskedAt;
    }
    /// When the order was placed. Lists contain only the time of day, and may contain an order for days.
    QDateTime PlacedOn() const {
        const QDateTime knownOn = LastSeenOn.addMSecs(KnownAt - LastSeenAt);
        return Time.isValid() ? MomentOf(Time, knownOn) : knownOn;
    }
    /// The order's row as in the counter's list, updated by later reports. For the cells see `TOrderList`.
    QStringList GetCells() const;

private:
    friend class TOrderLedger;
    void SetCell(int place, const QString& text);
    void SetState(EOrderState state, const QString& word);
    void CancelRest(const QString& word);
    QStringList cells_;
};

/// All orders of the accounts, whoever placed them. Only this class applies the counter's reports and lists
/// to orders, so that each deal is counted once:
///
/// - Reported once: `TakeReport` counts the deal at once.
/// - Reported twice: the first kind of counter reports totals, which change nothing when they come again.
///   Otherwise a second report with the same quantity and price may be a repetition or another deal, so it
///   isn't counted. `TakeReport` returns false, the caller loads the list, and `TakeRow` counts what the list
///   has more. The same applies to a report just after a list, which may contain the deal.
/// - Reported before the order's answer: `TCounterHub` holds the report back until `Claim` has added the
///   order. For an order from elsewhere, which gets no answer here, `TakeReport` returns false, and the list
///   adds the order with its deals.
/// - Only in a list, as the report was lost: `TakeRow` counts the deal.
/// - Reported, but not in a list: the deal stays counted until a second list lacks it as well.
///
/// Order numbers are reused. So only answers and lists add new orders, and a report that may mean another
/// order is ignored until a list confirms it. An order ends only when the counter says so.
class TOrderLedger {
public:
    /// Called for each order that has changed, with the newly dealt quantity; below 0 if a list has corrected
    /// it.
    using TChanged = std::function<void(TLedgerId id, int dealt)>;
    TOrderLedger(const ITradeHours& hours, TChanged changed) : hours_(hours), changed_(std::move(changed)) {}
    Q_DISABLE_COPY_MOVE(TOrderLedger)

    /// Sets the accounts whose reports count.
    void SetAccounts(const QStringList& accounts) { accounts_ = accounts; }
    /// Applies a report to its order. False if it isn't certain which order that is, or if a deal may be
    /// missing: load the account's lists then.
    bool TakeReport(const TOrderReport& report, qint64 arrivedAt, const QDateTime& now);
    /// Applies a list of the account's orders. False if it should be loaded again.
    bool TakeList(ECounterType type, const QString& account, const TAnswerTable& table, qint64 askedAt,
                  qint64 answeredAt, const QDateTime& now);
    /// The order that the counter has accepted under the number in `order`; added if it is new. It was sent
    /// at `since` or later.
    TLedgerId Claim(const TPlacedOrder& order, qint64 since, qint64 clock, const QDateTime& now);
    /// Notes that the counter has accepted a cancel for the order.
    void NoteCancel(const TOrderIdentity& order, qint64 clock);
    /// To be called when reports may be missing. No report counts then until the next list.
    void Doubt(qint64 now) { reportsLostAt_ = now; }

    const TLedgerOrder& Get(TLedgerId id) const { return orders_[size_t(id)]; }
    int Count() const { return int(orders_.size()); }
    /// The orders of each account in the sequence of the counter's list. Those placed since that was
    /// requested come first.
    std::vector<TLedgerId> GetListed() const { return Collect(&TList::Orders); }
    /// Working orders that only the newest list lacks. They may be back in the next one, as a single list may
    /// be wrong.
    std::vector<TLedgerId> GetLacked() const { return Collect(&TList::Lacked); }
    /// Whether the order's trading day has ended, and no list has contained it since. It doesn't count as
    /// ended, since only the counter can say that, but it doesn't take up a position any more.
    bool HasLapsed(TLedgerId id) const {
        return hours_.HasLapsed(Get(id).Code, Get(id).PlacedOn(), Get(id).LastSeenOn);
    }
    /// When the account's newest list was requested; 0: never.
    qint64 ListedAt(const QString& account) const;
    /// Whether deals of the account were reported that only a later list can count.
    bool HasUncounted(const QString& account) const;
    /// When the newest such deal came that closes lots of this code by buying or selling; 0: there is none.
    qint64 UncountedAt(const QString& account, const QString& code, EBuySell closedBy) const;
    /// When the account's newest deal came.
    qint64 DealtAt(const QString& account) const { return dealtAt_.value(account); }
    const ITradeHours& Hours() const { return hours_; }

private:
    /// Account and plain number, as accounts may have equal numbers.
    using TNumber = std::pair<QString, QString>;
    static TNumber NumberOf(const QString& account, const QString& orderNo) {
        return {account, WithoutZeros(orderNo)};
    }
    struct TList {
        qint64 AskedAt = 0;
        std::vector<TLedgerId> Orders, Lacked;
    };
    struct TCounted {  // a reported deal, which a list that was requested earlier may lack
        TLedgerId Id;
        int Quantity;
        qint64 ArrivedAt;
    };

    TLedgerOrder& At(TLedgerId id) { return orders_[size_t(id)]; }

    /// The order that a report means; None if only a list can tell.
    TLedgerId FindReported(const QString& account, const TOrderReport& report, qint64 arrivedAt);
    /// Notes the price of a reported deal, even if a list has counted the deal before.
    static void NotePrice(TLedgerOrder& order, const TOrderReport& report);
    /// Whether the reported deal may be one that an earlier report or a list has told of.
    bool MayBeCountedAlready(TLedgerId id, const TOrderReport& report, qint64 arrivedAt) const;
    /// Applies a report, after which `dealt` lots of the order are dealt in all.
    void ApplyReport(TLedgerId id, const TOrderReport& report, int dealt, qint64 arrivedAt,
                     const QDateTime& now);

    static TLedgerOrder ReadRow(ECounterType type, const QString& account, const QStringList& cells);
    /// The order to which a row of a list belongs; None if it is a new one.
    TLedgerId FindListed(const TLedgerOrder& row, qint64 askedAt, const QDateTime& now) const;
    /// Applies a list's row to its order. False if the list and the reports don't agree.
    bool TakeRow(TLedgerId id, const TLedgerOrder& row, qint64 askedAt, qint64 answeredAt,
                 const QDateTime& now);

    /// Adds an order that was placed at `since` or later. Deals that were reported since then can't belong to
    /// an older order with its number.
    TLedgerId Add(const TOrderIdentity& order, qint64 since, qint64 clock, const QDateTime& now);
    /// The account's newest order with the number.
    TLedgerId FindNewest(const QString& account, const QString& orderNo) const;
    /// `price` is the average of all deals; 0: as before.
    void SetDealt(TLedgerId id, int dealt, double price, qint64 at, const QDateTime& now);
    /// The lots of the order that were counted from reports since then.
    int CountedSince(TLedgerId id, qint64 time) const;
    std::vector<TLedgerId> Collect(std::vector<TLedgerId> TList::*part) const;

    const ITradeHours& hours_;
    const TChanged changed_;
    ECounterType type_ = ECounterType::One;  // of the newest list
    QStringList accounts_;
    std::deque<TLedgerOrder> orders_;                 // a deque keeps references valid when orders are added
    QHash<TNumber, std::vector<TLedgerId>> numbers_;  // the newest last
    QHash<QString, TList> lists_;
    QHash<QString, qint64> dealtAt_;
    qint64 reportsLostAt_ = 0;
    std::deque<TCounted> counted_;
    /// Reported deals with quantity and price. Another report with the same values may repeat one of them.
    std::set<std::tuple<TLedgerId, int, QString>> reported_;
    struct TUnread {
        qint64 ArrivedAt = 0;
        TOrderReport Report = {};
    };
    QHash<TNumber, TUnread> unread_;  // the newest reported deal of each order that only a list can count
};

}  // namespace trading
