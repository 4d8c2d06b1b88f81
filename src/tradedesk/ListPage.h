#pragma once

#include <QDateTime>
#include <QTimer>
#include <QWidget>

#include <functional>
#include <optional>
#include <vector>

#include "controls/grid/ReportList.h"
#include "tradedesk/TradeDesk.h"
#include "trading/AnswerTable.h"

namespace controls {
class TNoteLine;
}

namespace tradedesk {

/// A list that a server fills, or each account's server its part. It is asked for in the background, and only
/// a good answer replaces the rows of its account: those that could not be brought up to date stay, faint,
/// above a line that says so, and are asked for again.
class TListPage : public QWidget {
    Q_OBJECT
public:
    struct TQuestion {
        QString Account;
        std::function<trading::TTradeAnswer()> Ask;  // on another thread: holds copies
    };
    using TQuestions = std::function<std::vector<TQuestion>()>;

    /// `questions` is called for each refresh, and may leave accounts out. The log names the list by its
    /// windowTitle.
    TListPage(ITradeDesk& desk, TQuestions questions, QWidget* parent = nullptr);

    controls::TReportList& List() { return *list_; }
    /// Places of the cells that name a row; without them all do.
    void SetKeyCells(const QList<int>& places) { keyCells_ = places; }
    /// Fields above the list.
    void SetBar(QLayout* bar);

    void Refresh();
    /// Once for a burst of events, about a second after the first.
    void RefreshSoon();
    /// For questions about a row: why it may be another one's by now, after hours without an answer of the
    /// server; empty when it can't. Old rows are asked for again.
    QString GetStaleText(const QString& account);

Q_SIGNALS:
    /// No question is under way any more.
    void Answered();

protected:
    /// A good answer; the usual list puts the account before each row. False: ask again soon. Times are those
    /// of TCounterHub::Now.
    virtual bool Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt);
    virtual void ShowRows();
    void Show(std::vector<controls::TReportRow> rows);
    /// Selects the row with that text in the cell, for something new; not while the user works in the list.
    void PointTo(int cell, const QString& text);
    /// Its rows may be out of date.
    bool IsOld(const QString& account) const;
    /// The line below the list: what went wrong, behind whatever the list has to say itself.
    void ShowFaults();
    virtual QString GetNotice() const { return {}; }

    void showEvent(QShowEvent* event) override;

private:
    struct TPart {
        QString Account;
        std::function<trading::TTradeAnswer()> Ask = {};
        bool IsAsking = false, IsAskedAgain = false;
        QString Fault = {};       // why the last answer was none
        QDateTime GoodTime = {};  // of the last good one
        QString Remark = {};      // what a server said in place of rows
        std::vector<QStringList> Rows = {};
    };

    void Start(size_t part);
    void Finish(size_t part, const trading::TTradeAnswer& answer, qint64 askedAt);
    void AskFailedAgain();

    ITradeDesk& desk_;
    const TQuestions questions_;
    std::vector<TPart> parts_;
    QList<int> keyCells_;
    QTimer soon_, retry_;
    controls::TNoteLine* lblFault;
    controls::TReportList* list_;
};

}  // namespace tradedesk
