// Keys and mouse in a quote table.

#include <QApplication>
#include <QContextMenuEvent>
#include <QKeyEvent>

#include <algorithm>

#include "quotetable/grid/PriceGrid.h"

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
        case Qt::Key_F2:
            EditBeside(0, 1);
            return false;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (const TPriceCode code = GetPriceCode(Row()); !code.IsEmpty() && !event.isAutoRepeat())
                Q_EMIT CodeOpened(code.Code);
            return false;
        case Qt::Key_Delete:
            if (!event.isAutoRepeat() && CanDeleteRows()) DeleteRow(Row());  // one press, one code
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

void TPriceGrid::EditBeside(int position, int step) {
    for (int next = position + step; next > 0 && next < ColCount(); next += step)
        if (IsEditable(next)) return Q_EMIT EditWanted({next, Row()});
}

void TPriceGrid::ScrollColumns(int step) {
    SetLeftCol(std::clamp(LeftCol() + step, FixedCols(), std::max(MaxLeftCol(), FixedCols())));
}

bool TPriceGrid::IsEditable(int position) const {
    const int column = ColumnIdAt(position);
    return MemoColumnSlot(column) >= 0 || CalcColumnSlot(column) >= 0;
}

void TPriceGrid::TellChoice(int row) {
    if (const TPriceCode code = GetPriceCode(row); !code.IsEmpty()) Q_EMIT CodeChosen(code.Code);
}

void TPriceGrid::mousePressEvent(QMouseEvent* event) {
    const int selected = Row();
    TOptionGrid::mousePressEvent(event);
    Q_EMIT EditEndWanted();
    if (event->button() != Qt::LeftButton) return;
    const TGridCell cell = CellFromPoint(event->position().toPoint());
    TellChoice(cell.Row);
    if (cell.Row == selected && cell.Row > 0 && IsEditable(cell.Col)) {
        editCell_ = cell;
        editTimer_.start(QApplication::doubleClickInterval(), this);
    }
    const TTreeNode* node = cell.Col == 0 && cell.Row > 0 ? NodeAt(cell.Row) : nullptr;
    if (node) ToggleNode(*node);
}

void TPriceGrid::DblClick(const QPoint& point) {
    editTimer_.stop();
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
    TellChoice(cell.Row);
    Q_EMIT MenuWanted(cell, event->globalPos());
}

}  // namespace quotetable
