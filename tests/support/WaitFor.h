#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QTimer>

/// Lets the event loop run until the condition holds; false when it never did. The limit only ends a failed
/// test.
template <typename TCondition>
bool WaitFor(TCondition condition, int milliseconds = 10000) {
    const QDeadlineTimer limit(milliseconds);
    QTimer wake;  // so that a loop without events looks at the limit too
    wake.start(100);
    while (!condition()) {
        if (limit.hasExpired()) return false;
        QCoreApplication::processEvents(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents);
    }
    return true;
}
