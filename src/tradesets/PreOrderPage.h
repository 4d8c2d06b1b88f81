#pragma once

#include <QSet>
#include <QWidget>

#include "controls/grid/ReportList.h"
#include "tradesets/SetAccount.h"
#include "tradesets/ZyqStore.h"

class QButtonGroup;

namespace tradesets {

/// 预埋单: orders that wait on this machine until the user sends them.
class TPreOrderPage : public QWidget {
    Q_OBJECT
public:
    TPreOrderPage(TSetAccount& account, std::shared_ptr<TZyqStore> store);

private:
    void ShowRows();
    void CommitAll();
    void CommitSelected();
    void DropAll();
    void DropSelected();
    /// Asks the user, then sends one after the other, as long as each gets an answer.
    void Send(const QString& question, const std::vector<int>& numbers);
    void SendNext();
    void TakeResult(int number, const TSetAccount::TResult& result);
    /// Tells the user once of all that didn't go out or was refused.
    void Finish();
    QString Name(int number) const;
    /// A line for each, below a question.
    QString Names(const std::vector<int>& numbers) const;
    /// -1 without one.
    int SelectedNumber() const;
    std::vector<int> WaitingNumbers() const;

    TSetAccount& account_;
    const std::shared_ptr<TZyqStore> store_;
    std::vector<int> sending_;  // the next one last
    QSet<int> failed_;          // sent, but perhaps no orders: they stay in view with those that wait
    QStringList untold_;        // what became of them, for the message at the end
    QButtonGroup* rgZyqQueryPreMode;
    QWidget* buttons_;
    controls::TReportList* lvZyqPre;
};

}  // namespace tradesets
