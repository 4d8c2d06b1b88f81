#pragma once

#include <QtGlobal>

namespace platform {

/// Returns milliseconds on a clock that nobody can set, and that also runs while the computer sleeps, unlike
/// Qt's timers and clocks. Can be called from any thread.
qint64 ClockNow();
/// Puts the clock ahead, so that tests need not wait.
void SetClockAhead(qint64 milliseconds);

/// Notices when the program was held up, because it hung or the computer slept. `Look` has to be called about
/// once a second. What arrives first after a hold-up has piled up meanwhile, and is old.
class TStallDetector {
public:
    /// Whether the program was held up since the last call.
    bool Look();
    /// The number of hold-ups so far. If it has changed since a request, the answer may be from before the
    /// hold-up.
    int Count() const { return count_ + IsStalled(); }
    bool IsStalled() const { return ClockNow() >= lookedAt_ + Shortest; }

private:
    static constexpr qint64 Shortest = 3000;

    qint64 lookedAt_ = ClockNow();
    int count_ = 0;
};

}  // namespace platform
