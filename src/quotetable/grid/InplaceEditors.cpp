#include "quotetable/grid/InplaceEditors.h"

#include <QKeyEvent>
#include <QScopedValueRollback>

#include "controls/TextFont.h"
#include "platform/Gbk.h"
#include "quotetable/dialogs/CalcColumn.h"
#include "quotetable/dialogs/MemoCode.h"

namespace quotetable {

TInplaceEdit::TInplaceEdit(TPriceGrid& grid) : QLineEdit(grid.viewport()), grid_(grid) {
    hide();
    connect(&grid, &TPriceGrid::EditWanted, this, &TInplaceEdit::StartEdit);
    connect(&grid, &TPriceGrid::EditEndWanted, this, &TInplaceEdit::FinishEdit);
    connect(&grid, &TPriceGrid::LayoutChanged, this, &TInplaceEdit::Place);
    connect(this, &QLineEdit::textEdited, this, &TInplaceEdit::RemoveUnstorable);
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
    const TCodeMemoBook& notes = grid_.Model().CodeMemos;
    const int note = notes.FindNote(code_, column);
    units_ = note < 0 ? TMemoUnits() : notes.GetNotes()[size_t(note)].Units;
    // The formula of a calculated column is the same in every row.
    setText(CalcColumnSlot(column) >= 0 ? grid_.GetCalcText(column) : notes.GetNoteText(code_, column));
    grid_.ScrollIntoView({grid_.LeftCol(), cell.Row});
    Place();
    show();
    setFocus();
    selectAll();
}

void TInplaceEdit::FinishEdit() {
    if (column_ < 0) return;
    const int column = std::exchange(column_, -1);
    if (window()->focusWidget() == this) grid_.setFocus();  // also if another program is in front
    hide();
    if (!isModified() || grid_.RowOfCode(code_) == 0) return;
    if (CalcColumnSlot(column) >= 0) return grid_.SetCalcText(column, text().trimmed());
    TPriceGlobalData& model = grid_.Model();
    model.CodeMemos.StoreNote(code_, column, text(), units_, model.Data());
    model.RefreshViewersCode(&code_);
    grid_.QuotesUpdated();  // the column may need more room now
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

void TInplaceEdit::RemoveUnstorable() {
    if (MemoColumnSlot(column_) < 0) return;
    QString typed = text().left(cursorPosition());
    const QString after = text().mid(cursorPosition());
    typed.removeIf([](QChar character) { return !platform::IsInGbk(character.unicode()); });
    typed = platform::CutToGbkBytes(typed, LongestNote - platform::GbkLength(after));
    if (typed.size() == cursorPosition()) return;
    setText(typed + after);
    setCursorPosition(int(typed.size()));
    setModified(true);
}

void TInplaceEdit::OpenDialog(bool keepCode) {
    const QScopedValueRollback asking(asking_, true);
    end(false);  // after the window, typing continues at the end of the text
    TPriceGlobalData& model = grid_.Model();
    if (CalcColumnSlot(column_) >= 0) {
        QString formula = text();
        if (!EditCalcColFormula(model, formula, this) || column_ < 0) return;
        setText(formula);
    } else {
        const TPriceCode linked = ParseCodeReference(text(), model.Data());
        const TMemoCodeInfo present{linked.IsEmpty() ? code_ : linked, units_};
        const std::optional<TMemoCodeInfo> info =
            keepCode ? EditCodeMemo(model, present, this) : SelectMemoCode(model, present, this);
        if (!info || column_ < 0) return;
        units_ = info->Units;
        setText(InsertCodeReference(text(), info->Code.Code));
    }
    setModified(true);
}

void TInplaceEdit::mouseDoubleClickEvent(QMouseEvent*) {
    OpenDialog(true);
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
            OpenDialog(false);
            break;
        default:
            QLineEdit::keyPressEvent(event);
    }
    event->accept();  // else the grid would use the key to move its rows
}

bool TInplaceEdit::focusNextPrevChild(bool next) {
    const int position = grid_.PositionOfColumn(column_);
    FinishEdit();
    grid_.EditBeside(position, next ? 1 : -1);
    return true;
}

void TInplaceEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (!asking_ && event->reason() != Qt::PopupFocusReason) FinishEdit();
}

}  // namespace quotetable
