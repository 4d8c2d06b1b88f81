#pragma once

#include <QKeySequence>
#include <QObject>

#include <functional>

class QWidget;

namespace tradeprog {

/// The keyboard commands of a window. They are shortcuts, as some of its fields would use the keys
/// themselves.
class TKeyCommands : public QObject {
    Q_OBJECT
public:
    explicit TKeyCommands(QWidget& window) : window_(window) {}

    void Add(const QKeySequence& keys, std::function<void()> act);

Q_SIGNALS:
    /// Emitted before the command runs.
    void Pressed();

private:
    QWidget& window_;
};

}  // namespace tradeprog
