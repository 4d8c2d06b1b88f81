#include "platform/LineClient.h"

#include "platform/LocalServer.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <QtEndian>
#include <QThread>

using namespace platform;
using namespace platform_test;

namespace {

TLineRequest RequestTo(quint16 port) {
    TLineRequest request;
    request.Server.Host = QStringLiteral("127.0.0.1");
    request.Server.Port = port;
    request.Bytes = "11|u1||\r\n";
    return request;
}

QByteArray BigEndian(qint32 value) {
    QByteArray bytes(4, '\0');
    qToBigEndian(value, bytes.data());
    return bytes;
}

/// Plays a SOCKS proxy and the server behind it: accepts the request for a connection, then answers the
/// request line with the address that was asked for.
void ServeSocks(QSslSocket& socket) {
    QByteArray wish;
    const auto readText = [&socket] {
        QByteArray text;
        for (QByteArray c; (c = ReadBytes(socket, 1)) != QByteArray(1, '\0') && !c.isEmpty();)
            text += c;
        return text;
    };
    const QByteArray version = ReadBytes(socket, 1);
    if (version == "\x04") {
        const QByteArray address = ReadBytes(socket, 7);
        wish = "4 user=" + readText() + " ip=" + address.mid(3).toHex();
        if (address.mid(3, 3) == QByteArray(3, '\0')) wish += " host=" + readText();
        Answer(socket, QByteArray("\0\x5A\0\0\0\0\0\0", 8));
    } else {
        const QByteArray methods = ReadBytes(socket, ReadBytes(socket, 1).at(0));
        if (methods.contains('\x02')) {
            Answer(socket, "\x05\x02");
            ReadBytes(socket, 1);
            const QByteArray user = ReadBytes(socket, ReadBytes(socket, 1).at(0));
            const QByteArray password = ReadBytes(socket, ReadBytes(socket, 1).at(0));
            wish = "5 " + user + ":" + password;
            Answer(socket, QByteArray("\x01\0", 2));
        } else {
            wish = "5 nobody";
            Answer(socket, QByteArray("\x05\0", 2));
        }
        const QByteArray head = ReadBytes(socket, 4);
        wish += head.at(3) == 3 ? " host=" + ReadBytes(socket, ReadBytes(socket, 1).at(0))
                                : " ip=" + ReadBytes(socket, 4).toHex();
        ReadBytes(socket, 2);
        Answer(socket, QByteArray("\x05\0\0\x01\0\0\0\0\0\0", 10));
    }
    ReadTextLine(socket);
    Answer(socket, wish + "\r\n");
}

}  // namespace

TEST(LineClient, LineAnswers) {
    const struct {
        QByteArray Sent;
        ELineState State;
        QByteArray Bytes;
    } cases[] = {
        {"0|ok\r\nrest", ELineState::Ok, "0|ok"},
        {"0|ok\n", ELineState::Ok, "0|ok"},
        {"\r\n", ELineState::Ok, ""},
        {"half", ELineState::Closed, "half"},
        {"", ELineState::Closed, ""},
        {QByteArray(300, 'x') + "\n", ELineState::TooLong, QByteArray()},
        {QByteArray(200000, 'x'), ELineState::TooLong, QByteArray()},
    };
    for (const auto& c : cases) {
        QByteArray received;
        TLineAnswer answer;
        {
            const TLocalServer server([&](QSslSocket& socket) {
                received = ReadTextLine(socket);
                Answer(socket, c.Sent.left(3));  // in two parts
                Answer(socket, c.Sent.mid(3));
            });
            TLineRequest request = RequestTo(server.Port);
            request.MaxSize = 299;
            answer = SendLineRequest(request);
        }
        EXPECT_EQ(received, "11|u1||\r\n");
        EXPECT_EQ(answer.State, c.State) << c.Sent.left(10).constData();
        EXPECT_EQ(answer.Error.isEmpty(), answer.IsOk());
        if (c.State != ELineState::TooLong) {
            EXPECT_EQ(answer.Bytes, c.Bytes);
        }
    }
}

TEST(LineClient, LengthPrefixedAnswers) {
    const QByteArray large(1048576, 'b');
    const struct {
        QByteArray Sent;
        ELineState State;
        qsizetype Size;
        std::optional<qint32> Length;
    } cases[] = {
        {BigEndian(1048576) + large, ELineState::Ok, 1048576, 1048576},
        {BigEndian(3) + "abcdef", ELineState::Ok, 3, 3},
        {BigEndian(1048577) + "abc", ELineState::TooLong, 3, 1048577},
        {BigEndian(0), ELineState::NoContent, 0, 0},
        {BigEndian(-1), ELineState::NoContent, 0, -1},
        {BigEndian(10) + "abc", ELineState::Closed, 3, 10},
        {"ab", ELineState::Closed, 2, std::nullopt},
    };
    for (const auto& c : cases) {
        const TLocalServer server([&](QSslSocket& socket) {
            ReadTextLine(socket);
            Answer(socket, c.Sent.left(2));
            Answer(socket, c.Sent.mid(2));
        });
        TLineRequest request = RequestTo(server.Port);
        request.Form = EAnswerForm::LengthPrefixed;
        qint64 last = -1;
        request.OnProgress = [&last](qint64 received, qint64) {
            EXPECT_GT(received, last);
            last = received;
        };
        const TLineAnswer answer = SendLineRequest(request);
        EXPECT_EQ(answer.State, c.State) << qPrintable(answer.Error);
        EXPECT_EQ(answer.Length, c.Length);
        EXPECT_EQ(answer.Bytes.size(), c.Size);
        if (answer.IsOk()) {
            EXPECT_EQ(last, c.Size);
        }
    }
}

