#pragma once

#include <QTimer>

#include <algorithm>

namespace news {

/// Runs out after a failed request, to send it once more: soon at first, then each time twice as late.
class TRetry : public QTimer {
public:
    TRetry() { setSingleShot(true); }

    void StartAfterFailure() {
        start(pause_);
        pause_ = std::min(2 * pause_, Longest);
    }
    /// For another request, or after an answer.
    void Reset() {
        stop();
        pause_ = Shortest;
    }

private:
    static constexpr int Shortest = 1000, Longest = 60000;
    int pause_ = Shortest;
};

}  // namespace news
