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

/// Intervals of the quote sessions in milliseconds.
struct TSessionTimings {
    int Heartbeat = 5000;
    int Silence = 15000;
    int QuickRetry = 1000;
    int QuickRetries = 6;
    int SlowRetry = 30000;
    int RequestGap = 500;
    int IdleClose = 30000;
    int TableReload = 20000;
    int FilesWait = 500;  // how long sessions with their files wait for the others
};

/// One question to a quote server. The steps of a session's start go ahead of what pages ask for.
struct TServerRequest {
    EFrameKind Kind = KindHistory;
    EServerFile File = CodeTableFile;
    QPointer<QObject> Requester;
    TDataID Id;
    THisRequest Request;
    qint32 Start = -1;     // KindNews: the category
    quint32 Question = 0;  // of an IHistoryRequester
    quint64 Turn = 0;      // the highest goes first

    bool IsSetup() const { return Kind == KindFile || Kind == KindAllQuotes; }
    bool IsWanted() const;
    bool AsksTheSame(const TServerRequest& other) const {
        return Requester == other.Requester && Question == other.Question && Id == other.Id &&
               Request == other.Request && Start == other.Start;
    }
};

/// The short connection of a quote session: opens for the first request, has one under way at a time and
/// closes when nothing was asked for a while. A page's request stays until it is answered or nobody wants it.
///
/// One whose answer was lost goes behind the others until it is asked again. There may be questions that a
/// server never answers, while it answers others: with each loss such a one pauses longer by itself, and
/// nobody waits for it who comes while it is under way once more, nor long for what the user has left.
class TRequestChannel : public QObject {
    Q_OBJECT
public:
    /// The body of the request's frame; std::nullopt when it can't be asked any more.
    using TEncode = std::function<std::optional<QByteArray>(const TServerRequest&)>;
    /// Takes an answer without its kind byte; false when it makes no sense, which counts as a lost answer.
    using TAnswer = std::function<bool(const TServerRequest&, QByteArrayView)>;

    TRequestChannel(const TQuoteServerAddress& address, const TSessionTimings& timings, TEncode encode,
                    TAnswer answer, QObject* parent);

    /// Who asks the same again gets one answer.
    void Add(const TServerRequest& request);
    /// Requests of pages go out only while the session is up; until then they wait.
    void SetUp(bool up);
    /// Closes the connection and forgets the steps of the session's start.
    void Stop();

Q_SIGNALS:
    /// A step of the session's start got no answer, and isn't asked again.
    void SetupFailed(datacenter::EFrameKind step, const QString& reason);

private:
    struct TQueued : TServerRequest {
        int Losses = 0;         // without an answer since the user wanted it last; of a stall only one counts
        int Answers = 0;        // that others had got by the latest loss
        bool IsBehind = false;  // the others
        QDeadlineTimer Pause{};

        void AskAgain(quint64 turn);
        /// The highest one goes first.
        auto Rank() const {
            return std::tuple(-Pause.remainingTime(), Losses < 2, IsBehind ? 0 : Turn, -Losses);
        }
    };

    void Pump();
    void HandleFrame(const TFrame& frame);
    void HandleLoss(const QString& reason);
    /// The request under way goes back behind the others.
    void PutBack(bool isLost);

    const TQuoteServerAddress address_;
    const TSessionTimings timings_;
    const TEncode encode_;
    const TAnswer answer_;
    TFrameSocket socket_;
    std::deque<TQueued> setup_, waiting_;
    std::optional<TQueued> underWay_;
    int answers_ = 0;    // with history, so far
    qint64 usedAt_ = 0;  // the connection; see ClockNow: `idle_` stands still while the computer sleeps
    int failures_ = 0;   // connections in a row that didn't open
    bool up_ = false;
    quint32 marker_ = 0;
    QTimer pump_, idle_;
    QElapsedTimer lastSent_;
};

}  // namespace datacenter
