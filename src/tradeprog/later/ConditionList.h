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
/// kept in the day's file at each change. Users that differ only in letter case share that file.
class TConditionList {
public:
    enum EColumn : int {
        State,  // 未报 waits, 正报 is on its way, 已报 and after that what the list of orders says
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
        Id,  // not shown and not kept: tells equal rows apart
        ColumnCount,
    };
    static QStringList Titles();

    explicit TConditionList(QString user);

    const std::vector<QStringList>& Rows() const { return rows_; }
    /// Empty for one that is gone.
    QString Cell(int id, EColumn column) const;
    int CountWaiting() const;

    struct TCondition {
        bool ByLastPrice = false;  // else by the price at which the order would trade
        QString Way, Trigger, Times;
    };
    /// On top.
    void Add(const TOrderDraft& order, const TCondition& condition);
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
    /// Nothing for a row that names no order.
    std::optional<TOrderDraft> GetOrder(int id) const;

    /// Rows that were on their way when the program ended, and that nobody has been told of.
    const QList<int>& GetUnknown() const { return unknown_; }
    /// Rows that would be lost now, because the file can't be written.
    int CountUnsaved() const;

    /// Into the file of the day; a disk without room takes the states alone. False when an order that was
    /// sent or deleted still waits there. Not after `Stop`: another program keeps it now.
    bool Save();
    void Stop() { stopped_ = true; }
    /// Grows with each change.
    int GetChange() const { return change_; }

private:
    QStringList* Find(int id);
    const QStringList* Find(int id) const { return const_cast<TConditionList*>(this)->Find(id); }
    void Load();
    bool Write(const QString& others);
    bool SaveStates() const;

    const QString user_;
    std::vector<QStringList> rows_;
    QList<int> saved_;  // ids of the user's rows in the file, in their order there
    QList<int> unknown_;
    int lastId_ = 0, change_ = 0;
    bool stopped_ = false;
};

}  // namespace tradeprog::later
