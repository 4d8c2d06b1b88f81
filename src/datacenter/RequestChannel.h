#pragma once

#include <QDeadlineTimer>
#include <QPointer>

#include <deque>
#include <functional>
#include <optional>
#include <tuple>

#include "datacenter/FrameSocket.h"
#include "datacenter/Records.h"

namespace datacenter {

/// Intervals of the quote sessions, in milliseconds.
struct TSessionTimings {
    int Heartbeat = 5000;
    int Silence = 15000;
    int QuickRetry = 1000;
    int QuickRetries = 6;
    int SlowRetry = 30000;
    int RequestGap = 500;
    int IdleClose = 30000;
    int TableReload = 20000;  // until files that have changed are looked at once more
    int FilesWait = 500;      // how long sessions that have their files wait for the others
};

/// One request to a quote server. Those that are part of the session's start come before those of pages.
struct TServerRequest {
    EFrameKind Kind = KindHistory;
    EServerFile File = CodeTableFile;
    QPointer<QObject> Requester;
    TDataID Id;
    THisRequest Request;
    qint32 Start = -1;     // for `KindNews`: the category
    quint32 Question = 0;  // see `IHistoryRequester`
    quint64 Turn = 0;      // priority, the highest first

    bool IsSetup() const { return Kind == KindFile || Kind == KindAllQuotes; }
    bool IsWanted() const;
    bool AsksTheSame(const TServerRequest& other) const {
        return Requester == other.Requester && Question == other.Question && Id == other.Id &&
               Request == other.Request && Start == other.Start;
    }
};

/// The short connection of a quote session. It opens for the first request, sends one at a time and closes
/// when there hasn't been a request for a while. A page's request is kept until it is answered or no longer
/// wanted.
///
/// If an answer is lost, the request is repeated after all others. A server may answer everything but one
/// request: that one is then repeated after longer and longer pauses, and is interrupted for others. So is
/// one that is no longer wanted, after a few seconds.
class TRequestChannel : public QObject {
    Q_OBJECT
public:
    /// Returns the body of the request's frame; std::nullopt if the request is no longer wanted or possible.
    using TEncode = std::function<std::optional<QByteArray>(const TServerRequest&)>;
    /// Handles an answer, without its kind byte. Returns false if it is invalid, which counts as a lost
    /// answer.
    using TAnswer = std::function<bool(const TServerRequest&, QByteArrayView)>;

    TRequestChannel(const TQuoteServerAddress& address, const TSessionTimings& timings, TEncode encode,
                    TAnswer answer, QObject* parent);

    /// Adds a request. If an equal one is waiting already, both get one answer.
    void Add(const TServerRequest& request);
    /// Says whether the session is ready. Until then, requests of pages wait.
    void SetUp(bool up);
    /// Closes the connection and removes the requests of the session's start.
    void Stop();

Q_SIGNALS:
    /// A request of the session's start has failed. It isn't repeated.
    void SetupFailed(datacenter::EFrameKind step, const QString& reason);

private:
    struct TQueued : TServerRequest {
        int Losses = 0;         // lost answers since the user last wanted it; only one if all are lost
        int Answers = 0;        // value of `answers_` at the latest loss
        bool IsBehind = false;  // goes after the others
        QDeadlineTimer Pause{};

        void AskAgain(quint64 turn);
        /// The request with the highest rank goes first.
        auto Rank() const {
            return std::tuple(-Pause.remainingTime(), Losses < 2, IsBehind ? 0 : Turn, -Losses);
        }
    };

    void Pump();
    void HandleFrame(const TFrame& frame);
    void HandleLoss(const QString& reason);
    /// Puts the request under way back into the queue, after the others.
    void PutBack(bool isLost);

    const TQuoteServerAddress address_;
    const TSessionTimings timings_;
    const TEncode encode_;
    const TAnswer answer_;
    TFrameSocket socket_;
    std::deque<TQueued> setup_, waiting_;
    std::optional<TQueued> underWay_;
    int answers_ = 0;    // history answers received so far
    qint64 usedAt_ = 0;  // last use, by `ClockNow`: the timer `idle_` stops while the computer sleeps
    int failures_ = 0;   // consecutive failures to connect
    bool up_ = false;
    quint32 marker_ = 0;
    QTimer pump_, idle_;
    QElapsedTimer lastSent_;
};

}  // namespace datacenter
