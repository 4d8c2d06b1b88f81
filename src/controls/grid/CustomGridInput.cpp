#include "controls/grid/CustomGrid.h"

#include <QKeyEvent>
#include <QMouseEvent>

#include <algorithm>

#include "controls/WheelNotches.h"

namespace controls {

namespace {

constexpr int GripWidth = 7;
constexpr int DragInterval = 60;
constexpr int MoveLineWidth = 3;

}  // namespace

void TCustomGrid::keyPressEvent(QKeyEvent* event) {
    if (!AcceptGridKey(*event)) return;
    const TGridGeometry g = ComputeGeometry();
    const int pageWidth = std::max(1, g.Columns.LastFullyVisible - LeftCol());
    const int pageHeight = std::max(1, g.Rows.LastFullyVisible - TopRow());
    const bool rowSelect = options_ & goRowSelect;
    TGridCell cell = current_;
    TGridCell first{LeftCol(), TopRow()};
    const TGridCell firstCell{FixedCols(), FixedRows()};
    const TGridCell lastCell{ColCount() - 1, RowCount() - 1};

    if (event->modifiers() & Qt::ControlModifier) {
        switch (event->key()) {
            case Qt::Key_Up:
                --first.Row;
                break;
            case Qt::Key_Down:
                ++first.Row;
                break;
            case Qt::Key_Left:
            case Qt::Key_Right: {
                if (rowSelect) {
                    event->ignore();
                    return;
                }
                const int step = event->key() == Qt::Key_Left ? -pageWidth : pageWidth;
                cell.Col += step;
                first.Col += step;
                break;
            }
            case Qt::Key_PageUp:
                cell.Row = TopRow();
                break;
            case Qt::Key_PageDown:
                cell.Row = g.Rows.LastFullyVisible;
                break;
            case Qt::Key_Home:
                cell = firstCell;
                break;
            case Qt::Key_End:
                cell = lastCell;
                break;
            default:
                event->ignore();
                return;
        }
    } else {
        switch (event->key()) {
            case Qt::Key_Up:
                --cell.Row;
                break;
            case Qt::Key_Down:
                ++cell.Row;
                break;
            case Qt::Key_Left:
                --(rowSelect ? cell.Row : cell.Col);
                break;
            case Qt::Key_Right:
                ++(rowSelect ? cell.Row : cell.Col);
                break;
            case Qt::Key_PageUp:
                cell.Row -= pageHeight;
                first.Row -= pageHeight;
                break;
            case Qt::Key_PageDown:
                cell.Row += pageHeight;
                first.Row += pageHeight;
                break;
            case Qt::Key_Home:
                (rowSelect ? cell.Row : cell.Col) = rowSelect ? firstCell.Row : firstCell.Col;
                break;
            case Qt::Key_End:
                (rowSelect ? cell.Row : cell.Col) = rowSelect ? lastCell.Row : lastCell.Col;
                break;
            default:
                event->ignore();
                return;
        }
    }

    const auto clamped = [](int value, int low, int high) {
        return std::clamp(value, low, std::max(low, high));
    };
    ScrollTo(clamped(first.Col, FixedCols(), columns_.LargestFirst(g.Columns)),
             clamped(first.Row, FixedRows(), rows_.LargestFirst(g.Rows)));
    cell = {clamped(cell.Col, firstCell.Col, lastCell.Col), clamped(cell.Row, firstCell.Row, lastCell.Row)};
    if (cell != current_) ActivateCell(cell, !(event->modifiers() & Qt::ShiftModifier));
}

TCustomGrid::TSizingHit TCustomGrid::HitTestLines(const QPoint& point, const TGridGeometry& geometry) const {
    const auto hit = [](const TGridAxis& axis, const TAxisGeometry& g, int position, TGridState state) {
        const int width = std::max(g.LineWidth, GripWidth);
        const int before = g.LineWidth < GripWidth ? (GripWidth - g.LineWidth) / 2 : 0;
        int end = g.FixedBoundary;
        for (int i = axis.First(); i < axis.Count() && end < g.GridBoundary; ++i) {
            end += axis.Extent(i) + g.LineWidth;
            const int line = std::min(end - g.LineWidth, g.GridExtent - 1);
            // A cell that ends beyond the edge of the viewport has its line there, out of reach.
            if (end > g.GridExtent + g.LineWidth) break;
            if (position >= line - before && position < line - before + width) {
                return TSizingHit{state, i, line, line - position};
            }
        }
        return TSizingHit{};
    };
    if (options_ & goColSizing && point.y() < geometry.Rows.FixedBoundary &&
        point.x() > geometry.Columns.FixedBoundary) {
        return hit(columns_, geometry.Columns, point.x(), TGridState::ColSizing);
    }
    if (options_ & goRowSizing && point.y() > geometry.Rows.FixedBoundary &&
        point.x() < geometry.Columns.FixedBoundary) {
        return hit(rows_, geometry.Rows, point.y(), TGridState::RowSizing);
    }
    return {};
}

void TCustomGrid::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    const QPoint point = event->position().toPoint();
    const TGridGeometry g = ComputeGeometry();
    const TSizingHit hit = HitTestLines(point, g);
    if (hit.State != TGridState::Normal) {
        sizing_ = hit;
        state_ = hit.State;
        MoveDragLine(hit.Position);
        return;
    }
    const TGridCell cell = CellFromPoint(point);
    if (cell.Col >= 0 && cell.Row >= FixedRows()) {
        state_ = TGridState::Selecting;
        dragTimer_.start(DragInterval, this);
        // A row that is cut off at the edge stays there: if it scrolled into view, the second half of a
        // double click would hit the next one.
        MoveCurrentCell(cell, true, false);
    } else if (options_ & goColMoving && cell.Row >= 0 && cell.Row < FixedRows() && cell.Col >= FixedCols()) {
        state_ = TGridState::ColMoving;
        moveOrigin_ = moveTarget_ = cell.Col;
        dragTimer_.start(DragInterval, this);
    }
}

