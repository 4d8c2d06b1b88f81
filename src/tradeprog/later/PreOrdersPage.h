#pragma once

#include "tradeprog/windows/OrderPanel.h"
#include "tradeprog/windows/QueryPages.h"
#include "trading/PreOrders.h"

class QPushButton;
class QRadioButton;

namespace tradeprog::later {

/// The page with orders that the user prepares, and sends later, all at once or some of them.
class TPreOrdersPage : public TQueryPage {
    Q_OBJECT
public:
    explicit TPreOrdersPage(TOrderDesk& desk);

    /// To be called when this program has the lock. Until then, another program sends the orders.
    void Begin();

    void Query() override;
    bool TakesOrders() const override { return true; }
    const TPanelUse* GetPanelUse() const override { return &use_; }
    QString GetNotice() const override;

    /// A warning for a user who ends the program; empty if there is none.
    QString GetEndWarning();
    /// Orders that were being sent when the program ended, for a message at the start.
    const QStringList& GetUnknown() const { return unknown_; }

private:
    std::optional<TOrderProblem> Take(TOrderDraft order);
    /// Whether the order is this user's. Names that differ only in letter case share the file.
    bool IsOwn(int number) const;
    bool IsWaiting(int number) const;
    /// Numbers of the orders that haven't been sent, all or only the selected ones, oldest first.
    QList<int> GetWaiting(bool onlySelected) const;
    /// Like `GetWaiting`, but shows a hint if there are none.
    QList<int> ChooseWaiting(bool onlySelected);
    /// Number of orders from earlier days, whose prices may be outdated.
    qsizetype CountOld(const QList<int>& numbers) const;
    QString Describe(int number) const;
    void Send(const QList<int>& numbers);
    void SendNext(QList<int> numbers);
    void Finish();
    void Delete(const QList<int>& numbers);
    /// Marks orders as sent for which the file couldn't be written before. Returns a warning about those that
    /// still can't be marked.
    QString WriteSent();
    void ShowRows();

    bool isAsking_ = false;                  // whether a question about deleting is open
    std::optional<QList<int>> heldUp_ = {};  // orders that wait for its end
    const QString path_;
    trading::TPreOrderList orders_;
    TReportList* list_;
    TPanelUse use_;
    QRadioButton* onlyWaiting_;
    QList<QPushButton*> buttons_;
    /// By number: the server's answers, and why orders weren't sent, as the file may not have that.
    QHash<int, QString> notes_;
    QStringList unknown_;
    QSet<int> unwritten_;
    QStringList refused_;  // refused orders among those that are being sent
    bool keeps_ = false;
};

}  // namespace tradeprog::later
