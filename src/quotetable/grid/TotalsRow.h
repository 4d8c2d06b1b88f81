#pragma once

#include "quotetable/grid/PriceGrid.h"

namespace quotetable {

/// The row "统计" under a grid: the total of each column over the rows on screen. Takes columns, fonts and
/// colours from the grid, so it must begin at the grid's left edge.
class TTotalGrid : public QWidget {
    Q_OBJECT

public:
    explicit TTotalGrid(TPriceGrid& grid, QWidget* parent = nullptr);

    /// The total as it is shown, shortened if the column is too narrow. Empty if the column has no total.
    QString GetText(int position) const;

    QSize sizeHint() const override;

Q_SIGNALS:
    /// The user has right-clicked a column's total.
    void MenuWanted(int column, QPoint globalPosition);

protected:
    void paintEvent(QPaintEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    /// Width of a column up to the edge of the grid.
    int VisibleWidth(int position) const;

    TPriceGrid& grid_;
};

}  // namespace quotetable
