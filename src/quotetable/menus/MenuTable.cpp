#include "quotetable/menus/MenuTable.h"

namespace quotetable {

namespace {

size_t AddItem(QMenu& parent, const std::vector<TPriceMenuItemDef>& defs, size_t at,
               const std::function<void(int)>& run, TCommandItems& items) {
    const TPriceMenuItemDef& def = defs[at];
    size_t next = at + 1;
    const bool isHead = next < defs.size() && defs[next].Level > def.Level;
    if (def.Caption.isEmpty()) {
        parent.addSeparator();
        return next;
    }
    QMenu* submenu = isHead ? parent.addMenu(def.Caption) : nullptr;
    QAction* item = submenu ? submenu->menuAction() : parent.addAction(def.Caption);
    if (def.Command != 0) {
        items.insert(def.Command, item);
        QObject::connect(item, &QAction::triggered, &parent, [run, command = def.Command] { run(command); });
    }
    while (next < defs.size() && defs[next].Level > def.Level)
        next = AddItem(*submenu, defs, next, run, items);
    return next;
}

}  // namespace

TCommandItems BuildMenuFromDefs(QMenu& menu, const std::vector<TPriceMenuItemDef>& defs,
                                const std::function<void(int)>& run) {
    TCommandItems items;
    for (size_t at = 0; at < defs.size();)
        at = AddItem(menu, defs, at, run, items);
    return items;
}

void ShowShortcut(QAction& item, const QKeySequence& keys) {
    item.setShortcut(keys);
    item.setShortcutVisibleInContextMenu(true);
    item.setShortcutContext(Qt::WidgetShortcut);
}

}  // namespace quotetable
