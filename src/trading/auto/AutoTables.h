#pragma once

#include <QSet>

#include <deque>
#include <map>
#include <utility>

#include "trading/auto/AutoPrices.h"
#include "trading/auto/OrderTracker.h"
#include "trading/auto/PositionLog.h"
#include "trading/auto/SpreadState.h"

namespace trading {

enum class EAutoTable {
    Queued,  // what was armed, with what became of it
    Sent,    // orders, the closing ones too
    Held,    // positions that came out of them
    Closed,
};

/// What becomes of the lots of a position that stops and profits are for. It is never kept: the orders and
/// deals tell it anew each time.
struct TPositionState {
    QString Account, Code;
    EBuySell Side = EBuySell::None;
    int Watched = 0;  // their price is still to come,
    int Late = 0;     //   or it has, and they are not closed yet
    int Parted = 0;   // of the watched ones: it had, nothing could go out, and it has left again
    int Left = 0;     // nobody closes them, or nobody knows whether the counter has the order
    int Missing = 0;  // of these, what lists lack,
    int Unheard = 0;  //   and what is in orders without an answer, of which a list may soon tell
    int Bound = 0;    // in the user's own closing orders, so that none of the machine's can have them
    int Unbound = 0;  // the others that wait for a price or for such an order
    int Behind = 0;   // a list lacks the newest deal: still watched
    // What others closed since the start of the program: of what was watched, and of what was left.
    int TakenByDeals = 0, ClosedByOthers = 0;
    TOrderId Failed = TOrderId::None;  // the newest closing order that left something
    QString Obstacle = {};             // why nothing goes out though the price has come
    bool IsNaming = false;             // what seems another's order or deal may be the machine's
};

/// Everything that the user has armed since the start of the program, the orders that came out of it and the
/// positions that these hold. One set for immediate orders, triggers and spreads; it lives in memory only and
/// decides nothing.
class TAutoTables {
public:
    /// `changed` hears of orders, see TOrderTracker.
    TAutoTables(TOrderBook& book, std::function<void(TOrderId order)> changed);
    Q_DISABLE_COPY_MOVE(TAutoTables)

    // For pages and windows.
    /// In the order in which they came; a spread has a row for each leg.
    std::vector<TAutoOrderRecord> GetRows(EAutoKind kind, EAutoTable table, const QDateTime& now) const;
    /// The thing that was armed, whose link a row names.
    const TAutoEntry* Find(const QString& link) const;
    /// Whether the machine would still act on it.
    bool IsArmed(TEntryId entry, const QDateTime& now) const;
    int CountArmed(EAutoKind kind, const QDateTime& now) const;
    /// A line for each thing that is armed, with what is watched of it.
    QStringList DescribeArmed(const QDateTime& now) const;
    /// Why it doesn't fit beside what is armed; empty when it does.
    QString GetFullText(const TAutoEntry& entry, const QDateTime& now) const;

    // For the monitors.
    TEntryId Add(TAutoEntry entry);
    int Count() const { return int(entries_.size()); }
    const TAutoEntry& Entry(TEntryId entry) const { return At(entry).Entry; }
    TEntryId EntryOf(TOrderId order) const { return RoleOf(order).Entry; }
    int LegOf(TOrderId order) const { return RoleOf(order).Leg; }
    /// The leg's opening order; None: not yet, or it never left.
    TOrderId OrderOf(TEntryId entry, int leg) const;
    /// The order whose position this one closes; None: none of these.
    TOrderId OpeningOf(TOrderId order) const { return RoleOf(order).Opening; }
    /// Nothing is to be sent for it before that time, on the clock of TCounterHub::Now.
    qint64& NotBefore(TEntryId entry) { return entries_[size_t(entry)].NotBefore; }
    /// Nothing comes of it any more: a spread of which only a part was placed, a trigger that came too late.
    void SetBroken(TEntryId entry);
    bool IsWaiting(TEntryId entry) const;
    /// Whether its positions are to be closed by the machine.
    bool IsWatched(TEntryId entry) const;
    /// What an opening order still holds, and what of that waits for its stop, profit or spread.
    int Held(TOrderId opening) const { return LotOf(opening).Held(); }
    int ToClose(TOrderId opening) const { return LotOf(opening).Watched; }
    /// Whether a closing order went out for it.
    bool IsClosing(TOrderId opening) const;
    const std::vector<TOrderId>& ClosingsOf(TOrderId opening) const { return RoleOf(opening).Closings; }
    /// What the legs of a spread have come to; see ReadSpread.
    std::vector<TSpreadLeg> GetLegs(TEntryId spread) const;

    TOrderId StartOpening(TEntryId entry, int leg, qint64 price, const QString& priceText, qint64 clock,
                          const QDateTime& now);
    /// At most what ToClose says.
    TOrderId StartClosing(TOrderId opening, int quantity, qint64 price, const QString& priceText,
                          qint64 clock, const QDateTime& now);
    /// As TOrderTracker::TakeAnswer.
    bool TakeAnswer(TOrderId order, const TTradeAnswer& answer, qint64 clock, const QDateTime& now);
    TOrderTracker& Orders() { return orders_; }
    const TOrderTracker& Orders() const { return orders_; }

