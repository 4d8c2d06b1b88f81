#pragma once

#include <QHash>
#include <QSet>

#include "controls/grid/OptionGrid.h"
#include "tradeprog/board/BoardFiles.h"
#include "tradeprog/order/Quotes.h"

namespace tradeprog::board {

/// The cells of the price board, with a row for each code and the names at the left edge. Changed values are
/// bold for a second.
class TBoardGrid : public controls::TOptionGrid {
    Q_OBJECT
public:
    explicit TBoardGrid(const TClientQuotes& quotes, QWidget* parent = nullptr);

    const TColumns& Columns() const { return columns_; }
    void SetColumns(const TColumns& columns);
    void SetRows(TOwnCodes codes);
    void UpdateCode(const QString& code);
    void SetFontSize(int points);

Q_SIGNALS:
    /// The user has double-clicked a cell of this code.
    void CodeSelected(const QString& code, int field);
    /// The user has changed the width of a column.
    void ColumnsChanged();
    void FontSizeChanged(int points);
    void Scrolled();

protected:
    void FillCellInfo(controls::TCellInfo& info) override;
    void DrawFocusRow(controls::TXGraphic& graphic, const QRect& row) override;
    QColor EmptyAreaColor() const override { return Color(); }
    int FixedColumnWidth(int column) const override;
    void StretchColumns() override;
    void LayoutDone() override { Q_EMIT Scrolled(); }
    void TextWasCut() override { MarkStale(StaleLayout); }
    void MoveColumn(int, int) override {}
    void ColumnWidthChanged(int column) override;
    void TopLeftChanged(bool topRowUnchanged, bool leftColUnchanged) override;
    void DblClick(const QPoint& point) override;
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    const TOwnCode* CodeOfRow(int row) const;

    const TClientQuotes& quotes_;
    TColumns columns_;
    TOwnCodes codes_;
    QHash<QString, QList<int>> rows_;            // by code, which may have several rows
    QSet<int> faint_;                            // rows painted in faint colours, as their prices are old
    std::vector<std::vector<QString>> painted_;  // texts on the screen, by row and column
};

}  // namespace tradeprog::board
