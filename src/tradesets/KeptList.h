#pragma once

#include <QWidget>

#include <functional>

#include "controls/grid/ReportList.h"

namespace tradesets {

/// A list of orders that are only kept on this computer, with buttons that remove rows.
class TKeptList : public QWidget {
    Q_OBJECT
public:
    using TRows = std::vector<QStringList>;

    /// `drop` deletes a row for good. Without it, removed rows are back when the list is filled again.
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