void TCustomGrid::mouseMoveEvent(QMouseEvent* event) {
    const QPoint point = event->position().toPoint();
    switch (state_) {
        case TGridState::Selecting: {
            if (!(options_ & goRangeSelect)) break;  // the press has already selected the row
            const TGridGeometry g = ComputeGeometry();
            const TGridCell cell = CellFromPoint(point);
            if (cell.Col >= FixedCols() && cell.Row >= FixedRows() &&
                cell.Col <= g.Columns.LastFullyVisible + 1 && cell.Row <= g.Rows.LastFullyVisible + 1 &&
                cell != anchor_ && !(options_ & goRowSelect && cell.Row == anchor_.Row)) {
                MoveSelectionEnd(cell);
            }
            break;
        }
        case TGridState::ColSizing:
            MoveDragLine(point.x() + sizing_.Offset);
            break;
        case TGridState::RowSizing:
            MoveDragLine(point.y() + sizing_.Offset);
            break;
        case TGridState::ColMoving:
            FollowColumnMove(point);
            break;
        default: {
            const TSizingHit hit = HitTestLines(point, ComputeGeometry());
            if (hit.State == TGridState::Normal) {
                const TGridCell cell = CellFromPoint(point);
                UpdateCursor(event->modifiers(), cell.Col, cell.Row);
            } else {
                viewport()->setCursor(hit.State == TGridState::ColSizing ? Qt::SplitHCursor
                                                                         : Qt::SplitVCursor);
            }
        }
    }
}

void TCustomGrid::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    const TGridState state = state_;
    const int line = dragLine_;
    CancelMode();
    switch (state) {
        case TGridState::ColSizing:
        case TGridState::RowSizing: {
            const bool column = state == TGridState::ColSizing;
            const TGridGeometry g = ComputeGeometry();
            const int start = column ? columns_.StartOf(sizing_.Index, g.Columns) - ColumnShift()
                                     : rows_.StartOf(sizing_.Index, g.Rows);
            if (line - start <= 1) break;
            if (column) {
                SetColWidth(sizing_.Index, line - start);
            } else {
                SetRowHeight(sizing_.Index, line - start);
            }
            break;
        }
        case TGridState::ColMoving:
            if (moveTarget_ != moveOrigin_ && CanDropColumn(moveOrigin_, moveTarget_)) {
                RelocateColumn(moveOrigin_, moveTarget_);
            }
            break;
        default:
            break;
    }
}

void TCustomGrid::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) DblClick(event->position().toPoint());
}

void TCustomGrid::wheelEvent(QWheelEvent* event) {
    const int notches = TakeNotches(*this, *event);
    for (int turned = 0; turned < std::abs(notches); ++turned) {
        if (notches < 0 ? Row() < RowCount() - 1 : Row() > FixedRows())
            SetRow(Row() + (notches < 0 ? 1 : -1));
    }
    event->accept();
}

