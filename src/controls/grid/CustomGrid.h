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
    goRangeSelect = 1 << 4,  ///< Shift with the arrow keys, or a drag, extends the selection
    goDrawFocusSelected = 1 << 5,
    goRowSizing = 1 << 6,
    goColSizing = 1 << 7,
    goRowMoving = 1 << 8,
    goColMoving = 1 << 9,
    goEditing = 1 << 10,
    goTabs = 1 << 11,
    goRowSelect = 1 << 12,  ///< whole rows, with an effect over them; Left and Right move between rows
    goAlwaysShowEditor = 1 << 13,
    goThumbTracking = 1 << 14,  ///< scrolls while the thumb is dragged, not only when it is released
};
Q_DECLARE_FLAGS(TGridOptions, TGridOption)
Q_DECLARE_OPERATORS_FOR_FLAGS(TGridOptions)

enum class TGridState : quint8 { Normal, Selecting, RowSizing, ColSizing, RowMoving, ColMoving };

struct TGridGeometry {
    TAxisGeometry Columns;
    TAxisGeometry Rows;
};

/// A grid of cells that the program draws itself: with fixed title rows and columns, widths and heights for
/// each, a current row, scrolling by whole cells, and columns that the mouse can resize and move.
///
/// Subclasses describe their cells in `FillCellInfo`, and call `InvalidateCell` for those that have changed.
/// However many these are, they are repainted together, and other cells are not.
///
/// The current column is always the first scrolling column on the screen, so that making a row current never
/// scrolls sideways. Rows and columns are counted from 0, including fixed ones. Positions are in the
/// viewport's coordinates.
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
    /// Also returns to the first cell. Throws if no scrolling column (row) would be left.
    void SetFixedCols(int count);
    void SetFixedRows(int count);

    int Col() const { return current_.Col; }
    int Row() const { return current_.Row; }
    virtual void SetRow(int row) { ActivateCell({Col(), row}, true); }
    int LeftCol() const { return columns_.First(); }
    int TopRow() const { return rows_.First(); }
    void SetLeftCol(int column) { ScrollTo(column, TopRow()); }
    void SetTopRow(int row) { ScrollTo(LeftCol(), row); }
    /// The largest left column with which the last column is fully visible.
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
    /// Which scroll bars are allowed. They are shown only if there is something to scroll.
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
    /// Sets the colour and width of the pen for the effect over selected rows.
    void SetSelectionPen(const QColor& color, int width);
    const QColor& SelectedColor() const { return selectedColor_; }
    int SelectedLineWidth() const { return selectedLineWidth_; }
    int RowSelectedSkinKind() const { return rowSelectedSkinKind_; }
    void SetRowSelectedSkinKind(int index);
    /// Gives the title row a dark gradient.
    void SetStyle2013(bool on);

    TGridGeometry ComputeGeometry() const;
    /// The cell at a point; (-1, -1) outside the cells.
    TGridCell CellFromPoint(const QPoint& point) const;
    /// The place of a cell without its line; empty if the cell is not on the screen.
    QRect CellBounds(int column, int row) const;
    /// The visible part of a range of cells, with or without the line behind the last one.
    QRect RangeBounds(const TGridCell& from, const TGridCell& to, bool includeLine = false) const;
    bool IsFixedCell(int column, int row) const { return column < FixedCols() || row < FixedRows(); }
    bool IsSelected(int column, int row) const;

    /// Has a cell repainted. Fast enough to be called for each of thousands of changes.
    void InvalidateCell(int column, int row);
    void InvalidateRow(int row);
    void InvalidateGrid() { viewport()->update(); }

    /// Makes a cell current and calls `RowChanged`, even if it was current before. Throws if it doesn't
    /// exist.
    void MoveCurrentCell(const TGridCell& cell, bool moveAnchor, bool show);
    /// Does what a click by the user does: also shows the cell, and calls `Click`.
    void ActivateCell(const TGridCell& cell, bool moveAnchor);
    void ScrollTo(int leftCol, int topRow);
    void ScrollIntoView(const TGridCell& cell);
    /// Sets both counts with a single repaint. Counts below 1 become 1.
    void ResizeGrid(int colCount, int rowCount);
    /// Moves a column with its width, adapts the current cell, and calls `MoveColumn`. The subclass has to
    /// repaint.
    void RelocateColumn(int from, int to);
    void RelocateRow(int from, int to);
    virtual void DeleteColumn(int column);
    virtual void DeleteRow(int row);

    TGridState GridState() const { return state_; }

Q_SIGNALS:
    /// Colours or fonts have changed, so that widgets around the grid can use the same.
    void ColorsChanged();

protected:
    /// Describes the cell `info.Col`, `info.Row`. The other fields still have the values of the previous
    /// cell.
    virtual void FillCellInfo(TCellInfo& info) = 0;
    /// Creates the painter for the cells of one pass.
    virtual std::unique_ptr<TPriceGridDraw> MakeCellPainter(TXGraphic& graphic) = 0;
    /// Draws the effect over the selected rows.
    virtual void DrawFocusRow(TXGraphic& graphic, const QRect& row);
    virtual QColor PaintedTitleLineColor() const;
    virtual QColor EmptyAreaColor() const { return fixedColor_; }
    /// While this is above 0, a waiting mark is shown in the corner, and cut texts are not reported again.
    virtual int RepaintCountdown() const { return 0; }
    /// Whether to call `TextWasCut` if the text of this cell doesn't fit.
    virtual bool TellsCutText(const TCellInfo&) const { return true; }
    /// Called once after a paint in which a text didn't fit its cell.
    virtual void TextWasCut() {}

    /// Called from the event loop whenever a row was made current, even if it was current before.
    virtual void RowChanged(int oldRow, int newRow);
    /// Called when a column has been moved, usually by the user.
    virtual void MoveColumn(int from, int to) = 0;
    virtual void TopLeftChanged(bool topRowUnchanged, bool leftColUnchanged);
    /// Called when the width of a column was set. The base class updates the scroll bars.
    virtual void ColumnWidthChanged(int column);
    virtual void RowHeightChanged();
    virtual void GridFontChanged() {}

    virtual void Click() {}
    virtual void DblClick(const QPoint&) {}
    virtual void UpdateCursor(Qt::KeyboardModifiers modifiers, int column, int row);
    virtual bool AcceptGridKey(const QKeyEvent&) { return true; }
    virtual bool CanDropColumn(int origin, int target) { return origin != 0 && target != 0; }

    /// The line at the mouse that a drag would move; `State` is Normal if there is none.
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
    /// How many pixels the only column of a grid is scrolled.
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
    std::vector<TGridCell> staleCells_;  // to be repainted, all with one call to the viewport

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
