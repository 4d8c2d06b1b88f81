#pragma once

#include <QDateTime>
#include <QDeadlineTimer>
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

/// A list that is loaded from a server, with one request for each account. If a request fails, the old rows
/// of that account stay, in a faint colour; the line below the list says why, and the request is repeated.
/// Rows from before the page was hidden are faint, too, until the answer comes.
class TListPage : public QWidget {
    Q_OBJECT
public:
    struct TQuestion {
        QString Account;
        std::function<trading::TTradeAnswer()> Ask;  // runs on another thread, so it holds copies
        int MostRows = 0;  // that the server sends; an answer with as many may lack some
    };
    using TQuestions = std::function<std::vector<TQuestion>()>;

    /// `questions` makes the requests for each refresh, and may leave accounts out. The log names the list by
    /// its `windowTitle`.
    TListPage(ITradeDesk& desk, TQuestions questions, QWidget* parent = nullptr);

    controls::TReportList& List() { return *list_; }
    /// The columns that identify a row, to keep it selected after a refresh; by default all.
    void SetKeyCells(const QList<int>& places) { keyCells_ = places; }
    /// Adds a layout of fields above the list.
    void SetBar(QLayout* bar);

    void Refresh();
    /// Refreshes about a second later, once for all calls until then.
    void RefreshSoon();
    /// To be called before the user acts on a row. If the rows are over an hour old, an order's number may be
    /// another one's by now: refreshes the list and returns a message for him. Else returns an empty text.
    QString GetStaleText(const QString& account);

Q_SIGNALS:
    /// All requests have ended.
    void Answered();

protected:
    /// Stores the rows of a good answer, with the account before each. False if the list should be loaded
    /// again soon. `askedAt` is a time of `TCounterHub::Now`.
    virtual bool Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt);
    virtual void ShowRows();
    void Show(std::vector<controls::TReportRow> rows);
    /// Selects the row with these key cells, such as a new order, unless the list has the focus.
    void PointTo(const QStringList& row);
    /// Whether the account's rows may be out of date: its latest request failed, or hasn't been answered
    /// since the page was hidden.
    bool IsOld(const QString& account) const;
    /// Updates the line below the list: what `GetNotice` returns, then the requests that have failed or are
    /// late.
    void ShowFaults();
    virtual QString GetNotice() const { return {}; }

    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

    bool isFollowed_ = false;  // whether the rows are kept up to date while the page is hidden

private:
    struct TPart {
        QString Account;
        std::function<trading::TTradeAnswer()> Ask = {};
        int MostRows = 0;
        bool IsAsking = false, IsAskedAgain = false;
        QDeadlineTimer Patience = {};  // until the user is shown that the answer is late
        bool WasHidden = false;        // the page, since the last good answer
        QString Fault = {};            // why the latest request failed; else empty
        QDateTime GoodTime = {};       // of the last good answer
        QString Remark = {};           // the server's text if it sent no rows; or that some may be missing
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
