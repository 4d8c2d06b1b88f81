#pragma once

#include "controls/Colors.h"
#include "controls/grid/CellInfo.h"
#include "controls/grid/GridAxis.h"
#include "controls/grid/GridCell.h"

#include <QAbstractScrollArea>
#include <QBasicTimer>

#include <memory>
#include <vector>

namespace controls {

class TPriceGridDraw;
class TPriceGridDrawFocusRect;
class TXGraphic;

enum TGridOption : quint16 {
    goFixedVertLine = 1 << 0,  ///< the line right of the fixed columns
    goFixedHorzLine = 1 << 1,
    goVertLine = 1 << 2,
    goHorzLine = 1 << 3,
    goRangeSelect = 1 << 4,  ///< Shift with the arrow keys, or a drag, stretches the selection
    goDrawFocusSelected = 1 << 5,
    goRowSizing = 1 << 6,
    goColSizing = 1 << 7,
    goRowMoving = 1 << 8,
    goColMoving = 1 << 9,
    goEditing = 1 << 10,
    goTabs = 1 << 11,
    goRowSelect = 1 << 12,  ///< whole rows; Left and Right move between rows; the row effect is painted
    goAlwaysShowEditor = 1 << 13,
    goThumbTracking = 1 << 14,  ///< scrolls while the thumb is dragged, not only when it is let go
};
Q_DECLARE_FLAGS(TGridOptions, TGridOption)
Q_DECLARE_OPERATORS_FOR_FLAGS(TGridOptions)

/// Fixed numbers as settings and tests know them.
enum class TGridState : quint8 { Normal, Selecting, RowSizing, ColSizing, RowMoving, ColMoving };

struct TGridGeometry {
    TAxisGeometry Columns;
    TAxisGeometry Rows;
};

/// A grid of cells that the program draws itself: fixed title rows and columns, widths and heights of their
/// own, a current row, scrolling by whole cells, sizing and moving of columns with the mouse.
///
/// A descendant describes its cells in `FillCellInfo` and says with `InvalidateCell` which ones changed.
/// However many cells change between two paints, there is one paint, and it touches the changed cells alone.
///
/// The current column is always the first scrolling column on screen, so that making a row current never
/// scrolls sideways. Rows and columns are counted from 0, fixed ones included. Cells lie in the viewport's
/// coordinates.
class TCustomGrid : public QAbstractScrollArea {
    Q_OBJECT

public:
    explicit TCustomGrid(QWidget* parent = nullptr);
    ~TCustomGrid() override;

    int ColCount() const { return columns_.Count(); }
    int RowCount() const { return rows_.Count(); }
    void SetColCount(int count) { ResizeGrid(count, RowCount()); }
    void SetRowCount(int count) { ResizeGrid(ColCount(), count); }
    int FixedCols() const { return columns_.FixedCount(); }
    int FixedRows() const { return rows_.FixedCount(); }
    /// Goes back to the first cell. Throws when no scrolling column (row) would be left.
    void SetFixedCols(int count);
    void SetFixedRows(int count);

    int Col() const { return current_.Col; }
    int Row() const { return current_.Row; }
    virtual void SetRow(int row) { ActivateCell({Col(), row}, true); }
    int LeftCol() const { return columns_.First(); }
    int TopRow() const { return rows_.First(); }
    void SetLeftCol(int column) { ScrollTo(column, TopRow()); }
    void SetTopRow(int row) { ScrollTo(LeftCol(), row); }
    /// The largest left column that still shows the last column fully.
    int MaxLeftCol() const;
    int MaxTopRow() const;
    int VisibleColCount() const;
    int VisibleRowCount() const;

    int ColWidth(int column) const { return columns_.Extent(column); }
    int RowHeight(int row) const { return rows_.Extent(row); }
    void SetColWidth(int column, int width);
    void SetRowHeight(int row, int height);
    int DefaultColWidth() const { return columns_.DefaultExtent(); }
    int DefaultRowHeight() const { return rows_.DefaultExtent(); }
    void SetDefaultRowHeight(int height);

