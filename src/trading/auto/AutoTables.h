#pragma once

#include <QSet>

#include <deque>
#include <map>
#include <utility>

#include "trading/auto/AutoPrices.h"
#include "trading/auto/OrdersByHand.h"
#include "trading/auto/OrderTracker.h"
#include "trading/auto/PositionLog.h"
#include "trading/auto/SpreadState.h"

namespace trading {

enum class EAutoTable {
    Queued,  // armed entries with their states
    Sent,    // all orders that were sent, also closing ones
    Held,    // positions that these orders have opened
    Closed,
};

/// What happens to the lots of a position that has stop or profit levels. It is never stored, but computed
/// from the orders and deals each time.
struct TPositionState {
    QString Account, Code;
    EBuySell Side = EBuySell::None;
    int Watched = 0;  // their price isn't reached yet
    int Late = 0;     // the price was reached, but they are not closed yet
    int Parted = 0;   // of `Watched`: the price was reached, but left again before an order could be sent
    int Left = 0;     // not closed automatically any more, or the fate of the closing order is unknown
    int Missing = 0;  // of `Left`: missing in the counter's lists
    int Unheard = 0;  // of `Left`: in orders without an answer, which the next list may clarify
    int Bound = 0;    // without an automatic order yet, and taken up by the user's own closing orders
    int Unbound = 0;  // without an automatic order yet, and free for one
    int Free = 0;     // bought without stop or profit levels
    int Behind = 0;   // missing in a list that lacks the newest deal: still watched
    // Closed by others since the start of the program: of the watched lots, and of those in `Left`.
    int TakenByDeals = 0, ClosedByOthers = 0;
    int ClosedByTriggers = 0;          // lots that triggers of the user have closed
    TOrderId Failed = TOrderId::None;  // the newest closing order that left lots open
    QString Obstacle = {};             // why no order is sent although the price is reached
    bool IsNaming = false;  // a number is awaited: what looks like another's order or deal may be automatic
};

/// The lots that an entry is armed for, without those that were closed already.
struct TLotsToOrder {
    int Free = 0;
    int Bound = 0;  // other closing orders are for them, whether automatic or not
};

/// Everything that the user has armed since the start of the program, the orders that were sent for it, and
/// their positions. One object for immediate orders, triggers and spreads. It is kept in memory only, and
/// makes no decisions.
class TAutoTables {
public:
    using TPositionKey = std::tuple<QString, QString, EBuySell>;  // account, code and opening side

    /// `changed` is called for each order that has changed; see `TOrderTracker`.
    TAutoTables(TOrderLedger& ledger, std::function<void(TOrderId order)> changed);
    Q_DISABLE_COPY_MOVE(TAutoTables)

    // For pages and windows.
    /// The rows of a list, the oldest first. A spread has a row for each leg.
    std::vector<TAutoOrderRecord> GetRows(EAutoKind kind, EAutoTable table, const QDateTime& now) const;
    /// The armed entry with this link, which is stored in its rows; nullptr if there is none.
    const TAutoEntry* Find(const QString& link) const;
    /// Whether automatic trading would still act on the entry.
    bool IsArmed(TEntryId entry, const QDateTime& now) const;
    int CountArmed(EAutoKind kind, const QDateTime& now) const;
    /// A line of text for each armed entry, with its positions and levels.
    QStringList DescribeArmed(const QDateTime& now) const;
    /// Why the entry can't be added beside those that are armed; empty if it can.
    QString GetFullText(const TAutoEntry& entry, const QDateTime& now) const;

