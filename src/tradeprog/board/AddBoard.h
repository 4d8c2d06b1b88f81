#pragma once

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::board {

/// Adds the board with live prices above the pages.
void AddBoard(TMainForm& form);

}  // namespace tradeprog::board
