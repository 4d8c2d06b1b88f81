#include "platform/HttpClient.h"

#include "platform/Curl.h"
#include "platform/Paths.h"

#include <QElapsedTimer>
#include <QFile>
#include <QNetworkProxy>

#include <algorithm>

namespace platform {

namespace {

struct TProxy {
    QString Host;
    quint16 Port = 0;
};
TProxy programProxy;

/// The state of a request, for the callbacks of libcurl.
struct TTransfer {
    const THttpRequest& Request;
    CURL* Easy;
    THttpAnswer Answer;
    qint64 Received = 0;
    CURLcode Stop = CURLE_OK;
    QElapsedTimer Silence;  // starts with the connection, and again with all data

    bool HasGoodStatus() const { return Answer.Status >= 200 && Answer.Status < 300; }
};

size_t TakeHeader(const char* data, size_t, size_t size, void* user) {
    auto& transfer = *static_cast<TTransfer*>(user);
    transfer.Silence.start();
    const QByteArray line = QByteArray(data, qsizetype(size)).trimmed();
    if (line.startsWith("HTTP/")) {  // replaces an interim answer such as "100 Continue"
        transfer.Answer.Headers.clear();
        transfer.Answer.Status = line.split(' ').value(1).toInt();
    } else if (const qsizetype colon = line.indexOf(':'); colon > 0) {
        transfer.Answer.Headers += {line.first(colon), line.sliced(colon + 1).trimmed()};
    }
    return size;
}

size_t TakeBody(const char* data, size_t, size_t size, void* user) {
    auto& transfer = *static_cast<TTransfer*>(user);
    transfer.Silence.start();
    const QByteArrayView piece(data, qsizetype(size));
    transfer.Received += piece.size();
    if (transfer.Received > transfer.Request.MaxSize) {
        transfer.Stop = CURLE_FILESIZE_EXCEEDED;
    } else if (transfer.Request.OnData && transfer.HasGoodStatus()) {
        curl_off_t total = -1;
        curl_easy_getinfo(transfer.Easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &total);
        if (!transfer.Request.OnData(piece, total)) transfer.Stop = CURLE_ABORTED_BY_CALLBACK;
    } else {
        transfer.Answer.Body.append(piece);
    }
    return transfer.Stop == CURLE_OK ? size : 0;
}

int StartSilence(void* user, char*, char*, int, int) {
    static_cast<TTransfer*>(user)->Silence.start();
    return CURL_PREREQFUNC_OK;
}

/// Splits an address after the host. False if it has no host or contains control characters.
bool SplitUrl(const QByteArray& url, QByteArray& origin, QByteArray& target) {
    const qsizetype host = url.indexOf("://") + 3;
    if (host < 3 || std::any_of(url.begin(), url.end(), [](char c) { return uchar(c) < 0x20 || c == 0x7F; }))
        return false;
    const auto end =
        std::find_if(url.begin() + host, url.end(), [](char c) { return c == '/' || c == '?' || c == '#'; });
    origin = url.first(end - url.begin());
    target = url.sliced(end - url.begin());
    if (const qsizetype fragment = target.indexOf('#'); fragment >= 0) target.truncate(fragment);
    if (!target.startsWith('/')) target.prepend('/');
    target.replace(" ", "%20");
    return true;
}

bool IsOneLine(const QByteArray& text) {
    return !text.contains('\r') && !text.contains('\n') && !text.contains('\0');
}

}  // namespace

QByteArray THttpAnswer::GetHeader(QByteArrayView name) const {
    for (const auto& [key, value] : Headers) {
        if (key.compare(name, Qt::CaseInsensitive) == 0) return value;
    }
    return {};
}

void SetHttpProxy(const QString& host, quint16 port) {
    programProxy = {host, port};
    // The proxy of the browser for web pages. Market data and trading have settings of their own.
    QNetworkProxy::setApplicationProxy(host.isEmpty() ? QNetworkProxy(QNetworkProxy::NoProxy)
                                                      : QNetworkProxy(QNetworkProxy::HttpProxy, host, port));
}

THttpAnswer SendHttpRequest(const THttpRequest& request, const TCancelFlag* cancel) {
    const TCurlMulti multi = CreateCurlMulti();
    const TCurlEasy handle = CreateCurlEasy();
    CURL* const easy = handle.get();
    TTransfer transfer{request, easy, {}, 0, CURLE_OK, {}};

    QByteArray origin;
    QByteArray target;
    bool valid = SplitUrl(request.Url.trimmed(), origin, target);
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers(nullptr, &curl_slist_free_all);
    const auto addHeader = [&headers](const QByteArray& line) {
        headers.reset(curl_slist_append(headers.release(), line.constData()));
    };
    addHeader("Expect:");  // keeps libcurl from waiting for "100 Continue", which small servers don't send
    for (const auto& [name, value] : request.Headers) {
        valid = valid && IsOneLine(name) && IsOneLine(value);
        addHeader(value.isEmpty() ? name + ";" : name + ": " + value);
    }
    if (!valid) {
        transfer.Answer.Error = DescribeCurlError(CURLE_URL_MALFORMAT);
        return transfer.Answer;
    }

    curl_easy_setopt(easy, CURLOPT_URL, QByteArray(origin + "/").constData());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers.get());
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT_MS, long(request.ConnectTimeout));
    if (request.Body) {
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.Body->size()));
        curl_easy_setopt(easy, CURLOPT_COPYPOSTFIELDS, request.Body->constData());
    }
    const TProxy proxy =
        request.ProxyHost.isEmpty() ? programProxy : TProxy{request.ProxyHost, request.ProxyPort};
    if (!proxy.Host.isEmpty()) {
        curl_easy_setopt(easy, CURLOPT_PROXY, proxy.Host.toUtf8().constData());
        curl_easy_setopt(easy, CURLOPT_PROXYPORT, long(proxy.Port));
        if (origin.toLower().startsWith("http:")) target.prepend(origin);  // a proxy needs the whole address
    }
    curl_easy_setopt(easy, CURLOPT_REQUEST_TARGET, target.constData());
    if (!request.RootCertFile.isEmpty()) {
        curl_easy_setopt(easy, CURLOPT_CAPATH, nullptr);
        curl_easy_setopt(easy, CURLOPT_CAINFO,
                         QFile::encodeName(ResolvePath(request.RootCertFile)).constData());
    }
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, &TakeHeader);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, &transfer);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &TakeBody);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(easy, CURLOPT_PREREQFUNCTION, &StartSilence);
    curl_easy_setopt(easy, CURLOPT_PREREQDATA, &transfer);

    curl_multi_add_handle(multi.get(), easy);
    CURLcode result = RunTransfer(multi.get(), [&] {
        if (cancel && *cancel) return CURLE_ABORTED_BY_CALLBACK;
        const bool silent = transfer.Silence.isValid() && transfer.Silence.hasExpired(request.ReadTimeout);
        return silent ? CURLE_OPERATION_TIMEDOUT : CURLE_OK;
    });
    curl_multi_remove_handle(multi.get(), easy);

    if (transfer.Stop != CURLE_OK) result = transfer.Stop;
    THttpAnswer& answer = transfer.Answer;
    answer.Cancelled = result == CURLE_ABORTED_BY_CALLBACK;
    answer.Error = DescribeCurlError(result);
    if (result == CURLE_OK && !transfer.HasGoodStatus())
        answer.Error = QStringLiteral("服务器返回错误 %1").arg(answer.Status);
    return answer;
}

TBackgroundTask RequestInBackground(QObject* receiver, const THttpRequest& request,
                                    std::function<void(const THttpAnswer&)> deliver) {
    return RunInBackground(
        receiver, [request](const TCancelFlag& cancel) { return SendHttpRequest(request, &cancel); },
        std::move(deliver));
}

}  // namespace platform
