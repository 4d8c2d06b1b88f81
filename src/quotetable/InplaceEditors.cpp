#include "quotetable/InplaceEditors.h"

#include <QKeyEvent>
#include <QScopedValueRollback>

#include "controls/TextFont.h"
#include "quotetable/CodePicker.h"

namespace quotetable {

TInplaceEdit::TInplaceEdit(TPriceGrid& grid) : QLineEdit(grid.viewport()), grid_(grid) {
    hide();
    connect(&grid, &TPriceGrid::CellPressed, this, &TInplaceEdit::StartEdit);
    connect(&grid, &TPriceGrid::EditEndWanted, this, &TInplaceEdit::FinishEdit);
    connect(&grid, &TPriceGrid::LayoutChanged, this, &TInplaceEdit::Place);
}

void TInplaceEdit::StartEdit(controls::TGridCell cell) {
    FinishEdit();
    const int column = grid_.ColumnIdAt(cell.Col);
    code_ = grid_.GetPriceCode(cell.Row);
    if (code_.IsEmpty() || (MemoColumnSlot(column) < 0 && CalcColumnSlot(column) < 0)) return;
    column_ = column;

    const controls::TGridDisplayOptions options = grid_.DisplayOptions();
    QPalette colors = palette();
    colors.setColor(QPalette::Base, options.FixedColor);
    colors.setColor(QPalette::Text, options.FixedFont.Color);
    setPalette(colors);
    setFont(controls::SubstituteFont(options.PriceFont.Font));
    // Nothing keeps the text of a calculated column, so there it starts empty.
    setText(grid_.Model().CodeMemos.GetNoteText(code_, column));
    Place();
    show();
    setFocus();
    selectAll();
}

void TInplaceEdit::FinishEdit() {
    if (column_ < 0) return;
    const int column = std::exchange(column_, -1);
    if (hasFocus()) grid_.setFocus();
    hide();
    if (!isModified() || MemoColumnSlot(column) < 0 || grid_.RowOfCode(code_) == 0) return;
    TPriceGlobalData& model = grid_.Model();
    const int note = model.CodeMemos.FindNote(code_, column);
    const TMemoUnits units = note < 0 ? TMemoUnits() : model.CodeMemos.GetNotes()[size_t(note)].Units;
    model.CodeMemos.StoreNote(code_, column, text(), units, model.Data());
    model.RefreshViewersCode(&code_);
}

void TInplaceEdit::CancelEdit() {
    setModified(false);
    FinishEdit();
}

void TInplaceEdit::Place() {
    if (column_ < 0) return;
    const int row = grid_.RowOfCode(code_);
    const int position = grid_.PositionOfColumn(column_);
    if (row == 0 || position < 0) {
        CancelEdit();
        return;
    }
    setGeometry(
        grid_.CellBounds(position, row).adjusted(1, 1, -1, -1));  // empty while the cell is scrolled away
}

void TInplaceEdit::AskForCode() {
    const QScopedValueRollback asking(asking_, true);
    const TPriceCode code = SelectPriceCode(grid_.Model(), this);
    if (code.IsEmpty() || column_ < 0) return;
    setText(InsertCodeReference(text(), code.Code));
    setModified(true);
}

void TInplaceEdit::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            FinishEdit();
            break;
        case Qt::Key_Escape:
            CancelEdit();
            break;
        case Qt::Key_Equal:
            if (MemoColumnSlot(column_) >= 0) {
                AskForCode();
                break;
            }
            [[fallthrough]];
        default:
            QLineEdit::keyPressEvent(event);
    }
    event->accept();  // what the editor has no use for must not move the grid's rows
}

void TInplaceEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (!asking_ && event->reason() != Qt::PopupFocusReason) FinishEdit();
}

}  // namespace quotetable
