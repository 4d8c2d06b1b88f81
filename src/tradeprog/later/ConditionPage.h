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

/// The orders that wait for a price: watches the quotes, sends what is due, and lets the user add and delete.
class TConditionPage : public TQueryPage {
    Q_OBJECT
public:
    /// Milliseconds in which no quote sends a refused order again: at first, and at most. A server may lock
    /// an account that it refuses too often.
    inline static int FirstPause = 6000, LongestPause = 30000;

    explicit TConditionPage(TOrderDesk& desk);
    ~TConditionPage() override;

    /// Until then the rows are only shown: another program watches them.
    void Begin(bool isStart);
    /// As soon as their prices are known. Only a yes has them watched; after all else they stay as they are,
    /// and the next start asks again.
    void AskAboutPaused();

    void Query() override;
    bool QueriesWhenShown() const override { return false; }
    bool TakesOrders() const override { return true; }
    const TPanelUse* GetPanelUse() const override { return &use_; }
    QString GetNotice() const override;

    bool IsEmpty() const { return conditions_.Rows().empty(); }
    /// What the user should know before the program ends.
    QString GetEndWarning();
    /// Orders that were on their way when the program ended, for a message at the start.
    QStringList GetUnknown() const;

Q_SIGNALS:
    void RowsChanged();

private:
    void BuildInputs();
    std::optional<TOrderProblem> Take(TOrderDraft order);
    void TakeQuote(const QString& code);
    /// Without a price in it the last one counts.
    void TakeAnswer(const QString& code, const TClientQuote& quote);
    /// Not with a password that was refused: each try may be the one that locks the account.
    bool CanSend() const;
    void Send(int id);
    /// Its price may be over, when it has piled up or when another order was to be answered first. Asks the
    /// server when it must: then the answer sends what is due.
    bool IsStillDue(int id);
    bool MarkSent(int id);
    void TakeResult(int id, const QString& name, const TOrderResult& result);
    /// The order waits again, and the user is told why, once for each reason.
    void TryLater(int id, const QString& reason);
    void FollowOrders();
    void Delete(const QList<int>& ids);
    void AskNow();
    QSet<QString> GetCodes(const QList<int>& ids) const;
    /// Tells when nobody watches some rows, as their prices are old, and when that is over.
    void TellBlind();
    /// nullptr without one that counts.
    const TClientQuote* FindQuote(const QString& code) const;
    /// As soon as it is watched, a row must know where the price is.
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
    struct TAnswer {
        TClientQuote Quote;
        qint64 Time = 0, AskedAt = 0;  // by ClockNow; the second one while another is on its way
    };
    QHash<QString, TAnswer> answers_;  // by code
    struct TRefusal {
        int Session = 0;  // of the code
        int Pause = 0;    // milliseconds
        QDeadlineTimer Rest{0};
        QSet<QString> Told;  // reasons
    };
    QHash<int, TRefusal> refused_;
    std::optional<QString> refusedPassword_;
};

}  // namespace tradeprog::later
