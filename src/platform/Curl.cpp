#include "platform/Curl.h"

#include <csignal>
#include <mutex>

namespace platform {

TCurlEasy CreateCurlEasy() {
    static std::once_flag once;
    std::call_once(once, [] {
        curl_global_init(CURL_GLOBAL_DEFAULT);
#ifdef SIGPIPE
        std::signal(SIGPIPE, SIG_IGN);  // else writing to a closed TLS connection would end the program
#endif
    });
    TCurlEasy easy(curl_easy_init(), &curl_easy_cleanup);
    curl_easy_setopt(easy.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy.get(), CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(easy.get(), CURLOPT_PROXY, "");
    curl_easy_setopt(easy.get(), CURLOPT_NOPROXY, "");
    return easy;
}

TCurlMulti CreateCurlMulti() {
    return TCurlMulti(curl_multi_init(), &curl_multi_cleanup);
}

CURLcode RunTransfer(CURLM* multi, const std::function<CURLcode()>& check) {
    for (int running = 1;;) {
        if (const CURLcode stop = check(); stop != CURLE_OK) return stop;
        if (curl_multi_perform(multi, &running) != CURLM_OK) return CURLE_FAILED_INIT;
        if (running == 0) break;
        curl_multi_poll(multi, nullptr, 0, CancelCheckTime, nullptr);
    }
    int left = 0;
    const CURLMsg* message = curl_multi_info_read(multi, &left);
    return message ? message->data.result : CURLE_FAILED_INIT;
}

QString DescribeCurlError(CURLcode code) {
    switch (code) {
        case CURLE_OK:
            return {};
        case CURLE_URL_MALFORMAT:
        case CURLE_UNSUPPORTED_PROTOCOL:
            return QStringLiteral("地址无效");
        case CURLE_COULDNT_RESOLVE_HOST:
            return QStringLiteral("找不到服务器");
        case CURLE_COULDNT_RESOLVE_PROXY:
            return QStringLiteral("找不到代理服务器");
        case CURLE_COULDNT_CONNECT:
            return QStringLiteral("无法连接服务器");
        case CURLE_PROXY:
            return QStringLiteral("代理服务器拒绝了连接");
        case CURLE_OPERATION_TIMEDOUT:
            return QStringLiteral("连接超时");
        case CURLE_PEER_FAILED_VERIFICATION:
            return QStringLiteral("服务器证书未通过验证");
        case CURLE_SSL_CONNECT_ERROR:
            return QStringLiteral("无法建立加密连接");
        case CURLE_SSL_CERTPROBLEM:
        case CURLE_SSL_CACERT_BADFILE:
            return QStringLiteral("无法读取证书文件");
        case CURLE_SEND_ERROR:
        case CURLE_RECV_ERROR:
        case CURLE_GOT_NOTHING:
        case CURLE_PARTIAL_FILE:
            return QStringLiteral("连接已中断");
        case CURLE_FILESIZE_EXCEEDED:
            return QStringLiteral("数据量过大");
        case CURLE_ABORTED_BY_CALLBACK:
            return QStringLiteral("用户取消了当前请求");
        default:
            return QStringLiteral("网络错误 %1").arg(int(code));
    }
}

}  // namespace platform
