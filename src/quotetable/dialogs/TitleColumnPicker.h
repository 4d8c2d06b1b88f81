#pragma once

class QWidget;

namespace quotetable {

class TPriceGrid;

/// A column that the grid doesn't show, to take the place of the one at `position`; -1 when the user
/// cancelled.
int ShowTitleColumnPicker(const TPriceGrid& grid, int position, QWidget* parent);

}  // namespace quotetable
