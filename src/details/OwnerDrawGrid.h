#pragma once

#include "controls/grid/CustomGrid.h"
#include "controls/grid/GridDisplayOptions.h"
#include "details/DealLook.h"
#include "details/TableRows.h"

namespace details {

/// The colours, the font and the row height of one data grid.
struct TDataGridLook {
    QColor Color{0, 0, 0};
    QColor SelColor{128, 0, 128};
    QColor SepColor{255, 255, 255};   // lines between the headings
    QColor ComeBackColor{255, 0, 0};  // mark that restores the original order
    controls::TColorFont Font;        // its colour is that of the headings
    int RowHeight = 24;
};

/// A grid for data that doesn't change. A double click on a heading sorts the rows in descending order, the
/// next one in ascending order; on the first column, the time, it only reverses them. A double click on the
/// mark in the corner restores the original order. Cells without a number always come last.
class TOwnerDrawGrid : public controls::TCustomGrid {
    Q_OBJECT
public:
    explicit TOwnerDrawGrid(QWidget* parent = nullptr);
    ~TOwnerDrawGrid() override;

    /// Shows these rows in their original order. The caller keeps them alive.
    void SetRows(const ITableRows* rows);
    void SetColumns(const TTableColumns& columns, const std::vector<int>& widths);
    void SetLook(const TDataGridLook& look);
    const TDataGridLook& Look() const { return look_; }
    void SetPriceColors(const datacenter::TStockColors& colors);

    std::vector<int> Widths() const;
    int DataRowCount() const { return static_cast<int>(order_.size()); }
    /// Duration in milliseconds; -1 before the first sorting.
    int LastSortTime() const { return lastSortTime_; }

    void ClickHeading(int column);
    void RestoreOrder();
    /// -1: the rows are in their original order.
    int SortColumn() const { return sortColumn_; }
    /// The text of a cell as it is shown; row 0 is the first data row.
    QString CellText(int column, int row) const;
    QString HeadingText(int column) const;

Q_SIGNALS:
    void Sorted();

protected:
    void FillCellInfo(controls::TCellInfo& info) override;
    std::unique_ptr<controls::TPriceGridDraw> MakeCellPainter(controls::TXGraphic& graphic) override;
    void DrawFocusRow(controls::TXGraphic&, const QRect&) override {}
    QColor PaintedTitleLineColor() const override { return look_.SepColor; }
    QColor EmptyAreaColor() const override { return look_.Color; }
    void MoveColumn(int, int) override {}
    void DblClick(const QPoint& point) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void Sort();

    const ITableRows* rows_ = nullptr;
    TTableColumns columns_;
    TDataGridLook look_;
    datacenter::TStockColors priceColors_;
    controls::TGridDisplayOptions display_;
    std::vector<int> order_;  // index of the row at each place
    int sortColumn_ = -1;
    bool ascending_ = false;
    int lastSortTime_ = -1;
};

}  // namespace details
