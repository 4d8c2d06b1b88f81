#pragma once

namespace quotetable {

class TPriceGrid;

/// "报价表格设置": how the grid looks. It takes every change at once.
void ShowGridDisplayPropertyForm(TPriceGrid& grid);

}  // namespace quotetable
