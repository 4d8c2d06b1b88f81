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

/// The conditional orders of one user. Each one is sent when the market price has crossed its trigger price
/// often enough. The rows are saved at each change, and stay until their order was sent or deleted, also
/// after midnight or a restart. Users whose names differ only in letter case share the file.
class TConditionList {
public:
    enum EColumn : int {
        State,  // 未报: waiting; 暂停: paused; 正报: being sent; later as in the list of orders
        Code,
        Kind,
        Side,
        Price,
        Quantity,
        Reference,  // 最新价, 卖价 or 买价
        Way,        // >= or <=
        Trigger,
        Wanted,   // number of crossings, the last of which sends the order
        Counted,  // number of the next crossing
        IsOutside,
        Reason,
        OrderNo,
        Id,      // hidden and not saved: distinguishes equal rows
        Day,     // hidden: yyyymmdd, the day since which the row has its state; a pause doesn't change it
        Server,  // hidden: the server at which the row waits
        Since,   // hidden: the day on which the row was made
        ColumnCount,
    };
    static QStringList Titles();
    static inline const QString WaitingText = QStringLiteral("未报"), PausedText = QStringLiteral("暂停");

    /// `server` is the one to which this program would send the orders. `keeps`: see `Keep`.
    TConditionList(QString user, QString server, bool keeps = true);

    /// Reads the file. From now on this program alone writes it and watches the rows. Rows are paused until
    /// the user resumes them if they wait at another server or, with `isStart`, are from an earlier day:
    /// nobody has watched them since the last program ended.
    void Keep(bool isStart);
    bool IsKept() const { return keeps_; }
    /// To be called on a new day. Removes the rows whose orders were sent before: the server knows their
    /// state.
    void DropOld();
    /// To be called when another program takes over the file.
    void Stop() { keeps_ = false; }
    /// Reads what the program that keeps the file has written since.
    void ReadAgain();

    const std::vector<QStringList>& Rows() const { return rows_; }
    QList<int> GetWaiting() const { return WithState(WaitingText); }
    QList<int> GetPaused() const { return WithState(PausedText); }
    /// Empty if the row is gone.
    QString Cell(int id, EColumn column) const;

    struct TCondition {
        bool ByLastPrice = false;  // otherwise the ask for a buyer, the bid for a seller
        QString Way, Trigger, Times;
    };
    /// Adds a row on top. Returns false if the file can't be written: the row is watched, but will be lost
    /// when the program ends.
    bool Add(const TOrderDraft& order, const TCondition& condition);
    /// Returns false if the file can't be written, not even in place: the rows would be back after the next
    /// start.
    bool Remove(const QSet<int>& ids);
    /// To be called right before the order is sent. If it returns false, the order must not be sent.
    bool MarkSent(int id);
    /// Changes several cells, and saves the file once.
    void Change(int id, const QList<std::pair<EColumn, QString>>& cells);

    /// Counts crossings, and returns the rows whose order is due. These are returned again for each quote
    /// until their state changes.
    QList<int> TakeQuote(const TClientQuote& quote);
    /// What a quote means for a row, without counting a crossing.
    struct TLook {
        QString Price;        // the price that the row compares; empty if there is none
        bool IsDue = false;   // the order would be sent at once
        bool IsPast = false;  // the price meets the condition, but only counts when it has left and returns
    };
    TLook LookAt(int id, const TClientQuote& quote) const;
    /// Nothing if the row has no complete order.
    std::optional<TOrderDraft> GetOrder(int id) const;

    /// Rows whose order was being sent when the program ended.
    const QList<int>& GetUnknown() const { return unknown_; }
    /// Lets paused rows wait again, now at this server.
    void Resume(const QList<int>& ids);
    /// Number of rows that aren't in the file, as it can't be written: they are lost when the program ends.
    int CountUnsaved() const;

    /// Saves the rows; on a full disk, only their states. Returns false if an order that was sent or deleted
    /// is still waiting in the file.
    bool Save();
    /// Counts the changes.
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
    QList<int> saved_;  // ids of the user's rows in the file, in the same order
    QList<int> unknown_;
    int lastId_ = 0, change_ = 0;
    bool keeps_ = false;
};

}  // namespace tradeprog::later
