// Keys and mouse in a quote table.

#include <QContextMenuEvent>
#include <QKeyEvent>

#include <algorithm>

#include "quotetable/PriceGrid.h"

namespace quotetable {

using controls::TGridCell;

bool TPriceGrid::AcceptGridKey(const QKeyEvent& event) {
    const Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
    if (modifiers == Qt::ControlModifier) {
        if (event.key() != Qt::Key_Up && event.key() != Qt::Key_Down) return true;
        SwapWithNeighbour(event.key() == Qt::Key_Up ? -1 : 1);
        return false;
    }
    switch (event.key()) {
        case Qt::Key_Left:
        case Qt::Key_Right:
            ScrollColumns(event.key() == Qt::Key_Left ? -1 : 1);
            return false;
        case Qt::Key_Delete:
            DeleteRow(Row());
            return false;
        case Qt::Key_Plus:
        case Qt::Key_Equal:  // the same key without Shift
            ZoomFont(true);
            return false;
        case Qt::Key_Minus:
        case Qt::Key_Underscore:
            ZoomFont(false);
            return false;
        default:
            return true;
    }
}

void TPriceGrid::ScrollColumns(int step) {
    SetLeftCol(std::clamp(LeftCol() + step, FixedCols(), std::max(MaxLeftCol(), FixedCols())));
}

void TPriceGrid::mousePressEvent(QMouseEvent* event) {
    TOptionGrid::mousePressEvent(event);
    if (event->button() != Qt::LeftButton) {
        Q_EMIT EditEndWanted();
        return;
    }
    const TGridCell cell = CellFromPoint(event->position().toPoint());
    Q_EMIT CellPressed(cell);
    const TTreeNode* node = cell.Col == 0 && cell.Row > 0 ? NodeAt(cell.Row) : nullptr;
    if (node) ToggleNode(*node);
}

void TPriceGrid::DblClick(const QPoint& point) {
    const TSizingHit line = HitTestLines(point, ComputeGeometry());
    if (line.State == controls::TGridState::ColSizing) {
        SetGivenWidth(line.Index, -1);
        MarkStale(StaleLayout);
        return;
    }
    const TGridCell cell = CellFromPoint(point);
    if (cell.Row == 0) {
        SortByColumn(cell.Col);
        return;
    }
    const TPriceCode code = GetPriceCode(cell.Row);
    if (code.IsEmpty()) return;
    if (cell.Row != Row()) MoveCurrentCell({Col(), cell.Row}, true, true);
    Q_EMIT CodeOpened(code.Code);
}

void TPriceGrid::contextMenuEvent(QContextMenuEvent* event) {
    const TGridCell cell = CellFromPoint(viewport()->mapFromGlobal(event->globalPos()));
    if (!GetPriceCode(cell.Row).IsEmpty()) MoveCurrentCell({Col(), cell.Row}, true, true);
    Q_EMIT MenuWanted(cell, event->globalPos());
}

}  // namespace quotetable
