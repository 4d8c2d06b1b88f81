#pragma once

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::board {

/// The living price board above the pages.
void AddBoard(TMainForm& form);

}  // namespace tradeprog::board