    TGridOptions Options() const { return options_; }
    void SetOptions(TGridOptions options);
    Qt::Orientations ScrollBars() const { return scrollBars_; }
    /// Which scroll bars may show; they do when there is something to scroll.
    void SetScrollBars(Qt::Orientations bars);

    const QColor& Color() const { return color_; }
    void SetColor(const QColor& color);
    const QColor& FixedColor() const { return fixedColor_; }
    void SetFixedColor(const QColor& color);
    const QColor& GridLineColor() const { return gridLineColor_; }
    void SetGridLineColor(const QColor& color);
    const QColor& TitleLineColor() const { return titleLineColor_; }
    void SetTitleLineColor(const QColor& color);
    const TColorFont& GridFont() const { return gridFont_; }
    void SetGridFont(const TColorFont& font);
    /// Colour and width that the focus-row painter gets.
    void SetSelectionPen(const QColor& color, int width);
    const QColor& SelectedColor() const { return selectedColor_; }
    int SelectedLineWidth() const { return selectedLineWidth_; }
    int RowSelectedSkinKind() const { return rowSelectedSkinKind_; }
    void SetRowSelectedSkinKind(int index);
    /// Dark gradient behind the title row.
    void SetStyle2013(bool on);

    TGridGeometry ComputeGeometry() const;
    /// The cell under a point, (-1, -1) outside the cells.
    TGridCell CellFromPoint(const QPoint& point) const;
    /// Without its line; empty when the cell is not on screen.
    QRect CellBounds(int column, int row) const;
    /// The visible part of a range of cells, with or without the line behind the last one.
    QRect RangeBounds(const TGridCell& from, const TGridCell& to, bool includeLine = false) const;
    bool IsFixedCell(int column, int row) const { return column < FixedCols() || row < FixedRows(); }
    bool IsSelected(int column, int row) const;

    /// Cheap enough to be called for each of thousands of changes.
    void InvalidateCell(int column, int row);
    void InvalidateRow(int row);
    void InvalidateGrid() { viewport()->update(); }

    /// Makes a cell current and tells `RowChanged`, also when it was current before. Throws outside the grid.
    void MoveCurrentCell(const TGridCell& cell, bool moveAnchor, bool show);
    /// The same as a user action: the cell is shown and `Click` follows.
    void ActivateCell(const TGridCell& cell, bool moveAnchor);
    void ScrollTo(int leftCol, int topRow);
    void ScrollIntoView(const TGridCell& cell);
    /// Both counts at once, with one repaint. Counts below 1 become 1.
    void ResizeGrid(int colCount, int rowCount);
    /// Moves widths and the current cell along, then calls `MoveColumn`. The descendant repaints.
    void RelocateColumn(int from, int to);
    void RelocateRow(int from, int to);
    virtual void DeleteColumn(int column);
    virtual void DeleteRow(int row);

    TGridState GridState() const { return state_; }

Q_SIGNALS:
    /// The colours around the cells changed; neighbours of the grid follow.
    void ColorsChanged();

protected:
    /// Describes the cell `info.Col`, `info.Row`. The other fields still hold the cell before.
    virtual void FillCellInfo(TCellInfo& info) = 0;
    /// Draws the cells of one pass.
    virtual std::unique_ptr<TPriceGridDraw> MakeCellPainter(TXGraphic& graphic) = 0;
    /// The effect over the selected rows.
    virtual void DrawFocusRow(TXGraphic& graphic, const QRect& row);
    virtual QColor PaintedTitleLineColor() const;
    virtual QColor EmptyAreaColor() const { return fixedColor_; }
    /// While above 0, a waiting mark shows in the corner and cut texts are not told again.
    virtual int RepaintCountdown() const { return 0; }
    /// Whether `TextWasCut` follows when this cell's text did not fit.
    virtual bool TellsCutText(const TCellInfo&) const { return true; }
    /// A painted text did not fit its cell. Called once after the paint.
    virtual void TextWasCut() {}