TEST(LineClient, AServerThatStaysSilentOrIsNotThere) {
    quint16 port = 0;
    {
        const TLocalServer server(WaitForEnd);
        port = server.Port;
        TLineRequest request = RequestTo(port);
        request.ReadTimeout = 100;
        EXPECT_EQ(SendLineRequest(request).State, ELineState::TimedOut);
    }
    const TLineAnswer answer = SendLineRequest(RequestTo(port));
    EXPECT_EQ(answer.State, ELineState::ConnectFailed);
    EXPECT_EQ(answer.Error, QStringLiteral("无法连接服务器"));
}

TEST(LineClient, ALongLineMayTakeLongerThanEachWait) {
    const TLocalServer server(
        [](QSslSocket& socket) {
            ReadTextLine(socket);
            for (const char* part : {"a", "b", "c", "d", "e", "f\n"}) {
                QThread::msleep(100);
                Answer(socket, part);
            }
            WaitForEnd(socket);
        },
        2);
    TLineRequest request = RequestTo(server.Port);
    request.ReadTimeout = 400;
    request.LimitsSilence = true;
    EXPECT_EQ(SendLineRequest(request).Bytes, "abcdef");
    request.LimitsSilence = false;
    EXPECT_EQ(SendLineRequest(request).State, ELineState::TimedOut);
}

TEST(LineClient, CancelFromAnotherThread) {
    TCancelFlag cancel = false;
    const TLocalServer server([&cancel](QSslSocket& socket) {
        ReadTextLine(socket);
        cancel = true;
        WaitForEnd(socket);
    });
    TLineRequest request = RequestTo(server.Port);
    request.ReadTimeout = -1;
    EXPECT_EQ(SendLineRequest(request, &cancel).State, ELineState::Cancelled);
    EXPECT_EQ(SendLineRequest(request, &cancel).State, ELineState::Cancelled);
}

TEST(LineClient, GoesThroughSocksProxies) {
    const struct {
        int Version;
        const char* Host;
        const char* User;
        const char* Wish;
    } cases[] = {{1, "127.0.0.9", "u", "4 user=u ip=7f000009"},
                 {2, "market.invalid", "u", "4 user=u ip=00000001 host=market.invalid"},
                 {3, "market.invalid", "", "5 nobody host=market.invalid"},
                 {3, "127.0.0.9", "u", "5 u:secret ip=7f000009"}};
    for (const auto& c : cases) {
        const TLocalServer server(ServeSocks);
        TLineRequest request = RequestTo(7);
        request.Server.Host = QLatin1String(c.Host);
        request.Server.Proxy = {c.Version, QStringLiteral("127.0.0.1"), server.Port, QLatin1String(c.User),
                                QStringLiteral("secret")};
        const TLineAnswer answer = SendLineRequest(request);
        EXPECT_TRUE(answer.IsOk()) << qPrintable(answer.Error);
        EXPECT_EQ(answer.Bytes, c.Wish);
    }
    const TLocalServer refusing([](QSslSocket& socket) {
        ReadBytes(socket, 9);
        Answer(socket, QByteArray("\0\x5B\0\0\0\0\0\0", 8));
    });
    TLineRequest request = RequestTo(7);
    request.Server.Proxy = {1, QStringLiteral("127.0.0.1"), refusing.Port, {}, {}};
    EXPECT_EQ(SendLineRequest(request).Error, QStringLiteral("代理服务器拒绝了连接"));
}

TEST(LineClient, TlsChecksTheCertificate) {
    const QTemporaryDir folder;
    const QString trusted = folder.filePath(QStringLiteral("root.pem"));
    const QString other = folder.filePath(QStringLiteral("other.pem"));
    const TCertificate certificate = MakeCertificate();
    WriteFileSafely(trusted, certificate.CertPem);
    WriteFileSafely(other, MakeCertificate().CertPem);

    const struct {
        const char* Host;
        QString RootCertFile;
        bool CheckHostName;
        bool Accepted;
    } cases[] = {{"127.0.0.1", trusted, true, true},
                 {"localhost", trusted, true, false},
                 {"localhost", trusted, false, true},
                 {"127.0.0.1", other, false, false},
                 {"127.0.0.1", {}, true, false}};
    for (const auto& c : cases) {
        QByteArray received;
        TLineAnswer answer;
        {
            const TLocalServer server(
                [&received](QSslSocket& socket) {
                    received = ReadTextLine(socket);
                    if (!received.isEmpty()) Answer(socket, QByteArray(100000, 'z') + "\n");
                },
                1, certificate);
            TLineRequest request = RequestTo(server.Port);
            request.Server.Host = QLatin1String(c.Host);
            request.Server.Tls = TTlsSettings{};
            request.Server.Tls->RootCertFile = c.RootCertFile;
            request.Server.Tls->CheckHostName = c.CheckHostName;
            answer = SendLineRequest(request);
        }
        EXPECT_EQ(answer.IsOk(), c.Accepted) << c.Host << " " << qPrintable(answer.Error);
        EXPECT_EQ(answer.Bytes.size(), c.Accepted ? 100000 : 0);
        EXPECT_EQ(received.isEmpty(), !c.Accepted);  // the request isn't sent to a server that isn't trusted
        if (!c.Accepted) {
            EXPECT_EQ(answer.Error, QStringLiteral("服务器证书未通过验证"));
        }
    }
}
