#pragma once

#include <QMenu>

#include <functional>
#include <optional>

namespace intraday {

/// Adds an item to a menu; with `checked`, it has a check mark.
inline void AddMenuItem(QMenu& menu, const QString& text, QObject* context, std::function<void()> click,
                        std::optional<bool> checked = std::nullopt) {
    QAction* action = menu.addAction(text);
    action->setCheckable(checked.has_value());
    action->setChecked(checked.value_or(false));
    QObject::connect(action, &QAction::triggered, context, std::move(click));
}

}  // namespace intraday
