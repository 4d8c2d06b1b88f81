#pragma once

#include <optional>

#include "datacenter/CodeTables.h"
#include "datacenter/LineDelay.h"
#include "datacenter/RequestChannel.h"
#include "datacenter/SessionStatus.h"
#include "platform/Clock.h"

namespace datacenter {

class TQuoteSession;

/// Which codes a quote answer contains. `All` comes on the request connection. `Subscribed` comes on the push
/// connection, in order with the pushes: after each subscription, and again after the reset of a code.
enum class EQuotes { All, Subscribed };

/// Receives the data of a session. Functions that return a bool return false if the data is invalid.
class ISessionHost {
public:
    virtual ~ISessionHost() = default;
    /// Stamp of the stored file, so that the server only sends a newer one.
    virtual quint32 GetFileStamp(const TQuoteSession& session, EServerFile file) = 0;
    virtual bool TakeFile(const TQuoteSession& session, EServerFile file, const QByteArray& bytes) = 0;
    /// The session waits until `UseFiles` is called.
    virtual void FilesLoaded(TQuoteSession& session) = 0;
    virtual bool TakeQuotes(const TQuoteSession& session, const QByteArray& records, EQuotes which) = 0;
    virtual bool TakeChanges(const TQuoteSession& session, QByteArrayView groups) = 0;
    virtual void CodeWasReset(const TQuoteSession& session, int localIndex) = 0;
    /// The session is loading new files already.
    virtual void FilesChanged() = 0;
    virtual bool TakeHistory(const TServerRequest& request, qint32 position, const QByteArray& records) = 0;
    /// The local index of the code on the session's server; -1 if unknown.
    virtual int GetLocalIndex(const TQuoteCode& code) = 0;
    virtual void StateChanged(TQuoteSession& session) = 0;
    /// Called when delayed quotes have become current again.
    virtual void QuotesUpdated() = 0;
    /// All quotes of the server have arrived, or loading them has failed.
    virtual void EndRefreshes(EServerKind server) = 0;
};

/// The session with one quote server: a permanent connection for pushed quotes, and a short one for requests.
/// After a loss it reconnects by itself and repeats all steps of the start.
class TQuoteSession : public QObject {
    Q_OBJECT
public:
    TQuoteSession(EServerKind kind, const QString& name, const TQuoteServerAddress& address,
                  const TSessionTimings& timings, ISessionHost& host);

    void Start();
    void Stop();

    /// Loads the code table and the market list, then waits for `UseFiles`.
    void LoadFiles();
    /// To be called when everybody knows the files that this session has loaded. If they are new, the quotes
    /// follow.
    void UseFiles();
    /// Loads all quotes, then sends the subscription again.
    void LoadQuotes();
    /// Sets the codes whose changes the server sends. They are sent again after every reconnection.
    void Subscribe(std::vector<quint16> localIndexes);
    /// Sends the present codes again. The answer has the quotes of all of them.
    void SendSubscription();
    qsizetype SubscribedCount() const { return std::ssize(subscribed_); }
    void Request(const TServerRequest& request) { requests_.Add(request); }

    EServerKind Kind() const { return kind_; }
    bool IsReady() const { return status_.State == ESessionState::Ready; }
    /// Whether there is no need to wait for this session: it has its files, or has failed at least once.
    bool IsSettled() const { return hasFiles_ || status_.Retries > 0; }
    /// Whether its files have arrived and it waits for `UseFiles`.
    bool WaitsForTables() const { return waitsForTables_; }
    const TSessionStatus& Status() const { return status_; }
    /// The server's present time on this computer's clock; the computer's own time before the first frame.
    foundation::TSec1900 ServerTime() const;
    /// The server's time at the last frame, on the same clock; 0 before the first one.
    foundation::TSec1900 LastServerTime() const;

    /// To be called when quotes may have piled up. `QuotesUpdated` follows when they are current again; see
    /// `TLineDelay`.
    void Doubt() { delay_.Doubt(platform::ClockNow()); }
    /// False also while the server has new files, until they are in use and the first quotes have come.
    bool IsCurrent() const { return !hasNewFiles_ && delay_.IsCurrent(); }

private:
    void SetState(ESessionState state);
    void NoteTime(foundation::TSec1900 serverTime);
    void HandleFrame(const TFrame& frame);
    void HandleLoss(const QString& reason);
    std::optional<QByteArray> Encode(const TServerRequest& request);
    bool HandleAnswer(const TServerRequest& request, QByteArrayView answer);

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
    int fileLoads_ = 0;  // loads of both files that aren't complete
    bool hasFiles_ = false, waitsForTables_ = false;
    /// Whether the server has files that aren't in use here yet. Its indexes and prices may then mean others
    /// than before, so quotes are ignored.
    bool hasNewFiles_ = false;
    std::vector<int> resets_;  // indexes of codes that were reset meanwhile
    foundation::TSec1900 serverTime_ = 0;
};

}  // namespace datacenter