void TCustomGrid::timerEvent(QTimerEvent* event) {
    if (event->timerId() != dragTimer_.timerId()) {
        QAbstractScrollArea::timerEvent(event);
        return;
    }
    const QPoint point = viewport()->mapFromGlobal(QCursor::pos());
    if (state_ == TGridState::ColMoving) FollowColumnMove(point);
    if (state_ == TGridState::Selecting && options_ & goRangeSelect) AutoScrollStep(point);
}

void TCustomGrid::AutoScrollStep(const QPoint& point) {
    const TGridGeometry g = ComputeGeometry();
    TGridCell cell = anchor_;
    if (!(options_ & goRowSelect)) {
        if (point.x() < g.Columns.FixedBoundary) cell.Col = std::max(FixedCols(), cell.Col - 1);
        if (point.x() > g.Columns.FullVisibleBoundary) cell.Col = std::min(ColCount() - 1, cell.Col + 1);
    }
    if (point.y() < g.Rows.FixedBoundary) cell.Row = std::max(FixedRows(), cell.Row - 1);
    if (point.y() > g.Rows.FullVisibleBoundary) cell.Row = std::min(RowCount() - 1, cell.Row + 1);
    if (cell != anchor_) MoveSelectionEnd(cell);
}

void TCustomGrid::FollowColumnMove(const QPoint& point) {
    const TGridGeometry g = ComputeGeometry();
    int candidate = columns_.CellAt(point.x(), g.Columns);
    if (candidate == moveTarget_) return;
    if (point.x() < g.Columns.FixedBoundary) {
        if (moveTarget_ > FixedCols()) SetLeftCol(std::max(FixedCols(), LeftCol() - 1));
        candidate = LeftCol();
    } else if (point.x() >= g.Columns.FullVisibleBoundary) {
        if (moveTarget_ == g.Columns.LastFullyVisible && moveTarget_ < ColCount() - 1)
            SetLeftCol(LeftCol() + 1);
        candidate = ComputeGeometry().Columns.LastFullyVisible;
    }
    if (candidate >= FixedCols() && candidate != moveTarget_) moveTarget_ = candidate;
    MoveDragLine(MoveLinePosition());
}

int TCustomGrid::MoveLinePosition() const {
    if (moveTarget_ == moveOrigin_) return -1;  // a click without a drag moves nothing
    const TGridGeometry g = ComputeGeometry();
    const int start = columns_.StartOf(moveTarget_, g.Columns);
    return moveTarget_ > moveOrigin_ ? start + ColWidth(moveTarget_) : start;
}

QRect TCustomGrid::DragLineBounds() const {
    if (dragLine_ < 0) return {};
    switch (state_) {
        case TGridState::ColSizing:
            return {dragLine_, 0, 1, viewport()->height()};
        case TGridState::ColMoving:
            return {dragLine_ - MoveLineWidth / 2, 0, MoveLineWidth, viewport()->height()};
        case TGridState::RowSizing:
            return {0, dragLine_, ComputeGeometry().Columns.FixedBoundary, 1};
        default:
            return {};
    }
}

void TCustomGrid::MoveDragLine(int position) {
    viewport()->update(DragLineBounds());
    dragLine_ = position;
    viewport()->update(DragLineBounds());
}

void TCustomGrid::CancelMode() {
    MoveDragLine(-1);
    dragTimer_.stop();
    state_ = TGridState::Normal;
}

void TCustomGrid::UpdateCursor(Qt::KeyboardModifiers, int, int) {
    viewport()->unsetCursor();
}

void TCustomGrid::focusOutEvent(QFocusEvent* event) {
    // Ends a drag: if a window has opened meanwhile, the grid doesn't get the release of the button.
    CancelMode();
    QAbstractScrollArea::focusOutEvent(event);
}

void TCustomGrid::hideEvent(QHideEvent* event) {
    CancelMode();
    QAbstractScrollArea::hideEvent(event);
}

void TCustomGrid::showEvent(QShowEvent* event) {
    QAbstractScrollArea::showEvent(event);
    UpdateScrollRange();
}

void TCustomGrid::resizeEvent(QResizeEvent* event) {
    QAbstractScrollArea::resizeEvent(event);
    UpdateScrollRange();
}

}  // namespace controls
