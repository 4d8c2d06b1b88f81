#pragma once

#include <QSet>
#include <QTime>

#include "tradeprog/order/AnswerTables.h"
#include "tradeprog/order/OrderDraft.h"
#include "tradeprog/order/OrderReport.h"

namespace tradeprog {

/// Today's orders, as the server listed them and as its reports have changed them since.
class TClientOrders {
public:
    TClientOrders();

    void Load(TClientTable table);
    /// On top.
    void AddPlaced(const TOrderDraft& order, const QString& orderNo, QTime time);

    enum class EReport {
        NotListed,
        Final,  // the order had ended before
        Changed,
        Unsure,  // counted already, perhaps: ask the server again
    };
    EReport ApplyReport(const TLocalEntrust& report);
    /// The server has taken the cancel.
    void SetCancelled(const QString& orderNo);

    const TClientTable& Table() const { return table_; }
    /// Empty for a column that the list doesn't have.
    QString Cell(int row, const QString& title) const;
    QString State(int row) const { return Cell(row, QStringLiteral("状态")); }
    QString OrderNo(int row) const { return Cell(row, QStringLiteral("委托号")); }
    static bool CanCancel(const QString& state);

private:
    int Find(const QString& orderNo) const;
    int Number(int row, QStringView title) const { return Cell(row, title.toString()).toInt(); }
    void Set(int row, QStringView title, const QString& text);

    TClientTable table_;
    QSet<QString> cancelling_;  // shown as cancelled; their reports are still to come
};

/// The captions of every list of orders.
QStringList OrderTitles();

}  // namespace tradeprog
