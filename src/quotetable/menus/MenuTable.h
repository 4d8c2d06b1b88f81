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
    QString Caption = {};  // empty for a separator
};

using TCommandItems = QHash<int, QAction*>;

/// Fills the menu. `run` is called with the command of the entry that the user clicks.
TCommandItems BuildMenuFromDefs(QMenu& menu, const std::vector<TPriceMenuItemDef>& defs,
                                const std::function<void(int command)>& run);

using foundation::MenuText;

/// Shows a shortcut beside an entry. The grid itself handles the keys, also while the menu is closed.
void ShowShortcut(QAction& item, const QKeySequence& keys);

}  // namespace quotetable
