#pragma once

#include <QtGlobal>

#include <functional>
#include <limits>

namespace datacenter {

/// Tells whether data from a server is recent, or has piled up while the line or this program was blocked. It
/// compares the time in each frame with the local clock, and sends heartbeats: their answers come after
/// everything that was sent before them. All times are in milliseconds. The server's clock may differ from
/// the local one.
class TLineDelay {
public:
    /// `patience`: data counts as recent again if the delay has been constant for this long, or heartbeats
    /// weren't answered for this long.
    TLineDelay(qint64 patience, std::function<void()> sendHeartbeat)
        : patience_(patience), send_(std::move(sendHeartbeat)) {}

    /// To be called for each new connection.
    void Begin() { unanswered_ = awaited_ = 0; }
    void SendHeartbeat() {
        ++unanswered_;
        send_();
    }
    /// To be called when data may have piled up. `IsCurrent` is false until the heartbeat sent here is
    /// answered.
    void Doubt(qint64 now) {
        Ask(now);
        steadySince_ = now;
    }
    /// To be called for each frame before it is handled. Returns true if data is recent again from this frame
    /// on.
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
    int unanswered_ = 0;  // number of heartbeats
    int awaited_ = 0;     // answers still to come until data is recent again; 0: it is
    qint64 askedAt_ = 0;
    qint64 steady_ = 0, steadySince_ = 0;                // the rough delay, and since when
    qint64 usual_ = std::numeric_limits<qint64>::max();  // the shortest delay since data was last in doubt
};

}  // namespace datacenter
