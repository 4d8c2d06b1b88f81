#pragma once

#include <QSet>
#include <QWidget>

#include "controls/grid/ReportList.h"
#include "tradesets/PageSetAccount.h"
#include "tradesets/ZyqStore.h"

class QButtonGroup;
class QPushButton;

namespace tradesets {

/// The page 预埋单: orders that are kept on this computer until the user sends them.
class TPreOrderPage : public QWidget {
    Q_OBJECT
public:
    TPreOrderPage(TPageSetAccount& account, std::shared_ptr<TZyqStore> store);

private:
    void ShowRows();
    void CommitAll();
    void CommitSelected();
    void DropAll();
    void DropSelected();
    /// Asks the user, then sends the orders one after the other, as long as each gets an answer.
    void Send(const QString& question, const std::vector<int>& numbers);
    void SendNext();
    /// No further order is sent while the question is open.
    bool AskToDelete(const QString& question, const std::function<QString()>& getChange);
    void TakeResult(int number, const TPageSetAccount::TResult& result);
    /// The other buttons can delete orders while some are being sent.
    void EnableCommits(bool on);
    /// Tells the user in one message which orders were not sent or were refused.
    void Finish();
    QString Name(int number) const;
    /// The orders with a line for each, to stand below a question.
    QString Names(const std::vector<int>& numbers) const;
    /// -1 if none is selected.
    int SelectedNumber() const;
    std::vector<int> WaitingNumbers() const;

    TPageSetAccount& account_;
    const std::shared_ptr<TZyqStore> store_;
    bool isAsking_ = false, isHeldUp_ = false;  // whether a question about deleting holds up the next order
    std::vector<int> sending_;                  // orders still to be sent, the next one last
    QSet<int> failed_;    // refused, or their fate is unknown; listed with the waiting ones
    QStringList untold_;  // texts on them for the message at the end
    QButtonGroup* rgZyqQueryPreMode;
    QWidget* buttons_;
    QList<QPushButton*> commits_;
    controls::TReportList* lvZyqPre;
};

}  // namespace tradesets
