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

/// The server's certificate is always checked.
struct TTlsSettings {
    QString RootCertFile;  // PEM; empty: the certificates that this computer trusts
    QString CertFile;      // PEM, for servers that ask the client for one
    QString KeyFile;
    QString KeyPassPhrase;
    /// Off for servers whose certificate is pinned by RootCertFile but names no host.
    bool CheckHostName = true;
    /// TLS 1.0 and the keys and signatures of its time are accepted too: for a server of the exchange's own,
    /// known by its certificate.
    bool AllowOld = false;
};

struct TServerAddress {
    QString Host;
    quint16 Port = 0;
    TSocksProxy Proxy;
    std::optional<TTlsSettings> Tls;
    int ConnectTimeout = 10000;  // milliseconds for everything up to the finished handshake
};

/// Set from any thread, it ends the request or the wait under way within 100 ms. Whoever owns it resets it.
using TCancelFlag = std::atomic<bool>;

/// A blocking TCP connection for worker threads: optionally through a SOCKS proxy, optionally under TLS. The
/// one under the line client, and for channels that stay open.
class TTcpConnection {
public:
    enum class EReceive { Data, Nothing, Closed, Failed, Cancelled };

    explicit TTcpConnection(const TCancelFlag* cancel = nullptr);
    ~TTcpConnection();

    /// False with a text from GetError. An open connection is closed first.
    bool Connect(const TServerAddress& server);
    void Close();

    /// All bytes, or false with a text from GetError.
    bool Send(QByteArrayView bytes, int timeoutMilliseconds = 10000);

    /// Appends what has arrived, at most 64 KB, and waits for it if need be; `Nothing` when the time is over.
    /// -1 waits without a limit.
    EReceive Receive(QByteArray& buffer, int waitMilliseconds);

    bool IsCancelled() const { return cancel_ && *cancel_; }
    /// One short sentence about the last failure.
    QString GetError() const { return error_; }

private:
    struct THandles;

    /// Not beyond the next look at the cancel flag.
    void WaitForSocket(short events, const QDeadlineTimer& deadline) const;

    const TCancelFlag* cancel_;
    std::unique_ptr<THandles> handles_;
    QString error_;
};

}  // namespace platform
