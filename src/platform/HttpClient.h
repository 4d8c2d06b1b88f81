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
    /// "http://host:port/target". The target is sent byte for byte, except that blanks become "%20".
    QByteArray Url;
    THttpHeaders Headers;            // may include "Range", in the form that the server expects
    std::optional<QByteArray> Body;  // if set, a POST is sent, else a GET
    QString ProxyHost;               // an HTTP proxy; empty: the one of `SetHttpProxy`
    quint16 ProxyPort = 0;
    QString RootCertFile;        // PEM; empty: the certificates that this computer trusts
    int ConnectTimeout = 10000;  // milliseconds
    int ReadTimeout = 30000;     // longest time without data, in milliseconds
    qint64 MaxSize = 64 * 1024 * 1024;
    /// If set, gets the pieces of a body with a good status, which is then not stored in `THttpAnswer::Body`.
    /// Called on the requesting thread. `total` is -1 if the server doesn't tell it. Returns false to end the
    /// request.
    std::function<bool(QByteArrayView piece, qint64 total)> OnData;
};

/// Sets the proxy for HTTP requests and web pages of this program; an empty host means none. To be called at
/// the start.
void SetHttpProxy(const QString& host, quint16 port);

struct THttpAnswer {
    int Status = 0;  // 0: no answer, see Error
    THttpHeaders Headers;
    QByteArray Body;
    QString Error;  // a short text for the user; also set for a status outside 200 to 299
    bool Cancelled = false;

    static THttpAnswer Failed(bool) { return {0, {}, {}, QStringLiteral("程序资源不足")}; }
    bool IsOk() const { return Error.isEmpty(); }
    /// Finds a header without regard to letter case; empty if there is none.
    QByteArray GetHeader(QByteArrayView name) const;
};

/// Sends one HTTP or HTTPS request on a connection of its own; redirects are not followed. Blocks the calling
/// thread; any number of threads may send requests at once.
THttpAnswer SendHttpRequest(const THttpRequest& request, const TCancelFlag* cancel = nullptr);
/// Sends a request without blocking, by the rules of `RunInBackground`.
TBackgroundTask RequestInBackground(QObject* receiver, const THttpRequest& request,
                                    std::function<void(const THttpAnswer&)> deliver);

}  // namespace platform
