#pragma once

#include <QByteArrayList>

#include <functional>
#include <memory>

class QThread;

namespace standin {

/// A fault that a test can switch on in a server.
struct TFault {
    enum class EKind {
        None,
        Silent,       // takes the request and never answers
        Close,        // ends the connection without an answer
        Cut,          // ends the connection after `Amount` bytes of the answer
        OneByOne,     // sends one byte at a time, `Amount` milliseconds apart
        Delay,        // answers after `Amount` milliseconds
        WrongLength,  // names a length in the answer that is wrong by `Amount`
    };
    EKind Kind = EKind::None;
    int Amount = 0;
};

/// The protocol of a server: how it finds requests in what it receives, and answers them.
struct TServerRules {
    /// Returns the length of the first complete request, or 0 if more bytes have to come.
    std::function<qsizetype(QByteArrayView received)> FindRequest = {};
    /// Called on the server's thread, for one request at a time. Without it the server only sends: see
    /// `Send`.
    std::function<QByteArray(const QByteArray& request)> Answer = {};
    /// Changes the length that the answer names. Not needed for protocols without one.
    std::function<void(QByteArray& answer, int difference)> ChangeLength = {};
    /// Otherwise the client has to close the connection.
    bool CloseAfterAnswer = false;
};

/// Rules for requests that end with a line feed. An empty line after a request is ignored.
TServerRules LineRules(std::function<QByteArray(const QByteArray& line)> answer);

/// A server on the loopback address with faults that a test can switch on. It runs in a thread of its own, so
/// that tests can use blocking clients. Every function may be called from any thread.
class TFaultyServer {
public:
    explicit TFaultyServer(TServerRules rules);
    ~TFaultyServer();

    /// Port 0 takes any free port. Returns false if the port is taken.
    bool Listen(quint16 port = 0);
    quint16 GetPort() const;

    /// While on, new connections are refused. Open ones stay.
    void Refuse(bool on);
    /// Applies the fault to `count` requests that contain `part` (-1: to all), until the next call for the
    /// same part.
    void SetFault(TFault fault, const QByteArray& part = {}, int count = -1);
    void ClearFaults();

    /// All complete requests since the start or the last `ForgetRequests`, in order.
    QByteArrayList GetRequests() const;
    void ForgetRequests();

    /// Sends these bytes to every connected client.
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
