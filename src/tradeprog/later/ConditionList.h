#pragma once

#include <QHash>
#include <QSet>
#include <QStringList>

#include <functional>
#include <optional>
#include <vector>

#include "tradeprog/order/OrderDraft.h"
#include "tradeprog/order/Quotes.h"

namespace tradeprog::later {

/// Orders that go out when the market has crossed into a price often enough: the rows of one user's list,
/// kept in a file at each change. A row lives until it has fired or is deleted, also over midnight and over
/// the program's end. Users that differ only in letter case share the file.
class TConditionList {
public:
    enum EColumn : int {
        State,  // 未报 waits, 暂停 waits unwatched, 正报 is on its way; then what the list of orders says
        Code,
        Kind,
        Side,
        Price,
        Quantity,
        Reference,  // 最新价, 卖价 or 买价
        Way,        // >= or <=
        Trigger,
        Wanted,   // crossings, the last of which sends
        Counted,  // the next one
        IsOutside,
        Reason,
        OrderNo,
        Id,      // not shown and not kept: tells equal rows apart
        Day,     // not shown: since when it has its state, yyyymmdd; a pause leaves it
        Server,  // not shown: at which it waits
        Since,   // not shown: the day on which it was made
        ColumnCount,
    };
    static QStringList Titles();
    static inline const QString WaitingText = QStringLiteral("未报"), PausedText = QStringLiteral("暂停");

    /// `server`: where this program would send them. `keeps`: see `Keep`.
    TConditionList(QString user, QString server, bool keeps = true);

    /// Reads the file; from now on this program alone writes it, and watches the rows. Paused until the user
    /// says so are those that wait at another server and, as nobody watched between an earlier program's end
    /// and a start, those of an earlier day.
    void Keep(bool isStart);
    bool IsKept() const { return keeps_; }
    /// Another program keeps the file now.
    void Stop() { keeps_ = false; }
    /// What the one that keeps it has written since.
    void ReadAgain();

    const std::vector<QStringList>& Rows() const { return rows_; }
    QList<int> GetWaiting() const { return WithState(WaitingText); }
    QList<int> GetPaused() const { return WithState(PausedText); }
    /// Empty for one that is gone.
    QString Cell(int id, EColumn column) const;

    struct TCondition {
        bool ByLastPrice = false;  // else by the price at which the order would trade
        QString Way, Trigger, Times;
    };
    /// On top. False when the file can't be written: it waits, but would be lost with the program.
    bool Add(const TOrderDraft& order, const TCondition& condition);
    /// Like the next one false when the file can't be written, not even in place: after the next start it
    /// would bring them back.
    bool Remove(const QSet<int>& ids);
    /// Right before the order goes out. False: it waits on, and must not be sent.
    bool MarkSent(int id);
    /// Several cells at once, in one writing.
    void Change(int id, const QList<std::pair<EColumn, QString>>& cells);

    /// Counts crossings. The rows whose order is due now; each again with the next quote, until its state
    /// changes.
    QList<int> TakeQuote(const TClientQuote& quote);
    /// What the quote means to a row that is not watched.
    struct TLook {
        QString Price;       // that it waits for; empty when there is none
        bool IsDue = false;  // it would go out at once
    };
    TLook LookAt(int id, const TClientQuote& quote) const;
    /// Nothing for a row that names no order.
    std::optional<TOrderDraft> GetOrder(int id) const;

    /// Rows that were on their way when the program ended, and that nobody has been told of.
    const QList<int>& GetUnknown() const { return unknown_; }
    /// They wait at this server from now on.
    void Resume(const QList<int>& ids);
    /// Rows that would be lost now, because the file can't be written.
    int CountUnsaved() const;

    /// A disk without room takes the states alone. False when an order that was sent or deleted still waits
    /// there.
    bool Save();
    /// Grows with each change.
    int GetChange() const { return change_; }

private:
    QList<int> WithState(const QString& state) const;
    QStringList* Find(int id);
    const QStringList* Find(int id) const { return const_cast<TConditionList*>(this)->Find(id); }
    void Load(bool isStart);
    bool Write(const QString& others);
    bool SaveStates() const;

    const QString user_, server_;
    std::vector<QStringList> rows_;
    QList<int> saved_;  // ids of the user's rows in the file, in their order there
    QList<int> unknown_;
    int lastId_ = 0, change_ = 0;
    bool keeps_ = false;
};

}  // namespace tradeprog::later
