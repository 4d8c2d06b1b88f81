#include "controls/grid/CustomGrid.h"

#include "controls/grid/CellPainter.h"
#include "controls/grid/FocusRowPainter.h"
#include "controls/XGraphic.h"

#include <QScrollBar>

#include <algorithm>

namespace controls {

namespace {

constexpr size_t MaxStaleCells = 2000;
constexpr size_t MaxUpdateRects = 300;

/// Returns the index that an item has after the one at `from` was moved to `to`.
int IndexAfterMove(int index, int from, int to) {
    if (index == from) return to;
    if (index > from && index <= to) return index - 1;
    if (index < from && index >= to) return index + 1;
    return index;
}

}  // namespace

TCustomGrid::TCustomGrid(QWidget* parent)
    : QAbstractScrollArea(parent), columns_(5, 64), rows_(5, 24), focusRowPainter_(MakeFocusRectPainter(0)) {
    gridFont_.Font = font();
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setMouseTracking(true);
    // The grid paints every pixel, so nothing has to be erased before.
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    viewport()->setAutoFillBackground(false);
    resize(ColCount() * DefaultColWidth(), RowCount() * DefaultRowHeight());
    ConnectScrollBar(Qt::Horizontal);
    ConnectScrollBar(Qt::Vertical);
    GoToFirstCell();
}

TCustomGrid::~TCustomGrid() = default;

void TCustomGrid::GoToFirstCell() {
    columns_.SetFirst(FixedCols());
    rows_.SetFirst(FixedRows());
    current_ = {FixedCols(), FixedRows()};
    SetAnchor(current_);
}

void TCustomGrid::SetFixedCols(int count) {
    if (count == FixedCols()) return;
    columns_.SetFixedCount(count, "Fixed column count must be less than column count");
    GoToFirstCell();
    UpdateScrollRange();
    InvalidateGrid();
}

void TCustomGrid::SetFixedRows(int count) {
    if (count == FixedRows()) return;
    rows_.SetFixedCount(count, "Fixed row count must be less than row count");
    GoToFirstCell();
    UpdateScrollRange();
    InvalidateGrid();
}

int TCustomGrid::MaxLeftCol() const {
    return columns_.LargestFirst(ComputeGeometry().Columns);
}

int TCustomGrid::MaxTopRow() const {
    return rows_.LargestFirst(ComputeGeometry().Rows);
}

int TCustomGrid::VisibleColCount() const {
    return ComputeGeometry().Columns.LastFullyVisible - LeftCol() + 1;
}

int TCustomGrid::VisibleRowCount() const {
    return ComputeGeometry().Rows.LastFullyVisible - TopRow() + 1;
}

void TCustomGrid::SetColWidth(int column, int width) {
    if (!columns_.SetExtent(column, width)) return;
    InvalidateGrid();
    ColumnWidthChanged(column);
}

void TCustomGrid::SetRowHeight(int row, int height) {
    if (!rows_.SetExtent(row, height)) return;
    InvalidateGrid();
    RowHeightChanged();
}

void TCustomGrid::SetDefaultRowHeight(int height) {
    rows_.SetDefaultExtent(height);
    RowHeightChanged();
    InvalidateGrid();
}

void TCustomGrid::SetOptions(TGridOptions options) {
    if (options & goRowSelect) options &= ~TGridOptions(goAlwaysShowEditor);
    if (options == options_) return;
    options_ = options;
    horizontalScrollBar()->setTracking(options & goThumbTracking);
    verticalScrollBar()->setTracking(options & goThumbTracking);
    if (options & goRowSelect) MoveCurrentCell(current_, true, false);
    UpdateScrollRange();
    InvalidateGrid();
}

void TCustomGrid::SetColor(const QColor& color) {
    if (color == color_) return;
    color_ = color;
    InvalidateGrid();
    Q_EMIT ColorsChanged();
}

void TCustomGrid::SetFixedColor(const QColor& color) {
    if (color == fixedColor_) return;
    fixedColor_ = color;
    InvalidateGrid();
    Q_EMIT ColorsChanged();
}

void TCustomGrid::SetGridLineColor(const QColor& color) {
    if (color == gridLineColor_) return;
    gridLineColor_ = color;
    InvalidateGrid();
}

void TCustomGrid::SetTitleLineColor(const QColor& color) {
    if (color == titleLineColor_) return;
    titleLineColor_ = color;
    InvalidateGrid();
}

void TCustomGrid::SetGridFont(const TColorFont& font) {
    if (font == gridFont_) return;
    gridFont_ = font;
    InvalidateGrid();
    GridFontChanged();
}

void TCustomGrid::SetSelectionPen(const QColor& color, int width) {
    selectedColor_ = color;
    selectedLineWidth_ = width;
    InvalidateSelection();
}

void TCustomGrid::SetRowSelectedSkinKind(int index) {
    if (index == rowSelectedSkinKind_) return;
    rowSelectedSkinKind_ = index;
    focusRowPainter_ = MakeFocusRectPainter(index);
    InvalidateSelection();
}

void TCustomGrid::SetStyle2013(bool on) {
    if (on == style2013_) return;
    style2013_ = on;
    InvalidateGrid();
}

int TCustomGrid::ColLineWidth() const {
    return options_ & (goFixedVertLine | goVertLine) ? GridLineWidth : 0;
}

int TCustomGrid::RowLineWidth() const {
    return options_ & (goFixedHorzLine | goHorzLine) ? GridLineWidth : 0;
}

TGridGeometry TCustomGrid::ComputeGeometry() const {
    return {columns_.Compute(viewport()->width(), ColLineWidth()),
            rows_.Compute(viewport()->height(), RowLineWidth())};
}

TGridCell TCustomGrid::CellFromPoint(const QPoint& point) const {
    const TGridGeometry g = ComputeGeometry();
    const TGridCell cell{columns_.CellAt(point.x(), g.Columns, ColumnShift()),
                         rows_.CellAt(point.y(), g.Rows)};
    return cell.Col < 0 || cell.Row < 0 ? TGridCell{-1, -1} : cell;
}

QRect TCustomGrid::CellBounds(int column, int row) const {
    return RangeBounds({column, row}, {column, row});
}

QRect TCustomGrid::RangeBounds(const TGridCell& from, const TGridCell& to, bool includeLine) const {
    const TGridGeometry g = ComputeGeometry();
    // Returns start and end of the visible part of first..last, which may begin in fixed cells and end beyond
    // them.
    const auto span = [includeLine](const TGridAxis& axis, const TAxisGeometry& geometry, int first, int last,
                                    int shift) {
        if (first >= axis.FixedCount()) first = std::max(first, axis.First());
        if (last >= axis.FixedCount() && last < axis.First()) last = axis.FixedCount() - 1;
        if (first > last || last >= axis.Count() || first > geometry.LastFullyVisible + 1)
            return std::pair(0, 0);
        last = std::min(last, std::max(first, geometry.LastFullyVisible + 1));
        const int start = axis.StartOf(first, geometry) - shift;
        const int end =
            axis.StartOf(last, geometry) - shift + axis.Extent(last) + (includeLine ? geometry.LineWidth : 0);
        return std::pair(start, std::min(end, geometry.GridBoundary));
    };
    const auto [left, right] = span(columns_, g.Columns, from.Col, to.Col, ColumnShift());
    const auto [top, bottom] = span(rows_, g.Rows, from.Row, to.Row, 0);
    if (right <= left || bottom <= top) return {};
    return {left, top, right - left, bottom - top};
}

TGridCell TCustomGrid::SelectionStart() const {
    return {std::min(current_.Col, anchor_.Col), std::min(current_.Row, anchor_.Row)};
}

TGridCell TCustomGrid::SelectionEnd() const {
    return {std::max(current_.Col, anchor_.Col), std::max(current_.Row, anchor_.Row)};
}

bool TCustomGrid::IsSelected(int column, int row) const {
    const TGridCell from = SelectionStart();
    const TGridCell to = SelectionEnd();
    return row >= from.Row && row <= to.Row &&
           (options_ & goRowSelect ? column >= FixedCols() : column >= from.Col && column <= to.Col);
}

QRect TCustomGrid::FocusRowBounds() const {
    return RangeBounds({0, SelectionStart().Row}, {ColCount() - 1, SelectionEnd().Row});
}

void TCustomGrid::InvalidateSelection() {
    viewport()->update(options_ & goRowSelect ? FocusRowBounds()
                                              : RangeBounds(SelectionStart(), SelectionEnd()));
}

void TCustomGrid::InvalidateCell(int column, int row) {
    if (staleCells_.empty()) {
        QMetaObject::invokeMethod(this, &TCustomGrid::UpdateStaleCells, Qt::QueuedConnection);
    }
    if (staleCells_.size() < MaxStaleCells) staleCells_.push_back({column, row});
}

void TCustomGrid::UpdateStaleCells() {
    const std::vector<TGridCell> cells = std::exchange(staleCells_, {});
    // Joining rectangles one by one takes longer than painting them. So they are passed on as one region, or
    // the whole grid is repainted if there are many.
    std::vector<QRect> rects;
    if (cells.size() < MaxStaleCells) {
        for (const TGridCell& cell : cells) {
            const QRect bounds = CellBounds(cell.Col, cell.Row);
            if (!bounds.isEmpty()) rects.push_back(bounds);
        }
        const auto place = [](const QRect& r) { return std::pair(r.top(), r.left()); };
        std::sort(rects.begin(), rects.end(),
                  [place](const QRect& a, const QRect& b) { return place(a) < place(b); });
        rects.erase(std::unique(rects.begin(), rects.end()), rects.end());
    }
    if (cells.size() >= MaxStaleCells || rects.size() > MaxUpdateRects) {
        InvalidateGrid();
        return;
    }
    QRegion region;
    region.setRects(rects.data(), int(rects.size()));
    viewport()->update(region);
}

void TCustomGrid::InvalidateRow(int row) {
    viewport()->update(RangeBounds({0, row}, {ColCount() - 1, row}, true));
}

void TCustomGrid::SetAnchor(const TGridCell& cell) {
    anchor_ = cell;
    if (options_ & goRowSelect) anchor_.Col = ColCount() - 1;
}

void TCustomGrid::MoveCurrentCell(const TGridCell& cell, bool moveAnchor, bool show) {
    if (cell.Col < 0 || cell.Col >= ColCount() || cell.Row < 0 || cell.Row >= RowCount()) {
        throw EInvalidGridOperation("Grid index out of range");
    }
    InvalidateSelection();
    const int oldRow = Row();
    current_ = cell;
    if (moveAnchor || !(options_ & goRangeSelect)) SetAnchor(cell);
    current_.Col = std::min(std::max(FixedCols(), LeftCol()), ColCount() - 1);
    if (show) ScrollIntoView(current_);
    InvalidateSelection();
    InvalidateRow(oldRow);
    InvalidateRow(Row());
    QMetaObject::invokeMethod(
        this, [this, oldRow, newRow = Row()] { RowChanged(oldRow, newRow); }, Qt::QueuedConnection);
}

void TCustomGrid::ActivateCell(const TGridCell& cell, bool moveAnchor) {
    MoveCurrentCell(cell, moveAnchor, true);
    Click();
}

void TCustomGrid::MoveSelectionEnd(const TGridCell& cell) {
    InvalidateSelection();
    SetAnchor(cell);
    ScrollIntoView(cell);
    InvalidateSelection();
}

void TCustomGrid::ResizeGrid(int colCount, int rowCount) {
    colCount = std::max(colCount, 1);
    rowCount = std::max(rowCount, 1);
    if (colCount == ColCount() && rowCount == RowCount()) return;
    columns_.SetCount(colCount);
    rows_.SetCount(rowCount);
    columns_.SetFirst(std::clamp(LeftCol(), FixedCols(), colCount - 1));
    rows_.SetFirst(std::clamp(TopRow(), FixedRows(), rowCount - 1));
    const TGridCell inside{std::min(Col(), colCount - 1), std::min(Row(), rowCount - 1)};
    if (inside != current_) MoveCurrentCell(inside, true, true);
    SetAnchor({std::min(anchor_.Col, colCount - 1), std::min(anchor_.Row, rowCount - 1)});
    UpdateScrollRange();
    InvalidateGrid();
}

void TCustomGrid::RelocateColumn(int from, int to) {
    if (from == to) return;
    columns_.Move(from, to);
    current_.Col = IndexAfterMove(current_.Col, from, to);
    if (!(options_ & goRowSelect)) anchor_.Col = IndexAfterMove(anchor_.Col, from, to);
    MoveColumn(from, to);
}

void TCustomGrid::RelocateRow(int from, int to) {
    if (from == to) return;
    rows_.Move(from, to);
    current_.Row = IndexAfterMove(current_.Row, from, to);
    anchor_.Row = IndexAfterMove(anchor_.Row, from, to);
    RowHeightChanged();
}

void TCustomGrid::DeleteColumn(int column) {
    RelocateColumn(column, ColCount() - 1);
    SetColCount(ColCount() - 1);
}

void TCustomGrid::DeleteRow(int row) {
    RelocateRow(row, RowCount() - 1);
    SetRowCount(RowCount() - 1);
}

void TCustomGrid::RowChanged(int, int) {}
void TCustomGrid::TopLeftChanged(bool, bool) {}

void TCustomGrid::ColumnWidthChanged(int) {
    UpdateScrollRange();
}

void TCustomGrid::RowHeightChanged() {
    UpdateScrollRange();
}

}  // namespace controls
