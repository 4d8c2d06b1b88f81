#pragma once

#include <QTimer>

#include <algorithm>

namespace news {

/// A timer for repeating a failed request: after a second, then each time after twice as long, up to a
/// minute.
class TRetry : public QTimer {
public:
    TRetry() { setSingleShot(true); }

    void StartAfterFailure() {
        start(pause_);
        pause_ = std::min(2 * pause_, Longest);
    }
    /// To be called before another request, or after an answer.
    void Reset() {
        stop();
        pause_ = Shortest;
    }

private:
    static constexpr int Shortest = 1000, Longest = 60000;
    int pause_ = Shortest;
};

}  // namespace news
