#pragma once

#include <QString>

namespace quotetable {

/// The category under which menus and dialogs list a column: 0 to 5, or -1 for none.
constexpr int ColumnCategoryCount = 6;
int ColumnCategory(int column);
QString ColumnCategoryName(int category);

}  // namespace quotetable
