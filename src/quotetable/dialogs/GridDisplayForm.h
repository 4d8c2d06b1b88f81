#pragma once

namespace quotetable {

class TPriceGrid;

/// Opens the window "报价表格设置" for the display settings of the grid. Changes take effect at once.
void ShowGridDisplayPropertyForm(TPriceGrid& grid);
/// Asks before the default settings replace those of a grid.
bool AskToLoadDefaultLook();

}  // namespace quotetable
