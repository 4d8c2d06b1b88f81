#pragma once

#include <QStringList>
#include <QTime>

#include <deque>
#include <vector>

#include "trading/AnswerTable.h"
#include "trading/OrderReport.h"
#include "trading/OrderTexts.h"
#include "trading/Sides.h"

namespace trading {

/// An order that the counter has accepted.
struct TPlacedOrder {
    QString OrderNo;  // empty when the answer named none
    QString Account;
    QString Code;
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    QString Price = {};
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
        QString Owner = {};     // the account as it is logged in; a cell may have lost its zeros
        qint64 AskedAt = 0;     // a report that came before is contained in the row
        qint64 AnsweredAt = 0;  // one that came in between may be
        qint64 ChangedAt = 0;   // when it was placed or its cancel taken here; 0: as the counter listed it
        bool IsCancelAssumed = false;  // the counter took the cancel; its report is still to come

        QString Cell(int place) const { return Cells.value(place); }
        void Set(int place, const QString& text);
        EOrderState GetState() const;
        bool HasEnded() const;
    };

    enum class EReport {
        NoOrder,  // none of this list: ask the counter
        Ended,    // the order has ended, or the list contains the report
        Changed,
        Unsure,  // perhaps counted already: ask the counter again
    };

    /// Takes the account's orders as the counter listed them, in place of its rows; the times are those of
    /// TCounterHub::Now. What happened since it was asked stays: orders placed, cancels taken, reports.
    /// False when one of those may count twice: ask again.
    bool Replace(ECounterType type, const QString& account, const TAnswerTable& table, qint64 askedAt,
                 qint64 answeredAt);
    /// On top, unless a list that was asked for meanwhile has it already.
    void AddPlaced(ECounterType type, const TPlacedOrder& order, QTime time);
    EReport ApplyReport(const TOrderReport& report, qint64 arrivedAt);

    /// Only an order that waits, wholly or in part, can be cancelled.
    static bool CanCancel(const TRow& row);
    void SetCancelled(const QString& orderNo, const QString& account);

    const std::vector<TRow>& Rows() const { return rows_; }
    /// nullptr when no row has the number.
    const TRow* Find(const QString& orderNo) const;

private:
    struct TRecentReport {
        TOrderReport Report;
        qint64 ArrivedAt;
    };

    TRow* FindRow(const QString& orderNo) { return const_cast<TRow*>(std::as_const(*this).Find(orderNo)); }
    EReport Apply(const TOrderReport& report, qint64 arrivedAt);

    std::vector<TRow> rows_;
    std::deque<TRecentReport> recent_;  // to be applied again to a list that was asked for before
};

/// Titles for a list in which an order stands before the counter has sent its own.
QStringList DefaultOrderTitles();

/// The place of the account that a row names. Lists may drop leading zeros, so a name that only equals it as
/// a number will do when there is no other such name. -1: none, -2: several.
int FindAccount(const QStringList& accounts, const QString& name);

}  // namespace trading
