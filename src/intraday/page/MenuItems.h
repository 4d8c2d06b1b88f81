#pragma once

#include <QMenu>

#include <functional>
#include <optional>

namespace intraday {

/// A line of a menu; with `checked` it shows a switch.
inline void AddMenuItem(QMenu& menu, const QString& text, QObject* context, std::function<void()> click,
                        std::optional<bool> checked = std::nullopt) {
    QAction* action = menu.addAction(text);
    action->setCheckable(checked.has_value());
    action->setChecked(checked.value_or(false));
    QObject::connect(action, &QAction::triggered, context, std::move(click));
}

}  // namespace intraday
