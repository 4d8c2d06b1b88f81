#pragma once

#include <QObject>

namespace platform {

/// Reports when the system asks the program to end, by a signal from a user, a script or the closing session.
/// `EndWanted` is emitted in the event loop; the same signal again ends the process at once. A program has
/// only one such object.
class TEndSignals : public QObject {
    Q_OBJECT
public:
    explicit TEndSignals(QObject* parent = nullptr);
    ~TEndSignals() override;

    /// Whether a signal has come, even if `EndWanted` is still delayed. Nothing should be started then that
    /// the end of the program would have to wait for. For the user-interface thread only.
    static bool HasCome();
    /// Handles another request of the system to end, such as that of the desktop session, like a signal.
    void Take();

Q_SIGNALS:
    void EndWanted();
};

/// Delays `EndWanted` while it exists, for code that runs an event loop of its own and needs its windows
/// afterwards. For the user-interface thread only.
class TEndDelay {
public:
    TEndDelay();
    ~TEndDelay();
    static bool IsAny();
    Q_DISABLE_COPY_MOVE(TEndDelay)
};

}  // namespace platform
