#include "tradeprog/board/AddBoard.h"

namespace tradeprog::board {

void AddBoard(TMainForm&) {}

}  // namespace tradeprog::board
