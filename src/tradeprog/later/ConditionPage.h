#pragma once

#include <QDeadlineTimer>

#include "tradeprog/later/ConditionList.h"
#include "tradeprog/windows/OrderPanel.h"
#include "tradeprog/windows/QueryPages.h"

class QComboBox;
class QLineEdit;

namespace tradeprog::later {

/// The orders that wait for a price: watches the quotes, sends what is due, and lets the user add and delete.
class TConditionPage : public TQueryPage {
    Q_OBJECT
public:
    /// `withdrawn`: what waits belongs to another server.
    TConditionPage(TOrderDesk& desk, bool withdrawn);
    ~TConditionPage() override;

    void Query() override { ShowRows(); }
    bool QueriesWhenShown() const override { return false; }
    bool TakesOrders() const override { return true; }
    const TPanelUse* GetPanelUse() const override { return &use_; }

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
    /// What still waits when its trading day has ended never fires: a start on a new day wouldn't know it.
    void EndDay();
    void TakeQuote(const QString& code);
    void Send(int id);
    bool MarkSent(int id);
    void TakeResult(int id, const TOrderResult& result);
    void FollowOrders();
    void Delete(const QSet<int>& ids);
    QString Describe(int id) const;
    void Tell(const QString& text);
    void ShowRows();

    TConditionList conditions_;
    QDate day_;  // of what waits
    TReportList* list_;
    TPanelUse use_;
    QComboBox *ComboBox5, *ComboBox4;  // price flag, comparison
    QLineEdit *Edit1, *Edit2;          // trigger price, crossings
    int shownChange_ = 0;
    QSet<int> queued_;
    QHash<int, QDeadlineTimer> refused_;  // not again before that
};

}  // namespace tradeprog::later
