#pragma once

#include <QtGlobal>

namespace platform {

/// Milliseconds on a clock that nobody sets and that runs on while the computer sleeps, when Qt's timers and
/// clocks stand still. Any thread.
qint64 ClockNow();
/// Tests let it run ahead of the real one, so that nobody waits.
void SetClockAhead(qint64 milliseconds);

/// Tells who looks about once a second whether he was held up: the program stood still, or the computer
/// slept. What has piled up since then comes first, and is not the present.
class THoldUps {
public:
    /// Whether he was, since his last look.
    bool Look();
    /// How often so far. An answer that was asked for at another count may be from before.
    int Count() const { return count_ + IsHeldUp(); }
    bool IsHeldUp() const { return ClockNow() >= lookedAt_ + Shortest; }

private:
    static constexpr qint64 Shortest = 3000;

    qint64 lookedAt_ = ClockNow();
    int count_ = 0;
};

}  // namespace platform
