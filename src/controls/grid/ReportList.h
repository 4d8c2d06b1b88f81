#pragma once

#include <QColor>
#include <QSet>
#include <QStringList>
#include <QTreeView>

#include <functional>
#include <vector>

namespace controls {

struct TReportRow {
    QStringList Cells;
    QColor Color = {};  // of the whole row; invalid: the usual one
};

/// A list of texts under titles, for answers that are shown as they came: one row selected, worked by mouse
/// and keyboard (Enter activates a row, the menu key opens the menu).
class TReportList : public QTreeView {
    Q_OBJECT
public:
    explicit TReportList(QWidget* parent = nullptr);
    ~TReportList() override;

    void SetTitles(const QStringList& titles);
    bool HasTitles() const;

    /// The selected row stays selected wherever it has moved to, by the cells that name it; when it is gone,
    /// none is. `keyCells` are the places of those cells; without them the selection goes.
    void SetRows(std::vector<TReportRow> rows, const QList<int>& keyCells = {});
    const std::vector<TReportRow>& Rows() const;

    /// -1 without a selected row.
    int GetSelected() const;
    void Select(int row);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    class TModel;

    /// So that no number is cut. A column that the user has sized keeps its width.
    void WidenColumns();

    TModel* model_;
    QSet<int> usersWidths_;
    bool widening_ = false;
};

}  // namespace controls
