#pragma once

#include <QByteArray>
#include <QString>

#include <atomic>
#include <memory>
#include <optional>

class QDeadlineTimer;

namespace platform {

struct TSocksProxy {
    int Version = 0;  // 0 none, 1 SOCKS 4, 2 SOCKS 4A, 3 SOCKS 5
    QString Host;
    quint16 Port = 1080;
    QString User;  // empty: without authentication
    QString Password;
};

/// Settings of a TLS connection. The server's certificate is always checked.
struct TTlsSettings {
    QString RootCertFile;  // PEM; empty: the certificates that this computer trusts
    QString CertFile;      // PEM, for servers that require a client certificate
    QString KeyFile;
    QString KeyPassPhrase;
    /// False for servers whose certificate names no host; `RootCertFile` has to identify them.
    bool CheckHostName = true;
    /// Also accepts TLS 1.0 and the weak keys and signatures of its time, for an old server of the exchange
    /// itself that `RootCertFile` identifies.
    bool AllowOld = false;
};

struct TServerAddress {
    QString Host;
    quint16 Port = 0;
    TSocksProxy Proxy;
    std::optional<TTlsSettings> Tls;
    int ConnectTimeout = 10000;  // milliseconds, including proxy and TLS handshake
};

/// A flag to cancel requests. Any thread may set it; a running request or wait then ends within 100 ms. Its
/// owner has to reset it.
using TCancelFlag = std::atomic<bool>;

/// A blocking TCP connection for worker threads, optionally through a SOCKS proxy and with TLS. The line
/// client and the push channels use it.
class TTcpConnection {
public:
    enum class EReceive { Data, Nothing, Closed, Failed, Cancelled };

    explicit TTcpConnection(const TCancelFlag* cancel = nullptr);
    ~TTcpConnection();

    /// Closes an open connection first. False on failure; see `GetError`.
    bool Connect(const TServerAddress& server);
    void Close();

    /// Sends all bytes. False on failure; see `GetError`.
    bool Send(QByteArrayView bytes, int timeoutMilliseconds = 10000);

    /// Appends the received data, at most 64 KB, and waits for it if there is none yet. `Nothing` if the time
    /// is over; -1 waits without a limit.
    EReceive Receive(QByteArray& buffer, int waitMilliseconds);

    bool IsCancelled() const { return cancel_ && *cancel_; }
    /// A short text about the last failure, for the user.
    QString GetError() const { return error_; }

private:
    struct THandles;

    /// Waits for an event of the socket, but not beyond the next check of the cancel flag.
    void WaitForSocket(short events, const QDeadlineTimer& deadline) const;

    const TCancelFlag* cancel_;
    std::unique_ptr<THandles> handles_;
    QString error_;
};

}  // namespace platform
