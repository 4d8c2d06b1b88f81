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
    QColor SepColor{255, 255, 255};   // beside the headings
    QColor ComeBackColor{255, 0, 0};  // the mark that brings the rows' own order back
    controls::TColorFont Font;        // its colour is that of the headings
    int RowHeight = 24;
};

/// A grid of finished data that the user sorts by a double click on a heading: downwards, then upwards. The
/// first column, the time, only turns the order round. A double click on the mark in the corner brings the
/// rows' own order back. Cells without a number stand last either way.
class TOwnerDrawGrid : public controls::TCustomGrid {
    Q_OBJECT
public:
    explicit TOwnerDrawGrid(QWidget* parent = nullptr);
    ~TOwnerDrawGrid() override;

    /// The caller keeps the rows alive. In their own order again.
    void SetRows(const ITableRows* rows);
    void SetColumns(const TTableColumns& columns, const std::vector<int>& widths);
    void SetLook(const TDataGridLook& look);
    const TDataGridLook& Look() const { return look_; }
    void SetPriceColors(const datacenter::TStockColors& colors);

    std::vector<int> Widths() const;
    int DataRowCount() const { return static_cast<int>(order_.size()); }
    /// Milliseconds; -1 before the first one.
    int LastSortTime() const { return lastSortTime_; }

    void ClickHeading(int column);
    void RestoreOrder();
    /// -1: the rows' own order.
    int SortColumn() const { return sortColumn_; }
    /// As the user sees it; row 0 is the first data row.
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
    std::vector<int> order_;  // the row at each place
    int sortColumn_ = -1;
    bool ascending_ = false;
    int lastSortTime_ = -1;
};

}  // namespace details
