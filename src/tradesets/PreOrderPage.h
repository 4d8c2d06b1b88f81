#pragma once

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
    /// One after the other, as long as each gets an answer.
    void Send(std::vector<int> numbers);
    void SendNext();
    /// -1 without one.
    int SelectedNumber() const;
    std::vector<int> WaitingNumbers() const;

    TSetAccount& account_;
    const std::shared_ptr<TZyqStore> store_;
    std::vector<int> sending_;  // the next one last
    QButtonGroup* rgZyqQueryPreMode;
    QWidget* buttons_;
    controls::TReportList* lvZyqPre;
};

}  // namespace tradesets
