#pragma once

#include <deque>

#include "trading/auto/AutoPrices.h"
#include "trading/auto/OrderTracker.h"

namespace trading {

enum class EAutoTable {
    Queued,  // what was armed, with what became of it
    Sent,    // orders, the closing ones too
    Held,    // positions that came out of them
    Closed,
};

/// Everything that the user has armed since the start of the program, the orders that came out of it and the
/// positions that these hold. One set for immediate orders, triggers and spreads; it lives in memory only and
/// decides nothing.
class TAutoTables {
public:
    /// `changed` hears of orders, see TOrderTracker.
    explicit TAutoTables(std::function<void(int order)> changed);
    Q_DISABLE_COPY_MOVE(TAutoTables)

    // For pages and windows.
    /// In the order in which they came; a spread has a row for each leg.
    std::vector<TAutoOrderRecord> GetRows(EAutoKind kind, EAutoTable table, const QDateTime& now) const;
    /// The thing that was armed, whose link a row names.
    const TAutoEntry* Find(const QString& link) const;
    /// Things that the machine would still act on.
    int CountArmed(EAutoKind kind, const QDateTime& now) const;
    /// A line for each of them.
    QStringList DescribeArmed(const QDateTime& now) const;
    /// Why it doesn't fit beside what is armed; empty when it does.
    QString GetFullText(const TAutoEntry& entry, const QDateTime& now) const;

    // For the monitors. Things are known by their place, orders by their number in the tracker.
    int Add(TAutoEntry entry);
    int Count() const { return int(entries_.size()); }
    const TAutoEntry& Entry(int entry) const { return entries_[entry].Entry; }
    int EntryOf(int order) const { return roles_[order].Entry; }
    int LegOf(int order) const { return roles_[order].Leg; }
    /// The leg's opening order; -1: none yet, or it never left.
    int OrderOf(int entry, int leg) const;
    /// The order whose position this one closes; -1: none of these.
    int OpeningOf(int order) const { return roles_[order].Opening; }
    /// Nothing is to be sent for it before that time, on the clock of TCounterHub::Now.
    qint64& NotBefore(int entry) { return entries_[entry].NotBefore; }
    /// A spread of which only a part was placed: nothing watches it.
    void SetBroken(int entry);
    bool IsWaiting(int entry) const;
    /// Whether its positions are to be closed by the machine.
    bool IsWatched(int entry) const;
    /// What an opening order still holds, and what of that no closing order was sent for.
    int Held(int opening) const;
    int ToClose(int opening) const;
    /// Whether a closing order went out for it.
    bool IsClosing(int opening) const;

    int StartOpening(int entry, int leg, qint64 price, const QString& priceText, const QDateTime& now);
    int StartClosing(int opening, qint64 price, const QString& priceText, const QDateTime& now);
    /// As TOrderTracker::TakeAnswer.
    bool TakeAnswer(int order, ECounterType type, const TTradeAnswer& answer, const QDateTime& now);
    TOrderTracker& Orders() { return orders_; }
    const TOrderTracker& Orders() const { return orders_; }

    /// The counter holds so many of the account's positions in that contract, on the side that opened them.
    /// What is watched beyond them was closed by somebody else: it is taken off. The answer is how much.
    int TakePosition(const QString& account, const QString& tradeCode, EBuySell side, int quantity);

    /// Codes have numbers here; what hangs on one changes its version.
    struct TCodeItems {
        datacenter::TQuoteCode Code;
        std::vector<int> Entries;
        quint64 Version = 1;
    };
    const std::vector<TCodeItems>& Codes() const { return codes_; }
    int FindCode(const datacenter::TQuoteCode& code) const { return codeNumbers_.value(code, -1); }
    const std::vector<int>& LegCodes(int entry) const { return entries_[entry].Codes; }

private:
    struct TItem {
        TAutoEntry Entry;
        std::vector<int> Orders, Codes;  // of each leg
        qint64 NotBefore = 0;
        bool IsBroken = false;
    };
    struct TRole {
        int Entry = 0, Leg = 0;
        int Opening = -1;
        std::vector<int> Closings = {};
        int TakenOff = 0;  // closed by somebody else
        qint64 Price = 0;
    };

    void Touch(int entry);
    bool IsArmed(int entry, const QDateTime& now) const;
    TAutoOrderRecord MakeRow(int order) const;

    TOrderTracker orders_;
    std::deque<TItem> entries_;  // rows and pages look at them: they stay where they are
    std::vector<TRole> roles_;   // of each order
    std::vector<TCodeItems> codes_;
    QHash<datacenter::TQuoteCode, int> codeNumbers_;
    QHash<QString, int> links_;
};

/// 未发出, 正报, 已报, 部成, 已成 ... by the state and what was dealt.
QString GetStateText(const TAutoOrderRecord& row);

}  // namespace trading
