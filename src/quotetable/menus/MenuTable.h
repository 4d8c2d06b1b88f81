#pragma once

#include <QHash>
#include <QMenu>

#include <functional>
#include <vector>

#include "foundation/Texts.h"

namespace quotetable {

/// One entry of a menu that is built from a table.
struct TPriceMenuItemDef {
    int Level = 0;         // an entry belongs under the nearest earlier one of a lower level
    int Command = 0;       // 0: a separator, or the head of a submenu
    QString Caption = {};  // of a separator empty
};

using TCommandItems = QHash<int, QAction*>;

/// Fills the menu; `run` gets the command of the entry that the user clicks.
TCommandItems BuildMenuFromDefs(QMenu& menu, const std::vector<TPriceMenuItemDef>& defs,
                                const std::function<void(int command)>& run);

using foundation::MenuText;

/// Shows the keys beside an entry. The keys themselves work in the grid, open menu or not.
void ShowShortcut(QAction& item, const QKeySequence& keys);

}  // namespace quotetable
