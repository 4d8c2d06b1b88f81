#include "tradeprog/windows/KeyCommands.h"

#include <QShortcut>

namespace tradeprog {

void TKeyCommands::Add(const QKeySequence& keys, std::function<void()> act) {
    connect(new QShortcut(keys, &window_), &QShortcut::activated, this, [this, act = std::move(act)] {
        Q_EMIT Pressed();
        act();
    });
}

}  // namespace tradeprog
