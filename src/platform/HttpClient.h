#pragma once

#include "platform/Background.h"
#include "platform/TcpConnection.h"

#include <QList>

#include <functional>
#include <optional>
#include <utility>

namespace platform {

using THttpHeaders = QList<std::pair<QByteArray, QByteArray>>;

struct THttpRequest {
    /// "http://host:port/target". The target goes out byte for byte; only a blank becomes "%20".
    QByteArray Url;
    THttpHeaders Headers;            // "Range" as well, in whatever form the server reads
    std::optional<QByteArray> Body;  // given: POST, else GET
    QString ProxyHost;               // an HTTP proxy; empty: that of the program
    quint16 ProxyPort = 0;
    QString RootCertFile;        // PEM; empty: the certificates that this computer trusts
    int ConnectTimeout = 10000;  // milliseconds
    int ReadTimeout = 30000;     // longest silence of the server in milliseconds
    qint64 MaxSize = 64 * 1024 * 1024;
    /// Given: takes the pieces of a body with a good status instead of THttpAnswer::Body, on the requesting
    /// thread. `total` is -1 when the server doesn't tell it. False ends the request.
    std::function<bool(QByteArrayView piece, qint64 total)> OnData;
};

/// For HTTP requests and web pages of this program; empty: none. At its start.
void SetHttpProxy(const QString& host, quint16 port);

struct THttpAnswer {
    int Status = 0;  // 0: no answer, see Error
    THttpHeaders Headers;
    QByteArray Body;
    QString Error;  // one short sentence; also for a status outside 200 to 299
    bool Cancelled = false;

    static THttpAnswer Failed(bool) { return {0, {}, {}, QStringLiteral("程序资源不足")}; }
    bool IsOk() const { return Error.isEmpty(); }
    /// Without regard to case; empty when there is none.
    QByteArray GetHeader(QByteArrayView name) const;
};

/// One HTTP or HTTPS request on a connection of its own; redirections are not followed. Blocks the calling
/// thread; any number of threads may ask at once.
THttpAnswer SendHttpRequest(const THttpRequest& request, const TCancelFlag* cancel = nullptr);
/// The same without blocking, by the rules of RunInBackground.
TBackgroundTask RequestInBackground(QObject* receiver, const THttpRequest& request,
                                    std::function<void(const THttpAnswer&)> deliver);

}  // namespace platform
