#include "platform/Clock.h"

#include <atomic>
#include <chrono>

#ifdef Q_OS_LINUX
#include <ctime>
#endif

namespace platform {

namespace {

std::atomic<qint64> ahead = 0;

std::chrono::nanoseconds SinceStart() {
#ifdef Q_OS_LINUX
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return std::chrono::seconds(now.tv_sec) + std::chrono::nanoseconds(now.tv_nsec);
#else
    return std::chrono::steady_clock::now().time_since_epoch();  // on Windows, it runs during sleep
#endif
}

}  // namespace

qint64 ClockNow() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(SinceStart()).count() + ahead;
}

void SetClockAhead(qint64 milliseconds) {
    ahead = milliseconds;
}

bool TStallDetector::Look() {
    const bool isNew = IsStalled();
    count_ += isNew;
    lookedAt_ = ClockNow();
    return isNew;
}

}  // namespace platform
