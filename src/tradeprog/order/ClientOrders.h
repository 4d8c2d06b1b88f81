#pragma once

#include <QHash>
#include <QSet>
#include <QTime>

#include "tradeprog/order/AnswerTables.h"
#include "tradeprog/order/OrderDraft.h"
#include "tradeprog/order/OrderReport.h"
#include "trading/OrderIdentity.h"

namespace tradeprog {

/// Today's orders, as the server listed them and as its reports and answers have changed them since.
class TClientOrders {
public:
    TClientOrders();

    /// Grows with each change. What a list shows is older than every change after it was asked for.
    int GetChange() const { return change_; }
    /// Orders that have changed since `asked` stay as they are; false then, and a newer list is wanted.
    bool Load(TClientTable table, int asked);
    /// On top, unless a list has brought it already. Another order that had this number goes.
    void AddPlaced(const TOrderDraft& order, const QString& orderNo, QTime time);

    /// What a report seems to say, until the server's next list: one that has come before doesn't count.
    /// False when nothing has changed.
    bool ApplyReport(const TLocalEntrust& report);
    /// On a new day order numbers begin anew.
    void ForgetReports() { reports_.clear(); }
    /// The server has taken the cancel.
    void SetCancelled(const QString& orderNo);

    bool Has(const QString& orderNo) const { return Find(orderNo) >= 0; }
    const TClientTable& Table() const { return table_; }
    /// Empty for a column that the list doesn't have.
    QString Cell(int row, const QString& title) const;
    QString State(int row) const { return Cell(row, QStringLiteral("状态")); }
    QString OrderNo(int row) const { return Cell(row, QStringLiteral("委托号")); }
    /// Whether the trade server takes a cancel for an order with that word in its list.
    static bool CanCancel(const QString& state);
    /// The same, unless nothing is left of it or a cancel was taken.
    bool IsOpen(const QString& orderNo) const;
    /// With number, code, side, kind, price and quantity, for a text; the number alone when it isn't listed.
    QString Describe(const QString& orderNo) const;
    /// The order that has the number now; nothing when none is listed.
    std::optional<trading::TOrderIdentity> Identify(const QString& orderNo) const;
    /// Empty for an order that isn't listed, also when its number has gone to another one.
    QString StateOf(const trading::TOrderIdentity& order) const;

private:
    int Find(const QString& orderNo) const;
    qint64 Number(int row, QStringView title) const;
    bool HasEnded(int row) const;
    void Set(int row, QStringView title, const QString& text);
    void NoteChange(int row) { changed_[OrderNo(row)] = ++change_; }

    TClientTable table_;
    QSet<QString> cancelling_;  // shown as cancelled; their reports are still to come
    QSet<QString> placed_;      // their time is this computer's, no list has named them
    QSet<QString> reports_;     // their texts
    QHash<QString, int> changed_;
    int change_ = 0;
};

/// The captions of every list of orders.
QStringList OrderTitles();
/// As a row under such titles names it.
trading::TOrderIdentity ReadIdentity(const QStringList& titles, const QStringList& row);
/// Orders that close a position bind no money, whatever the server writes, and a side has one word.
void TidyOrders(TClientTable& orders);

}  // namespace tradeprog
