#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QTimer>

/// Runs the event loop until the condition holds. Returns false after the time limit, which only matters in a
/// failed test.
template <typename TCondition>
bool WaitFor(TCondition condition, int milliseconds = 10000) {
    const QDeadlineTimer limit(milliseconds);
    QTimer wake;  // ends `processEvents` regularly, so that the limit is checked without other events
    wake.start(100);
    while (!condition()) {
        if (limit.hasExpired()) return false;
        QCoreApplication::processEvents(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents);
    }
    return true;
}
