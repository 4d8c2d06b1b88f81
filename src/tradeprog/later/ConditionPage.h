#pragma once

#include <QDeadlineTimer>
#include <QTimer>

#include "tradeprog/later/ConditionList.h"
#include "tradeprog/windows/OrderPanel.h"
#include "tradeprog/windows/QueryPages.h"

class QComboBox;
class QLineEdit;
class QPushButton;

namespace tradeprog::later {

/// The page with conditional orders: watches the quotes, sends the orders that are due, and lets the user add
/// and delete them.
class TConditionPage : public TQueryPage {
    Q_OBJECT
public:
    /// How long a refused order isn't sent again, in milliseconds: the first time, and at most. A server may
    /// lock an account that it refuses too often.
    inline static int FirstPause = 6000, LongestPause = 30000;

    explicit TConditionPage(TOrderDesk& desk);
    ~TConditionPage() override;

    /// To be called when this program has the lock. Until then, another program watches the rows.
    void Begin(bool isStart);
    /// Asks the user, once the prices are known, whether to watch the paused rows again. Unless he says yes,
    /// they stay paused, and the next start asks again.
    void AskAboutPaused();

    void Query() override;
    bool QueriesWhenShown() const override { return false; }
    bool TakesOrders() const override { return true; }
    const TPanelUse* GetPanelUse() const override { return &use_; }
    QString GetNotice() const override;

    bool IsEmpty() const { return conditions_.Rows().empty(); }
    /// Whether the program that watches the rows does so at the server of this logon. It pauses those of
    /// other servers.
    bool IsWatchedHere() const;
    /// A warning for a user who ends the program; empty if there is none.
    QString GetEndWarning();
    /// Orders that were being sent when the program ended, for a message at the start.
    QStringList GetUnknown() const;

Q_SIGNALS:
    void RowsChanged();

private:
    void BuildInputs();
    std::optional<TOrderProblem> Take(TOrderDraft order);
    void TakeQuote(const QString& code);
    /// Takes the server's answer about a quote. If it has no price, the last known quote counts.
    void TakeAnswer(const QString& code, const TClientQuote& quote);
    /// False while the password is one that the server has refused: each further try might lock the account.
    bool CanSend() const { return !isPasswordRefused_; }
    void Send(int id);
    /// Checks the price once more, right before an order is sent: the quote may be from a backlog, or the
    /// order may have waited for another one. If in doubt, asks the server and returns false; the answer then
    /// sends what is due.
    bool IsStillDue(int id);
    bool MarkSent(int id);
    void TakeResult(int id, const QString& name, const TOrderResult& result);
    /// Lets a refused order wait again, and tells the user the reason, each one only once. A refused password
    /// is always told, as it stops all orders.
    void TryLater(int id, const QString& reason);
    void FollowOrders();
    void Delete(const QList<int>& ids);
    void AskNow();
    QSet<QString> GetCodes(const QList<int>& ids) const;
    /// Tells the user when rows can't be watched, as there are no live quotes, and when that is over.
    void TellBlind();
    /// nullptr if there is no live quote.
    const TClientQuote* FindQuote(const QString& code) const;
    /// Checks the rows of a code that has just begun to be watched, and requests a new quote.
    void ShowPrice(const QString& code);
    QString Describe(int id) const;
    QStringList Describe(const QList<int>& ids) const;
    void ShowRows();

    TConditionList conditions_;
    TReportList* list_;
    QList<QPushButton*> buttons_;
    TPanelUse use_;
    QComboBox *ComboBox5, *ComboBox4;  // price flag, comparison
    QLineEdit *Edit1, *Edit2;          // trigger price, crossings
    int shownChange_ = 0;
    QTimer askLater_, blind_;
    bool isBlindTold_ = false;
    QSet<int> queued_;
    QSet<int> new_;  // rows that haven't been compared with a price yet
    struct TAnswer {
        TClientQuote Quote;
        qint64 Time = 0, AskedAt = 0;  // by `ClockNow`: when it came, and when the next one was requested
    };
    QHash<QString, TAnswer> answers_;  // by code
    struct TRefusal {
        int Session = 0;  // the code's session when the order was last due
        int Pause = 0;    // length in milliseconds
        QDeadlineTimer Rest{0};
        QSet<QString> Told;  // reasons that the user was told
    };
    QHash<int, TRefusal> refused_;
    QString sentPassword_;  // of the order that was sent last
    bool isPasswordRefused_ = false;
};

}  // namespace tradeprog::later