    // For the monitors.
    TEntryId Add(TAutoEntry entry);
    int Count() const { return int(entries_.size()); }
    const TAutoEntry& Entry(TEntryId entry) const { return At(entry).Entry; }
    TEntryId EntryOf(TOrderId order) const { return RoleOf(order).Entry; }
    int LegOf(TOrderId order) const { return RoleOf(order).Leg; }
    /// The leg's opening order; None if none was sent yet.
    TOrderId OrderOf(TEntryId entry, int leg) const;
    /// The order whose position this one closes; None for an order that the user has armed himself.
    TOrderId OpeningOf(TOrderId order) const { return RoleOf(order).Opening; }
    /// No order is sent for the entry before this time, on the clock of `TCounterHub::Now`.
    qint64& NotBefore(TEntryId entry) { return entries_[size_t(entry)].NotBefore; }
    TOrdersByHand& OrdersByHand() { return ordersByHand_; }
    /// Whether the position that the entry is to close is being closed by others; see `TOrdersByHand`.
    bool IsClosedByHand(TEntryId entry) const;
    /// Ends an entry that can't be completed any more: a spread of which only a part was placed, or a trigger
    /// that couldn't order at its price.
    void SetBroken(TEntryId entry);
    /// Notes how many lots of each leg the user was told to close himself, as his next deals will close
    /// these.
    void SetTold(TEntryId spread, const std::vector<int>& lots, qint64 clock);
    bool IsWaiting(TEntryId entry) const;
    /// Whether the entry's positions are to be closed automatically.
    bool IsWatched(TEntryId entry) const;
    /// Lots that an opening order still holds; `GetLotsToClose` are those that wait for a stop, profit or
    /// spread level.
    int Held(TOrderId opening) const { return LotOf(opening).Held(); }
    int GetLotsToClose(TOrderId opening) const { return LotOf(opening).Watched; }
    /// Whether a closing order was sent for the position.
    bool IsClosing(TOrderId opening) const;
    const std::vector<TOrderId>& ClosingsOf(TOrderId opening) const { return RoleOf(opening).Closings; }
    /// The present state of a spread's legs, for `ReadSpread`.
    std::vector<TSpreadLeg> GetLegs(TEntryId spread) const;

    TOrderId StartOpening(TEntryId entry, int leg, int quantity, qint64 price, const QString& priceText,
                          qint64 clock, const QDateTime& now);
    /// Closes at most as many lots as `GetLotsToClose` returns.
    TOrderId StartClosing(TOrderId opening, int quantity, qint64 price, const QString& priceText,
                          qint64 clock, const QDateTime& now);
    /// See `TOrderTracker::TakeAnswer`.
    bool TakeAnswer(TOrderId order, const TTradeAnswer& answer, qint64 clock, const QDateTime& now);
    TOrderTracker& Orders() { return orders_; }
    const TOrderTracker& Orders() const { return orders_; }

    /// To be called when an order of the ledger has changed. `dealt` is its newly dealt quantity.
    void TakeDeal(TLedgerId order, int dealt);
    /// An account's positions by trading code and opening side, as listed by the counter. For the result of
    /// `TakePositions` see `TPositionLog::Compare`.
    using THoldings = std::map<std::pair<QString, EBuySell>, int>;
    bool TakePositions(const QString& account, const THoldings& holdings, qint64 askedAt, bool isSure,
                       const QDateTime& now);
    std::vector<TPositionState> GetPositions() const;
    /// Lots of the position opened by this order that no closing order is for, whether automatic or not.
    /// Slow, as it looks through all orders.
    int CountFree(TOrderId opening) const;
    /// All lots are free if the entry isn't a trigger that closes, or if it is unknown how many lots the
    /// position has.
    TLotsToOrder CountToOrder(TEntryId entry) const;
    /// Whether lots that this order is to close were closed automatically since then. What was answered since
    /// then counts, too, as the user is told only with the answer.
    bool HasClosed(const TPlacedOrder& order, qint64 since) const;
    /// Triggers that wait to close a position of which no lots are left. They would close a later one.
    struct TStray {
        TPositionKey Position;
        TOrderId ClosedBy;  // None: an order that wasn't sent automatically
        int Triggers;
    };
    /// The stray triggers of the positions that were closed since the last call.
    std::vector<TStray> TakeStrayTriggers(const QDateTime& now);
    /// Notes that the user's own closing orders leave no lots of the position, so that it has to wait for
    /// their end. For `why` see `SetObstacle`.
    bool HoldBack(TOrderId opening, const QString& why) {
        RoleOf(opening).IsHeldBack = true;
        return SetObstacle(opening, why);
    }
    /// Notes for which opening orders the code's newest price has reached a level.
    void SetReached(int code, const std::vector<int>& openings);
    /// Sets why no order is sent for the position although its price is reached. False if that was known.
    bool SetObstacle(TOrderId opening, const QString& why) {
        return std::exchange(RoleOf(opening).Obstacle, why) != why;
    }
    /// Whether a list may bring news at any time: closing orders are working or waited for, or lists lack
    /// some automatic positions.
    bool IsUnsettled() const;
    /// Whether deals have closed all that the opening order has opened. Lots that a list lacks may still
    /// exist.
    bool IsClosed(TOrderId opening) const;

