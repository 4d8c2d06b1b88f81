#pragma once

#include <QKeySequence>
#include <QObject>

#include <functional>

class QWidget;

namespace tradeprog {

/// Keys of a window, as shortcuts: its boxes have a use of their own for some of them.
class TKeyCommands : public QObject {
    Q_OBJECT
public:
    explicit TKeyCommands(QWidget& window) : window_(window) {}

    void Add(const QKeySequence& keys, std::function<void()> act);

Q_SIGNALS:
    /// Before the command.
    void Pressed();

private:
    QWidget& window_;
};

}  // namespace tradeprog
