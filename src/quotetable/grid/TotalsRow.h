#pragma once

#include "quotetable/grid/PriceGrid.h"

namespace quotetable {

/// The row "统计" under a grid: the total of each column over the rows on screen. Takes columns, fonts and
/// colours from the grid, so it must begin at the grid's left edge.
class TTotalGrid : public QWidget {
    Q_OBJECT

public:
    explicit TTotalGrid(TPriceGrid& grid, QWidget* parent = nullptr);

    /// As the column has room for it; empty for a column without a total.
    QString GetText(int position) const;

    QSize sizeHint() const override;

Q_SIGNALS:
    /// The right button on a column's total.
    void MenuWanted(int column, QPoint globalPosition);

protected:
    void paintEvent(QPaintEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    /// A column may go on behind the edge of the grid.
    int VisibleWidth(int position) const;

    TPriceGrid& grid_;
};

}  // namespace quotetable
