#pragma once

#include <QHash>
#include <QSet>
#include <QTime>

#include "tradeprog/order/AnswerTables.h"
#include "tradeprog/order/OrderDraft.h"
#include "tradeprog/order/OrderReport.h"
#include "trading/OrderIdentity.h"

namespace tradeprog {

/// Today's orders: the server's last list, with the changes from later reports and answers.
class TClientOrders {
public:
    TClientOrders();

    /// Counts the changes. A list from the server lacks those that were made after it was requested.
    int GetChange() const { return change_; }
    /// Takes over the server's list, requested when `GetChange` was `asked`. Orders that have changed since
    /// then stay as they are; the function then returns false, and a newer list is needed. `keepsEnded`:
    /// orders that the server leaves out since they have ended stay in their places. Otherwise the next row
    /// would move under the mouse of a user who cancels one order after the other.
    bool Load(TClientTable table, int asked, bool keepsEnded = false);
    /// Adds an accepted order on top, unless the server's list had it already. An old order with the same
    /// number is removed.
    void AddPlaced(const TOrderDraft& order, const QString& orderNo, QTime time);

    /// Applies a report, until the server's next list replaces the result. A report that came before is
    /// ignored. Returns false if nothing has changed.
    bool ApplyReport(const TLocalEntrust& report);
    /// To be called on a new day, when order numbers start again and a new report may equal an old one.
    void ForgetReports() { reports_.clear(); }
    /// To be called when the server has accepted the cancel.
    void SetCancelled(const QString& orderNo);

    bool Has(const QString& orderNo) const { return Find(orderNo) >= 0; }
    const TClientTable& Table() const { return table_; }
    /// Empty if the list has no such column.
    QString Cell(int row, const QString& title) const;
    QString State(int row) const { return Cell(row, QStringLiteral("状态")); }
    QString OrderNo(int row) const { return Cell(row, QStringLiteral("委托号")); }
    /// Whether the trade server accepts a cancel for an order whose state has this text in its list.
    static bool CanCancel(const QString& state);
    /// Whether the order can be cancelled, something is left of it, and no cancel was accepted yet.
    bool IsOpen(const QString& orderNo) const;
    /// The order in one line, with number, code, side, kind, price and quantity; only the number if it isn't
    /// listed.
    QString Describe(const QString& orderNo) const;
    /// The order that has this number now, if there is one.
    std::optional<trading::TOrderIdentity> Identify(const QString& orderNo) const;
    /// The order's state; empty if it isn't listed, or if its number belongs to another order now.
    QString StateOf(const trading::TOrderIdentity& order) const;

private:
    int Find(const QString& orderNo) const;
    qint64 Number(int row, QStringView title) const;
    bool HasEnded(int row) const;
    void Set(int row, QStringView title, const QString& text);
    void NoteChange(int row) { changed_[OrderNo(row)] = ++change_; }

    TClientTable table_;
    QSet<QString> cancelling_;  // orders shown as cancelled, whose reports are still to come
    QSet<QString> placed_;   // orders that no list has included yet: their time is from this computer's clock
    QSet<QString> reports_;  // texts of the reports so far
    /// Orders that had ended in the server's last list. If the next one lacks them, they are from an earlier
    /// day.
    QSet<QString> listedEnded_;
    QHash<QString, int> changed_;
    int change_ = 0;
};

/// The column titles of all lists of orders.
QStringList OrderTitles();
/// The order in a row with these titles.
trading::TOrderIdentity ReadIdentity(const QStringList& titles, const QStringList& row);
/// Sets the margin of orders that close a position to 0, whatever the server says, and gives each side only
/// one name.
void TidyOrders(TClientTable& orders);

}  // namespace tradeprog
