#include "platform/TcpConnection.h"

#include "platform/Curl.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <QDeadlineTimer>
#include <QFile>

#include <algorithm>

namespace platform {

namespace {

constexpr qsizetype PieceSize = 65536;
constexpr long KeepAliveSeconds = 10;

void SetFile(CURL* easy, CURLoption option, const QString& path) {
    if (!path.isEmpty()) curl_easy_setopt(easy, option, QFile::encodeName(ResolvePath(path)).constData());
}

void SetProxy(CURL* easy, const TSocksProxy& proxy) {
    // The proxy looks up host names if its version can do that.
    constexpr long types[] = {0, CURLPROXY_SOCKS4, CURLPROXY_SOCKS4A, CURLPROXY_SOCKS5_HOSTNAME};
    if (proxy.Version < 1 || proxy.Version > 3) return;
    curl_easy_setopt(easy, CURLOPT_PROXY, proxy.Host.toUtf8().constData());
    curl_easy_setopt(easy, CURLOPT_PROXYPORT, long(proxy.Port));
    curl_easy_setopt(easy, CURLOPT_PROXYTYPE, types[proxy.Version]);
    if (proxy.User.isEmpty()) return;
    curl_easy_setopt(easy, CURLOPT_PROXYUSERNAME, ToGbk(proxy.User).constData());
    curl_easy_setopt(easy, CURLOPT_PROXYPASSWORD, ToGbk(proxy.Password).constData());
}

void SetTls(CURL* easy, const TTlsSettings& tls) {
    curl_easy_setopt(easy, CURLOPT_SSL_ENABLE_ALPN, 0L);
    curl_easy_setopt(easy, CURLOPT_SSL_VERIFYHOST, tls.CheckHostName ? 2L : 0L);
    if (!tls.RootCertFile.isEmpty()) curl_easy_setopt(easy, CURLOPT_CAPATH, nullptr);
    SetFile(easy, CURLOPT_CAINFO, tls.RootCertFile);
    SetFile(easy, CURLOPT_SSLCERT, tls.CertFile);
    SetFile(easy, CURLOPT_SSLKEY, tls.KeyFile);
    if (tls.AllowOld) {
        curl_easy_setopt(easy, CURLOPT_SSLVERSION, long(CURL_SSLVERSION_TLSv1_0));
        curl_easy_setopt(easy, CURLOPT_SSL_CIPHER_LIST, "DEFAULT@SECLEVEL=0");
    }
    if (!tls.KeyPassPhrase.isEmpty())
        curl_easy_setopt(easy, CURLOPT_KEYPASSWD, tls.KeyPassPhrase.toUtf8().constData());
}

}  // namespace

struct TTcpConnection::THandles {
    TCurlMulti Multi = CreateCurlMulti();
    TCurlEasy Easy = CreateCurlEasy();

    THandles() { curl_multi_add_handle(Multi.get(), Easy.get()); }
    ~THandles() { curl_multi_remove_handle(Multi.get(), Easy.get()); }
};

TTcpConnection::TTcpConnection(const TCancelFlag* cancel) : cancel_(cancel) {}

TTcpConnection::~TTcpConnection() = default;

bool TTcpConnection::Connect(const TServerAddress& server) {
    Close();
    handles_ = std::make_unique<THandles>();
    CURL* const easy = handles_->Easy.get();
    const QString scheme = server.Tls ? QStringLiteral("https") : QStringLiteral("http");
    const QString host =
        server.Host.contains(QLatin1Char(':')) ? QStringLiteral("[%1]").arg(server.Host) : server.Host;
    curl_easy_setopt(easy, CURLOPT_URL, QStringLiteral("%1://%2/").arg(scheme, host).toUtf8().constData());
    curl_easy_setopt(easy, CURLOPT_PORT, long(server.Port));
    curl_easy_setopt(easy, CURLOPT_CONNECT_ONLY, 1L);
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT_MS, long(server.ConnectTimeout));
    // Some connections only receive. If the computer slept while the server closed one, nothing else shows
    // that it is gone.
    curl_easy_setopt(easy, CURLOPT_TCP_KEEPALIVE, 1L);
    curl_easy_setopt(easy, CURLOPT_TCP_KEEPIDLE, KeepAliveSeconds);
    curl_easy_setopt(easy, CURLOPT_TCP_KEEPINTVL, KeepAliveSeconds);
    SetProxy(easy, server.Proxy);
    if (server.Tls) SetTls(easy, *server.Tls);

    const CURLcode result = RunTransfer(
        handles_->Multi.get(), [this] { return IsCancelled() ? CURLE_ABORTED_BY_CALLBACK : CURLE_OK; });
    error_ = DescribeCurlError(result);
    if (result != CURLE_OK) Close();
    return result == CURLE_OK;
}

void TTcpConnection::Close() {
    handles_.reset();
}

void TTcpConnection::WaitForSocket(short events, const QDeadlineTimer& deadline) const {
    curl_waitfd wait{};
    if (curl_easy_getinfo(handles_->Easy.get(), CURLINFO_ACTIVESOCKET, &wait.fd) != CURLE_OK) return;
    wait.events = events;
    const qint64 left = deadline.isForever() ? CancelCheckTime : deadline.remainingTime();
    curl_multi_poll(handles_->Multi.get(), &wait, 1, int(std::min<qint64>(left, CancelCheckTime)), nullptr);
}

bool TTcpConnection::Send(QByteArrayView bytes, int timeoutMilliseconds) {
    const QDeadlineTimer deadline(timeoutMilliseconds);
    CURLcode result = handles_ ? CURLE_OK : CURLE_SEND_ERROR;
    while (result == CURLE_OK && !bytes.empty()) {
        size_t sent = 0;
        result = curl_easy_send(handles_->Easy.get(), bytes.data(), size_t(bytes.size()), &sent);
        bytes = bytes.sliced(qsizetype(sent));
        if (result != CURLE_AGAIN) continue;
        result = IsCancelled()           ? CURLE_ABORTED_BY_CALLBACK
                 : deadline.hasExpired() ? CURLE_OPERATION_TIMEDOUT
                                         : CURLE_OK;
        if (result == CURLE_OK) WaitForSocket(CURL_WAIT_POLLOUT, deadline);
    }
    error_ = DescribeCurlError(result);
    return result == CURLE_OK;
}

TTcpConnection::EReceive TTcpConnection::Receive(QByteArray& buffer, int waitMilliseconds) {
    const QDeadlineTimer deadline(waitMilliseconds);
    const qsizetype held = buffer.size();
    while (handles_) {
        if (IsCancelled()) {
            error_ = DescribeCurlError(CURLE_ABORTED_BY_CALLBACK);
            return EReceive::Cancelled;
        }
        buffer.resize(held + PieceSize);
        size_t received = 0;
        const CURLcode result =
            curl_easy_recv(handles_->Easy.get(), buffer.data() + held, size_t(PieceSize), &received);
        buffer.resize(held + qsizetype(received));
        if (result == CURLE_OK && received > 0) return EReceive::Data;
        if (result != CURLE_AGAIN) {
            error_ = DescribeCurlError(CURLE_RECV_ERROR);
            return result == CURLE_OK ? EReceive::Closed : EReceive::Failed;
        }
        if (deadline.hasExpired()) {
            error_ = DescribeCurlError(CURLE_OPERATION_TIMEDOUT);
            return EReceive::Nothing;
        }
        WaitForSocket(CURL_WAIT_POLLIN, deadline);
    }
    error_ = DescribeCurlError(CURLE_RECV_ERROR);
    return EReceive::Failed;
}

}  // namespace platform
