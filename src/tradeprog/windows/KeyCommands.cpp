#include "tradeprog/windows/KeyCommands.h"

#include <QShortcut>

namespace tradeprog {

void TKeyCommands::Add(const QKeySequence& keys, std::function<void()> act) {
    auto* shortcut = new QShortcut(keys, &window_);
    connect(shortcut, &QShortcut::activated, this, [this, act = std::move(act)] {
        Q_EMIT Pressed();
        act();
    });
}

}  // namespace tradeprog
