#pragma once

#include <QObject>

namespace platform {

/// Hears when the system asks the program to end: an end signal from a user, a script or the closing session.
/// The first one is announced in the event loop; a second one ends the process at once. One object a program.
class TEndSignals : public QObject {
    Q_OBJECT
public:
    explicit TEndSignals(QObject* parent = nullptr);
    ~TEndSignals() override;

    /// From the first signal on, also while its announcement waits: nothing that the end must wait for should
    /// begin any more. User-interface thread.
    static bool HasCome();

Q_SIGNALS:
    void EndWanted();
};

/// While one exists, the announcement waits: for event loops inside a call that could not bear the end of the
/// windows. User-interface thread.
class TEndDelay {
public:
    TEndDelay();
    ~TEndDelay();
    static bool IsAny();
    Q_DISABLE_COPY_MOVE(TEndDelay)
};

}  // namespace platform
