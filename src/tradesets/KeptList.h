#pragma once

#include <QWidget>

#include <functional>

#include "controls/grid/ReportList.h"

namespace tradesets {

/// A list of what is kept on this machine, and the buttons that take rows away.
class TKeptList : public QWidget {
    Q_OBJECT
public:
    using TRows = std::vector<QStringList>;

    /// `drop` forgets a row for good. Without it rows only leave the screen, until the page is shown again.
    TKeptList(const QStringList& titles, int sideCell, std::function<TRows()> rows,
              std::function<void(const QStringList& row)> drop = {});

    void ShowRows();

protected:
    void showEvent(QShowEvent* event) override;

private:
    void Drop(const QList<QStringList>& dropped);

    const std::function<TRows()> rows_;
    const std::function<void(const QStringList& row)> drop_;
    controls::TReportList* list_;
};

}  // namespace tradesets
