#pragma once

#include <QtGlobal>

#include <functional>
#include <limits>

namespace datacenter {

/// Tells whether what a server sends is of now, or has piled up while the line or this program stood still:
/// by the time in each frame, and by heartbeats, which are answered behind all that was sent before.
/// Milliseconds; the server's clock may differ from this one.
class TLineDelay {
public:
    /// `patience`: of a line that is as slow for so long, or a server that doesn't answer, what comes counts.
    TLineDelay(qint64 patience, std::function<void()> sendHeartbeat)
        : patience_(patience), send_(std::move(sendHeartbeat)) {}

    /// For a new connection.
    void Begin() { unanswered_ = awaited_ = 0; }
    void SendHeartbeat() {
        ++unanswered_;
        send_();
    }
    /// Something may have piled up.
    void Doubt(qint64 now) {
        Ask(now);
        steadySince_ = now;
    }
    /// Each frame, before it is handled. True when it ends a doubt.
    bool Take(qint64 now, qint64 sentAt, bool isAnswer);
    bool IsCurrent() const { return awaited_ == 0; }

private:
    void Ask(qint64 now) {
        SendHeartbeat();
        awaited_ = unanswered_;
        askedAt_ = now;
    }

    const qint64 patience_;
    const std::function<void()> send_;
    int unanswered_ = 0;  // heartbeats
    int awaited_ = 0;     // answers that end the doubt
    qint64 askedAt_ = 0;
    qint64 steady_ = 0, steadySince_ = 0;                // the delay, roughly
    qint64 usual_ = std::numeric_limits<qint64>::max();  // the least since the latest doubt
};

}  // namespace datacenter
