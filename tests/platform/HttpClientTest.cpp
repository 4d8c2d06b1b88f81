#include "platform/HttpClient.h"

#include "platform/LocalServer.h"

#include <gtest/gtest.h>

using namespace platform;
using namespace platform_test;

namespace {

struct THeard {
    QByteArray Head;
    QByteArray Body;
};

/// Reads one request and sends this answer unchanged.
TLocalServer::THandler Serve(const QByteArray& answer, THeard* heard = nullptr) {
    return [answer, heard](QSslSocket& socket) {
        THeard request;
        while (!request.Head.endsWith("\r\n\r\n")) {
            const QByteArray line = ReadTextLine(socket);
            if (line.isEmpty()) return;
            request.Head += line;
        }
        const qsizetype length = request.Head.indexOf("Content-Length: ");
        if (length >= 0)
            request.Body = ReadBytes(socket, request.Head.mid(length + 16).split('\r').first().toInt());
        if (heard) *heard = request;
        Answer(socket, answer);
    };
}

THttpRequest RequestTo(quint16 port, const QByteArray& target) {
    THttpRequest request;
    request.Url = "http://127.0.0.1:" + QByteArray::number(port) + target;
    return request;
}

const QByteArray Fine = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\nX-A:  b \r\n\r\nok";

}  // namespace

TEST(HttpClient, SendsTheTargetByteForByte) {
    const std::pair<QByteArray, QByteArray> cases[] = {
        {"/?", "/?"},
        {"?a=1", "/?a=1"},
        {"", "/"},
        {"/a/../b//%7E%e5?k=\xB9\xFB|{}\"&x=1+2#part", "/a/../b//%7E%e5?k=\xB9\xFB|{}\"&x=1+2"},
        {"/a b", "/a%20b"},
    };
    for (const auto& [given, sent] : cases) {
        THeard heard;
        {
            const TLocalServer server(Serve(Fine, &heard));
            const THttpAnswer answer = SendHttpRequest(RequestTo(server.Port, given));
            EXPECT_TRUE(answer.IsOk()) << qPrintable(answer.Error);
            EXPECT_EQ(answer.Body, "ok");
            EXPECT_EQ(answer.GetHeader("x-a"), "b");
        }
        EXPECT_EQ(heard.Head.split('\r').first(), "GET " + sent + " HTTP/1.1");
    }
}

TEST(HttpClient, PostsAndSendsHeaders) {
    THeard heard;
    {
        const TLocalServer server(Serve("HTTP/1.1 100 Continue\r\nX-A: early\r\n\r\n" + Fine, &heard));
        THttpRequest request = RequestTo(server.Port, "/form");
        request.Body = QByteArray("a=1\0b", 5);
        request.Headers = {{"Range", "bytes=0-40960"}, {"Referer", "host"}};
        EXPECT_EQ(SendHttpRequest(request).GetHeader("X-A"), "b");
    }
    EXPECT_TRUE(heard.Head.startsWith("POST /form HTTP/1.1\r\n"));
    EXPECT_TRUE(heard.Head.contains("\r\nRange: bytes=0-40960\r\n"));
    EXPECT_TRUE(heard.Head.contains("\r\nReferer: host\r\n"));
    EXPECT_EQ(heard.Body, QByteArray("a=1\0b", 5));
}

TEST(HttpClient, AsksAProxyForTheWholeAddress) {
    THeard heard;
    {
        const TLocalServer proxy(Serve(Fine, &heard));
        THttpRequest request;
        request.Url = "http://news.invalid:81/a?b";
        request.ProxyHost = QStringLiteral("127.0.0.1");
        request.ProxyPort = proxy.Port;
        EXPECT_TRUE(SendHttpRequest(request).IsOk());
    }
    EXPECT_TRUE(heard.Head.startsWith("GET http://news.invalid:81/a?b HTTP/1.1\r\nHost: news.invalid:81\r\n"))
        << heard.Head.constData();
}

TEST(HttpClient, FailuresAreTold) {
    const struct {
        QByteArray Sent;
        int Status;
        QString Error;
    } cases[] = {
        {"HTTP/1.1 404 No\r\nContent-Length: 4\r\n\r\nnone", 404, QStringLiteral("服务器返回错误 404")},
        {"HTTP/1.1 302 Moved\r\nLocation: /x\r\nContent-Length: 0\r\n\r\n", 302,
         QStringLiteral("服务器返回错误 302")},
        {"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nok", 200, QStringLiteral("连接已中断")},
        {"HTTP/1.1 200 OK\r\n\r\n" + QByteArray(101, 'x'), 200, QStringLiteral("数据量过大")},
        {"", 0, QStringLiteral("连接已中断")},
    };
    for (const auto& c : cases) {
        const TLocalServer server(Serve(c.Sent));
        THttpRequest request = RequestTo(server.Port, "/");
        request.MaxSize = 100;
        const THttpAnswer answer = SendHttpRequest(request);
        EXPECT_EQ(answer.Error, c.Error);
        EXPECT_EQ(answer.Status, c.Status);
        EXPECT_LE(answer.Body.size(), 100);
    }
    for (const QByteArray& url : {QByteArray("http://127.0.0.1/a\r\nX: y"), QByteArray("127.0.0.1/a"),
                                  QByteArray("file:///etc/passwd"), QByteArray()}) {
        THttpRequest request;
        request.Url = url;
        EXPECT_EQ(SendHttpRequest(request).Error, QStringLiteral("地址无效")) << url.constData();
    }
}

TEST(HttpClient, SilenceAndCancelEndARequest) {
    const TLocalServer server(
        [](QSslSocket& socket) {
            Answer(socket, "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nok");
            WaitForEnd(socket);
        },
        2);
    THttpRequest request = RequestTo(server.Port, "/");
    request.ReadTimeout = 100;
    EXPECT_EQ(SendHttpRequest(request).Error, QStringLiteral("连接超时"));

    request.ReadTimeout = 30000;
    TCancelFlag cancel = false;
    request.OnData = [&cancel](QByteArrayView piece, qint64 total) {
        EXPECT_EQ(piece, QByteArrayView("ok"));
        EXPECT_EQ(total, 9);
        cancel = true;
        return true;
    };
    EXPECT_TRUE(SendHttpRequest(request, &cancel).Cancelled);
}
