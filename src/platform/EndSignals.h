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

Q_SIGNALS:
    void EndWanted();
};

}  // namespace platform
