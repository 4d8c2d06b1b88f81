#pragma once

#include "tradeprog/windows/OrderPanel.h"
#include "tradeprog/windows/QueryPages.h"
#include "trading/PreOrders.h"

class QPushButton;
class QRadioButton;

namespace tradeprog::later {

/// Orders that the user prepares and sends later, all at once or some of them.
class TPreOrdersPage : public TQueryPage {
    Q_OBJECT
public:
    explicit TPreOrdersPage(TOrderDesk& desk);

    /// Until then the orders are only shown: another program sends them.
    void Begin();

    void Query() override;
    bool TakesOrders() const override { return true; }
    const TPanelUse* GetPanelUse() const override { return &use_; }
    QString GetNotice() const override;

    /// What the user should know before the program ends.
    QString GetEndWarning();
    /// Orders that were on their way when the program ended, for a message at the start.
    const QStringList& GetUnknown() const { return unknown_; }

private:
    std::optional<TOrderProblem> Take(TOrderDraft order);
    /// Users that differ only in letter case share the file.
    bool IsOwn(int number) const;
    bool IsWaiting(int number) const;
    /// Of the chosen rows, the first one made first.
    QList<int> GetWaiting(bool onlySelected) const;
    /// The same for a button, which says so when there are none.
    QList<int> ChooseWaiting(bool onlySelected);
    /// Their prices may be those of another day.
    qsizetype CountOld(const QList<int>& numbers) const;
    QString Describe(int number) const;
    void Send(const QList<int>& numbers);
    void SendNext(QList<int> numbers);
    void Finish();
    void Delete(const QList<int>& numbers);
    /// What was sent while the file couldn't be written: a sentence on those that it still lacks.
    QString WriteSent();
    void ShowRows();

    const QString path_;
    trading::TPreOrderList orders_;
    TReportList* list_;
    TPanelUse use_;
    QRadioButton* onlyWaiting_;
    QList<QPushButton*> buttons_;
    /// What the file may not say: why an order has stayed here, or the answer to one.
    QHash<int, QString> notes_;
    QStringList unknown_;
    QSet<int> unwritten_;
    QStringList refused_;  // of those that are being sent
    bool keeps_ = false;
};

}  // namespace tradeprog::later
