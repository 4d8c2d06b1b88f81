#include "tradeprog/board/AddBoard.h"

#include "tradeprog/board/PriceBoard.h"
#include "tradeprog/windows/MainForm.h"

namespace tradeprog::board {

void AddBoard(TMainForm& form) {
    auto* const board = new TFrame_PriceGroup(form.GetDesk());
    QObject::connect(board, &TFrame_PriceGroup::CodeSelected, &form, &TMainForm::TakeBoardCode);
    form.SetBoard(board);
}

}  // namespace tradeprog::board
