#pragma once

#include <QByteArrayList>

#include <functional>
#include <memory>

class QThread;

namespace standin {

/// What a server does wrong, when a test says so.
struct TFault {
    enum class EKind {
        None,
        Silent,       // takes the request and never answers
        Close,        // ends the connection without an answer
        Cut,          // ends it after `Amount` bytes of the answer
        OneByOne,     // sends one byte at a time, `Amount` milliseconds apart
        Delay,        // answers after `Amount` milliseconds
        WrongLength,  // the length named in the answer is off by `Amount`
    };
    EKind Kind = EKind::None;
    int Amount = 0;
};

/// How the server's bytes are read and written.
struct TServerRules {
    /// Bytes of the first complete request in what has arrived; 0: wait for more.
    std::function<qsizetype(QByteArrayView received)> FindRequest = {};
    /// Called on the server's thread, for one request at a time. Missing: the server only sends (see Send).
    std::function<QByteArray(const QByteArray& request)> Answer = {};
    /// Changes the length that the answer names; missing: its lines name none.
    std::function<void(QByteArray& answer, int difference)> ChangeLength = {};
    /// Else the client closes, as line clients do after their answer.
    bool CloseAfterAnswer = false;
};

/// Requests that end with a line feed; a second empty line behind one is passed over.
TServerRules LineRules(std::function<QByteArray(const QByteArray& line)> answer);

/// A server on the loopback address, in a thread of its own so that blocking clients can be tried, with
/// faults that a test switches on. Every operation may be called from any thread.
class TFaultyServer {
public:
    explicit TFaultyServer(TServerRules rules);
    ~TFaultyServer();

    /// 0 takes any free port. False when the port is taken.
    bool Listen(quint16 port = 0);
    quint16 GetPort() const;

    /// Nobody listens at the port while it is on; open connections go on.
    void Refuse(bool on);
    /// Holds for every request that contains `part`, until the next call for that part. Count: how many
    /// times.
    void SetFault(TFault fault, const QByteArray& part = {}, int count = -1);
    void ClearFaults();

    /// Every complete request since the start, in order.
    QByteArrayList GetRequests() const;
    void ForgetRequests();

    /// To every connected client, as it stands.
    void Send(const QByteArray& bytes);
    void DropConnections();
    int GetConnectionCount() const;

private:
    class TServer;
    struct TShared;

    std::shared_ptr<TShared> shared_;
    std::unique_ptr<QThread> thread_;
    TServer* server_;  // lives in the thread
};

}  // namespace standin
