#pragma once

#include <optional>

#include "datacenter/CodeTables.h"
#include "datacenter/LineDelay.h"
#include "datacenter/RequestChannel.h"
#include "datacenter/SessionStatus.h"
#include "platform/Clock.h"

namespace datacenter {

class TQuoteSession;

/// Which codes an answer with quotes holds. What is subscribed comes on the connection of the pushes, in
/// order with them, and for a reset again.
enum class EQuotes { All, Subscribed };

/// Takes what a session receives. Those that answer with a bool say false to bytes that make no sense.
class ISessionHost {
public:
    virtual ~ISessionHost() = default;
    /// Stamp of the file that is held already.
    virtual quint32 GetFileStamp(const TQuoteSession& session, EServerFile file) = 0;
    virtual bool TakeFile(const TQuoteSession& session, EServerFile file, const QByteArray& bytes) = 0;
    /// The session goes on with LoadQuotes.
    virtual void FilesLoaded(TQuoteSession& session) = 0;
    virtual bool TakeQuotes(const TQuoteSession& session, const QByteArray& records, EQuotes which) = 0;
    virtual bool TakeChanges(const TQuoteSession& session, QByteArrayView groups) = 0;
    virtual void CodeWasReset(const TQuoteSession& session, int localIndex) = 0;
    virtual void FilesChanged(TQuoteSession& session) = 0;
    virtual bool TakeHistory(const TServerRequest& request, qint32 position, const QByteArray& records) = 0;
    /// The local index under which the session's server knows the code; -1 when it doesn't.
    virtual int GetLocalIndex(const TQuoteCode& code) = 0;
    virtual void StateChanged(TQuoteSession& session) = 0;
    /// What they are worth has changed.
    virtual void QuotesUpdated() = 0;
    /// All quotes have come, or won't.
    virtual void EndRefreshes(EServerKind server) = 0;
};

/// The session with one quote server: a long connection for quotes, a short one for requests. Comes back by
/// itself after a loss and then goes through the same steps as at the start.
class TQuoteSession : public QObject {
    Q_OBJECT
public:
    TQuoteSession(EServerKind kind, const QString& name, const TQuoteServerAddress& address,
                  const TSessionTimings& timings, ISessionHost& host);

    void Start();
    void Stop();

    /// Files first, then all quotes, then the subscription.
    void LoadFiles();
    /// All quotes, and those of the subscription again.
    void LoadQuotes();
    /// The codes whose changes the server sends; sent again after every reconnection.
    void Subscribe(std::vector<quint16> localIndexes);
    void Request(const TServerRequest& request) { requests_.Add(request); }

    EServerKind Kind() const { return kind_; }
    bool IsReady() const { return status_.State == ESessionState::Ready; }
    /// Nothing to wait for: it has its files or failed at least once.
    bool IsSettled() const { return hasFiles_ || status_.Retries > 0; }
    /// Its files have come, and it waits for LoadQuotes.
    bool WaitsForTables() const { return waitsForTables_; }
    const TSessionStatus& Status() const { return status_; }
    /// The server's clock as this computer's clock would show it, running on since the last frame; now
    /// before the first one.
    foundation::TSec1900 ServerTime() const;
    /// The same clock at the last frame; 0 before the first one.
    foundation::TSec1900 LastServerTime() const;

    /// Prices may have piled up. QuotesUpdated follows when they are current again: LineDelay.h.
    void Doubt() { delay_.Doubt(platform::ClockNow()); }
    bool IsCurrent() const { return delay_.IsCurrent(); }

private:
    void SetState(ESessionState state);
    void NoteTime(foundation::TSec1900 serverTime);
    void HandleFrame(const TFrame& frame);
    void HandleLoss(const QString& reason);
    std::optional<QByteArray> Encode(const TServerRequest& request);
    bool HandleAnswer(const TServerRequest& request, QByteArrayView answer);
    void SendSubscription();

    const EServerKind kind_;
    const TQuoteServerAddress address_;
    const TSessionTimings timings_;
    ISessionHost& host_;
    TSessionStatus status_;
    TFrameSocket socket_;
    TLineDelay delay_;
    TRequestChannel requests_;
    QTimer heartbeat_, retry_;
    std::vector<quint16> subscribed_;
    bool hasFiles_ = false, waitsForTables_ = false;
    foundation::TSec1900 serverTime_ = 0;
};

}  // namespace datacenter