    /// Called from the event loop after each change of the current row, equal rows included.
    virtual void RowChanged(int oldRow, int newRow);
    /// The order of the columns changed by the user's hand.
    virtual void MoveColumn(int from, int to) = 0;
    virtual void TopLeftChanged(bool topRowUnchanged, bool leftColUnchanged);
    /// A single column's width was written; the base recomputes the scroll ranges.
    virtual void ColumnWidthChanged(int column);
    virtual void RowHeightChanged();
    virtual void GridFontChanged() {}

    virtual void Click() {}
    virtual void DblClick(const QPoint&) {}
    virtual void UpdateCursor(Qt::KeyboardModifiers modifiers, int column, int row);
    virtual bool AcceptGridKey(const QKeyEvent&) { return true; }
    virtual bool CanDropColumn(int origin, int target) { return origin != 0 && target != 0; }

    /// The line under the mouse that a drag would move; `State` is Normal when there is none.
    struct TSizingHit {
        TGridState State = TGridState::Normal;
        int Index = 0;
        int Position = 0;
        int Offset = 0;
    };
    TSizingHit HitTestLines(const QPoint& point, const TGridGeometry& geometry) const;

    void UpdateScrollRange();

    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void timerEvent(QTimerEvent* event) override;
    void scrollContentsBy(int, int) override {}

private:
    struct TCellSpan;
    class TPaintPass;

    int ColLineWidth() const;
    int RowLineWidth() const;
    /// Pixels by which a single column is scrolled.
    int ColumnShift() const { return ColCount() == 1 ? columnOffset_ : 0; }
    void GoToFirstCell();
    void SetAnchor(const TGridCell& cell);
    TGridCell SelectionStart() const;
    TGridCell SelectionEnd() const;
    QRect FocusRowBounds() const;
    void InvalidateSelection();
    void UpdateStaleCells();
    void MoveSelectionEnd(const TGridCell& cell);

    void ConnectScrollBar(Qt::Orientation orientation);
    void OnScrollAction(Qt::Orientation orientation, int action);
    void UpdateScrollPosition();
    void ScrollRows(int oldTopRow);

    void FollowColumnMove(const QPoint& point);
    void AutoScrollStep(const QPoint& point);
    void MoveDragLine(int position);
    QRect DragLineBounds() const;
    int MoveLinePosition() const;
    void CancelMode();

    TGridAxis columns_;
    TGridAxis rows_;
    TGridCell current_;
    TGridCell anchor_;
    TGridOptions options_ = goFixedVertLine | goFixedHorzLine | goVertLine | goHorzLine | goRowSelect;
    Qt::Orientations scrollBars_ = Qt::Horizontal | Qt::Vertical;
    bool updatingScrollRange_ = false;
    int columnOffset_ = 0;
    std::vector<TGridCell> staleCells_;  // to be painted again; told to the window all at once

    QColor color_ = systemcolor::Window;
    QColor fixedColor_ = systemcolor::ButtonFace;
    QColor gridLineColor_{Qt::black};
    QColor titleLineColor_{Qt::black};
    static constexpr int GridLineWidth = 1;
    TColorFont gridFont_;
    QColor selectedColor_ = systemcolor::Navy;
    int selectedLineWidth_ = 1;
    int rowSelectedSkinKind_ = 0;
    std::unique_ptr<TPriceGridDrawFocusRect> focusRowPainter_;
    bool style2013_ = false;

    TGridState state_ = TGridState::Normal;
    TSizingHit sizing_;
    int moveOrigin_ = 0;
    int moveTarget_ = 0;
    int dragLine_ = -1;  // position of the sizing or move line, -1 for none
    QBasicTimer dragTimer_;
};

}  // namespace controls
