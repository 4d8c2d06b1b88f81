#pragma once

class QWidget;

namespace quotetable {

class TPriceGrid;

/// Lets the user choose a column that the grid doesn't show yet, to replace the one at `position`. Returns -1
/// if he cancels.
int ShowTitleColumnPicker(const TPriceGrid& grid, int position, QWidget* parent);

}  // namespace quotetable
