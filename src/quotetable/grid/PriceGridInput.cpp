// Keys and mouse in a quote table.

#include <QContextMenuEvent>
#include <QKeyEvent>

#include <algorithm>

#include "quotetable/grid/PriceGrid.h"

namespace quotetable {

using controls::TGridCell;
using datacenter::TQuoteCode;

bool TPriceGrid::AcceptGridKey(const QKeyEvent& event) {
    const Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
    const bool isForRow = HasMarkedRow();
    if (modifiers == Qt::ControlModifier) {
        if (event.key() != Qt::Key_Up && event.key() != Qt::Key_Down) return true;
        if (isForRow) SwapWithNeighbour(event.key() == Qt::Key_Up ? -1 : 1);
        return false;
    }
    switch (event.key()) {
        case Qt::Key_Left:
        case Qt::Key_Right:
            ScrollColumns(event.key() == Qt::Key_Left ? -1 : 1);
            return false;
        case Qt::Key_F2:
            if (isForRow) EditBeside(0, 1);
            return false;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (const TPriceCode code = GetPriceCode(Row()); isForRow && !code.IsEmpty())
                Q_EMIT CodeOpened(code.Code);
            return false;
        case Qt::Key_Delete:
            if (isForRow && CanDeleteRows()) DeleteRow(Row());
            return false;
        case Qt::Key_Home:
        case Qt::Key_End:
        case Qt::Key_Up:
        case Qt::Key_Down:
            ScrollIntoView({Col(), Row()});  // the selected row may be out of sight, and the key not leave it
            return true;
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
    const TPriceCode code = GetPriceCode(row);
    if (code.IsEmpty()) return;
    currentCode_ = code.Code;
    ShowChosenCode(code.Code);
    Q_EMIT CodeChosen(code.Code);
}

void TPriceGrid::ChooseRow(int row) {
    if (row != Row()) MoveCurrentCell({Col(), row}, true, true);
    TellChoice(Row());
}

void TPriceGrid::ShowChosenCode(const TQuoteCode& code) {
    if (std::exchange(chosenCode_, code) != code) viewport()->update();
    // If the row is selected already, the grid doesn't scroll: the user may have scrolled away from it.
    const int row = RowOfCode({code, 0});
    if (row > 0 && row != Row()) MoveCurrentCell({Col(), row}, true, true);
}

void TPriceGrid::mousePressEvent(QMouseEvent* event) {
    const int markedRow = HasMarkedRow() ? Row() : 0;
    TOptionGrid::mousePressEvent(event);
    Q_EMIT EditEndWanted();
    if (event->button() != Qt::LeftButton) return;
    const TGridCell cell = CellFromPoint(event->position().toPoint());
    TellChoice(cell.Row);
    // The first click only marks the row: the user may go on by typing a code, which the editor would take.
    if (cell.Row > 0 && cell.Row == markedRow && IsEditable(cell.Col)) Q_EMIT EditWanted(cell);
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
    if (IsEditable(cell.Col)) return Q_EMIT EditWanted(cell);
    Q_EMIT CodeOpened(code.Code);
}

void TPriceGrid::contextMenuEvent(QContextMenuEvent* event) {
    if (event->reason() == QContextMenuEvent::Keyboard) {
        const TGridCell selected{Col(), Row()};
        ScrollIntoView(selected);
        const QPoint below = CellBounds(selected.Col, selected.Row).bottomLeft();
        return Q_EMIT MenuWanted(selected, viewport()->mapToGlobal(below));
    }
    const TGridCell cell = CellFromPoint(viewport()->mapFromGlobal(event->globalPos()));
    if (!GetPriceCode(cell.Row).IsEmpty()) MoveCurrentCell({Col(), cell.Row}, true, true);
    TellChoice(cell.Row);
    Q_EMIT MenuWanted(cell, event->globalPos());
}

}  // namespace quotetable