    /// An order of the book has changed, and so much more of it was dealt.
    void TakeDeal(TBookId order, int dealt);
    /// What the account holds by trading code and opening side, as the counter listed it; see
    /// TPositionLog::Compare.
    using THoldings = std::map<std::pair<QString, EBuySell>, int>;
    bool TakePositions(const QString& account, const THoldings& holdings, qint64 askedAt, bool isSure,
                       const QDateTime& now);
    std::vector<TPositionState> GetPositions() const;
    struct TRoom {
        int Unbound;  // lots that the user's own closing orders leave,
        int Free;     //   and that the machine's leave too: another order can have them
    };
    /// Of the opening order's position. It looks through all orders.
    TRoom GetRoom(TOrderId opening) const;
    /// Those orders have left nothing for it, so it waits for their end; `why` as for SetObstacle.
    bool HoldBack(TOrderId opening, const QString& why) {
        RoleOf(opening).IsHeldBack = true;
        return SetObstacle(opening, why);
    }
    /// Whether it was ever held back.
    bool IsHeldBack(TOrderId opening) const { return RoleOf(opening).IsHeldBack; }
    /// The code's newest price is one at which these are to be closed.
    void SetReached(int code, const std::vector<int>& openings);
    /// Why nothing goes out for it though its price has come; false: that is known.
    bool SetObstacle(TOrderId opening, const QString& why) {
        return std::exchange(RoleOf(opening).Obstacle, why) != why;
    }
    /// Closing orders work or are waited for, or lists lack some of the machine's positions: a list may tell
    /// more at any time.
    bool IsUnsettled() const;
    /// Deals have closed all that the opening order brought; what a list lacks may still be there.
    bool IsClosed(TOrderId opening) const;

    /// Codes have numbers here; what hangs on one changes its version.
    struct TCodeItems {
        datacenter::TQuoteCode Code;
        std::vector<TEntryId> Entries;
        quint64 Version = 1;
        quint64 Looks = 0;  // at its price
    };
    const std::vector<TCodeItems>& Codes() const { return codes_; }
    int FindCode(const datacenter::TQuoteCode& code) const { return codeNumbers_.value(code, -1); }
    const std::vector<int>& LegCodes(TEntryId entry) const { return At(entry).Codes; }

private:
    struct TItem {
        TAutoEntry Entry;
        std::vector<TOrderId> Orders;  // of each leg
        std::vector<int> Codes;
        qint64 NotBefore = 0;
        bool IsBroken = false;
    };
    using TPositionKey = std::tuple<QString, QString, EBuySell>;  // account, code and opening side
    struct TPosition {
        TPositionLog Log;
        int Code = -1;  // of the lots
        QDateTime DealtOn = {};
    };
    struct TRole {
        TEntryId Entry = TEntryId::None;
        int Leg = 0;
        TOrderId Opening = TOrderId::None;
        std::vector<TOrderId> Closings = {};
        TPosition* Position = nullptr;  // that it opens or, for an opening order, closes
        QString Obstacle = {};
        quint64 ReachedAt = 0;                  // the last look that found its price reached
        TBookId Known = TBookId::None;          // when the position was last told
        bool IsSent = false, HasEnded = false;  // told to the position
        bool IsHeldBack = false;
        qint64 Price = 0;
    };

    const TItem& At(TEntryId entry) const { return entries_[size_t(entry)]; }
    const TRole& RoleOf(TOrderId order) const { return roles_[size_t(order)]; }
    TRole& RoleOf(TOrderId order) { return roles_[size_t(order)]; }
    TPosition& PositionOf(const QString& account, const QString& code, EBuySell side);
    TCoverLot LotOf(TOrderId opening) const;
    bool IsOfSpread(TOrderId opening) const { return Entry(EntryOf(opening)).Kind == EAutoKind::Spread; }
    /// What closing orders of others still want, by the position that they close.
    std::map<TPositionKey, int> GetClosedByOthers() const;
    void AddLot(TPositionState& state, TOrderId opening) const;
    /// Tells the position what the order's state means for it.
    void Settle(TOrderId order);
    void Touch(TEntryId entry);
    TAutoOrderRecord MakeRow(TOrderId order) const;
    QString DescribeLeg(const TAutoOrderRecord& leg, TOrderId order) const;

    const TOrderBook& book_;
    TOrderTracker orders_;
    std::deque<TItem> entries_;  // rows and pages look at them: they stay where they are
    std::vector<TRole> roles_;   // of each order
    std::map<TPositionKey, TPosition> positions_;
    QSet<QString> listed_;  // accounts whose positions were compared
    std::vector<TCodeItems> codes_;
    QHash<datacenter::TQuoteCode, int> codeNumbers_;
    QHash<QString, TEntryId> links_;
};

/// 未发出, 正报, 已报, 部成, 已成 ... by the state and what was dealt.
QString GetStateText(const TAutoOrderRecord& row);

}  // namespace trading
