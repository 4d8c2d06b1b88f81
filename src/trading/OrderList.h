#pragma once

#include <QStringList>
#include <QTime>

#include <vector>

#include "trading/AnswerTable.h"
#include "trading/OrderReport.h"

namespace trading {

/// An order that the counter has accepted.
struct TPlacedOrder {
    QString OrderNo;  // empty when the answer named none
    QString Account;
    QString Code;
    int BuySell = 0;
    int OpenClose = 0;
    QString Price;
    int Quantity = 0;
};

/// Today's orders of all accounts, as the counter listed them and as its reports have changed them since.
class TOrderList {
public:
    /// Places of a row's cells; what the counter adds behind them is only shown.
    enum ECell : int {
        State,
        OrderNo,
        Account,
        Code,
        OpenClose,
        BuySell,
        Price,
        Quantity,
        Dealt,
        Cancelled,
        Time,
        DealPrice = 13,
    };

    struct TRow {
        QStringList Cells;
        qint64 AskedAt = 0;            // a report that came before is contained in the row
        qint64 AnsweredAt = 0;         // one that came in between may be
        bool IsCancelAssumed = false;  // the counter took the cancel; its report is still to come

        QString Cell(int place) const { return Cells.value(place); }
        void Set(int place, const QString& text);
    };

    enum class EReport {
        NoOrder,  // none of this list, or one that has ended
        Changed,
        Unsure,  // perhaps counted already: ask the counter again
    };

    void Clear() { rows_.clear(); }
    /// Adds one account's orders; the times are those of TCounterHub::Now.
    void Append(ECounterType type, const TAnswerTable& table, qint64 askedAt, qint64 answeredAt);
    /// On top.
    void AddPlaced(ECounterType type, const TPlacedOrder& order, QTime time);
    EReport ApplyReport(const TOrderReport& report, qint64 arrivedAt);

    /// Only an order that waits, wholly or in part, can be cancelled.
    static bool CanCancel(const TRow& row);
    void SetCancelled(const QString& orderNo, const QString& account);

    const std::vector<TRow>& Rows() const { return rows_; }

private:
    std::vector<TRow> rows_;
};

/// Titles for a list in which an order stands before the counter has sent its own.
QStringList DefaultOrderTitles();

/// The place of the account that a row names. Lists may drop leading zeros, so a name that only equals it as
/// a number will do when there is no other such name. -1: none, -2: several.
int FindAccount(const QStringList& accounts, const QString& name);

}  // namespace trading