    /// The entries with one code. The index in `Codes` is the code's number; the version changes whenever one
    /// of its entries does.
    struct TCodeItems {
        datacenter::TQuoteCode Code;  // empty while the code tables lack the contract
        QString TradeCode;
        std::vector<TEntryId> Entries;
        quint64 Version = 1;
        quint64 Looks = 0;  // how often its price was checked
    };
    const std::vector<TCodeItems>& Codes() const { return codes_; }
    int FindCode(const datacenter::TQuoteCode& code) const { return codeNumbers_.value(code, -1); }
    /// Looks up the quote code of each contract again. To be called after the code tables have changed.
    void FindCodes(const std::function<datacenter::TQuoteCode(const QString& tradeCode)>& find);
    const std::vector<int>& LegCodes(TEntryId entry) const { return At(entry).Codes; }

private:
    struct TItem {
        TAutoEntry Entry;
        std::vector<TOrderId> Orders;  // of each leg
        std::vector<int> Codes;
        qint64 NotBefore = 0;
        bool IsBroken = false;
    };
    struct TPosition {
        TPositionLog Log;
        int Code = -1;  // number of the code; -1 without automatic orders
        QDateTime DealtOn = {};
        TLedgerId Closing = TLedgerId::None;  // the newest dealt closing order since `TakeStrayTriggers`
    };
    struct TRole {
        TEntryId Entry = TEntryId::None;
        int Leg = 0;
        TOrderId Opening = TOrderId::None;
        std::vector<TOrderId> Closings = {};
        TPosition* Position = nullptr;  // that the order opens or closes
        QString Obstacle = {};
        quint64 ReachedAt = 0;                  // `Looks` of the code when its price was last reached
        TLedgerId Known = TLedgerId::None;      // the order's `Known` when the position was last updated
        bool IsSent = false, HasEnded = false;  // as entered in the position's log
        bool IsHeldBack = false;
        qint64 Price = 0;
    };

    const TItem& At(TEntryId entry) const { return entries_[size_t(entry)]; }
    const TRole& RoleOf(TOrderId order) const { return roles_[size_t(order)]; }
    TRole& RoleOf(TOrderId order) { return roles_[size_t(order)]; }
    TPosition& PositionOf(const QString& account, const QString& code, EBuySell side);
    TPositionLot LotOf(TOrderId opening) const;
    using TPositions = std::map<TPositionKey, TPosition>;
    int CountFree(const TPositions::value_type& position) const;
    int CountTriggers(const TPositionKey& key, const QDateTime& now) const;
    bool IsOfSpread(TOrderId opening) const { return Entry(EntryOf(opening)).Kind == EAutoKind::Spread; }
    /// Whether the counter may have the order, but the ledger can't tell yet. The lots of a stop's closing
    /// order are counted in the position's log as soon as it was answered.
    bool IsUnderWay(TOrderId order) const;
    /// Lots that closing orders of others still have to close, by position.
    std::map<TPositionKey, int> GetClosedByOthers() const;
    void AddLot(TPositionState& state, TOrderId opening) const;
    /// Enters in the position's log what the order's state means for it.
    void Settle(TOrderId order);
    void Touch(TEntryId entry);
    TAutoOrderRecord MakeRow(TOrderId order) const;
    QString DescribeLeg(const TAutoOrderRecord& leg, TOrderId order) const;

    const TOrderLedger& ledger_;
    TOrderTracker orders_;
    TOrdersByHand ordersByHand_;
    std::deque<TItem> entries_;  // a deque keeps references valid when entries are added
    std::vector<TRole> roles_;   // of each order
    TPositions positions_;
    QSet<QString> listed_;  // accounts whose positions were compared
    std::vector<TCodeItems> codes_;
    QHash<datacenter::TQuoteCode, int> codeNumbers_;
    QHash<QString, TEntryId> links_;
};

/// The word for a row's state, also by its dealt quantity: 未发出, 正报, 已报, 部成, 已成 ...
QString GetStateText(const TAutoOrderRecord& row);

}  // namespace trading
