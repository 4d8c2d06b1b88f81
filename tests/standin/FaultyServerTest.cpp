#include "standin/FaultyServer.h"

#include <QTcpSocket>

#include "platform/HttpClient.h"
#include "platform/LineClient.h"
#include "platform/PushChannel.h"
#include "standin/HttpServer.h"
#include "standin/SlowLine.h"
#include "support/WaitFor.h"

using namespace standin;
using platform::ELineState;

namespace {

platform::TLineAnswer Ask(const TFaultyServer& server, int timeout = 2000) {
    platform::TLineRequest request;
    request.Server.Host = QStringLiteral("127.0.0.1");
    request.Server.Port = server.GetPort();
    request.Bytes = "1|x\r\n\r\n";
    request.ReadTimeout = timeout;
    return platform::SendLineRequest(request);
}

}  // namespace

TEST(FaultyServerTest, EveryFaultReachesALineClient) {
    TFaultyServer server(LineRules([](const QByteArray& line) { return "got " + line + "\r\n"; }));
    ASSERT_TRUE(server.Listen());
    EXPECT_EQ(Ask(server).Bytes, "got 1|x");

    const struct {
        TFault Fault;
        ELineState State;
    } cases[] = {
        {{TFault::EKind::Silent}, ELineState::TimedOut}, {{TFault::EKind::Close}, ELineState::Closed},
        {{TFault::EKind::Cut, 3}, ELineState::Closed},   {{TFault::EKind::OneByOne, 1}, ELineState::Ok},
        {{TFault::EKind::Delay, 20}, ELineState::Ok},
    };
    for (const auto& [fault, state] : cases) {
        server.SetFault(fault, "1|", 1);
        EXPECT_EQ(Ask(server, fault.Kind == TFault::EKind::Silent ? 100 : 2000).State, state)
            << int(fault.Kind);
    }
    EXPECT_EQ(server.GetRequests().size(), 6);
    server.Refuse(true);
    EXPECT_EQ(Ask(server).State, ELineState::ConnectFailed);
    server.Refuse(false);
    EXPECT_TRUE(Ask(server).IsOk());
}

TEST(FaultyServerTest, HttpAnswersWithRawTargetsAndWrongLengths) {
    TFaultyServer server(
        HttpRules([](const THttpQuery& query) { return THttpReply{query.Target + query.GetValue("id")}; }));
    ASSERT_TRUE(server.Listen());
    platform::THttpRequest request;
    request.Url = "http://127.0.0.1:" + QByteArray::number(server.GetPort()) + "/?q=\xc2\xf4&id=a%7Cb";
    EXPECT_EQ(platform::SendHttpRequest(request).Body, "/?q=\xc2\xf4&id=a%7Cba|b");
    server.SetFault({TFault::EKind::WrongLength, 5});
    EXPECT_FALSE(platform::SendHttpRequest(request).IsOk());
}

TEST(FaultyServerTest, PushChannelComesBackAfterEachEnd) {
    TFaultyServer server({.FindRequest = [](QByteArrayView received) { return received.size(); }});
    ASSERT_TRUE(server.Listen());
    platform::TPushOptions options;
    options.Server.Host = QStringLiteral("127.0.0.1");
    options.Server.Port = server.GetPort();
    options.RetryWait = 10;
    options.Split = [](QByteArray& received, int, QByteArrayList& messages) {
        for (qsizetype end; (end = received.indexOf('\n')) >= 0; received.remove(0, end + 1))
            messages += received.first(end);
        return true;
    };
    platform::TPushChannel channel(options);
    QByteArrayList messages;
    QObject::connect(&channel, &platform::TPushChannel::Received,
                     [&](const QByteArray& message) { messages += message; });
    channel.SetText("ALL");
    channel.Start();
    ASSERT_TRUE(WaitFor([&] { return server.GetRequests().size() == 1; }));
    server.Send("a\nb\nhal");
    ASSERT_TRUE(WaitFor([&] { return messages.size() == 2; }));
    server.DropConnections();
    ASSERT_TRUE(WaitFor([&] { return server.GetRequests().size() == 2; }));
    server.Send("c\n");
    ASSERT_TRUE(WaitFor([&] { return messages.size() == 3; }));
    // The rest of an unfinished message is dropped with its connection.
    EXPECT_EQ(messages, (QByteArrayList{"a", "b", "c"}));
    EXPECT_EQ(server.GetRequests(), (QByteArrayList{"ALL", "ALL"}));

    server.Send("d\n");
    channel.Stop();
    ASSERT_TRUE(WaitFor([&] { return server.GetConnectionCount() == 0; }));
    EXPECT_EQ(messages.size(), 3);
}

TEST(FaultyServerTest, ASlowLineKeepsTheOrderOfOneConnectionAlone) {
    for (const char* text : {"", "1", "2,1,0", "0,0,5", "a,b,c", "0,99,0"})
        EXPECT_FALSE(SetSlowLine(text)) << text;
    ASSERT_TRUE(SetSlowLine("0,0.05,0"));
    TFaultyServer server(LineRules([](const QByteArray& line) { return line + ' '; }));
    ASSERT_TRUE(server.Listen());
    QByteArrayList all;
    std::array<QTcpSocket, 10> sockets;
    for (QTcpSocket& socket : sockets) {
        const QByteArray name = QByteArray::number(&socket - sockets.data());
        socket.connectToHost(QHostAddress::LocalHost, server.GetPort());
        socket.write(name + "a\n" + name + "b\n" + name + "c\n");
        QObject::connect(&socket, &QTcpSocket::readyRead, &socket,
                         [&] { all += socket.readAll().trimmed().split(' '); });
    }
    EXPECT_TRUE(WaitFor([&] { return all.size() == 30; }));
    ASSERT_TRUE(SetSlowLine("off"));
    for (int at = 0; at < 10; ++at) {
        const QByteArray name = QByteArray::number(at);
        EXPECT_LT(all.indexOf(name + 'a'), all.indexOf(name + 'b'));
        EXPECT_LT(all.indexOf(name + 'b'), all.indexOf(name + 'c'));
    }
    EXPECT_FALSE(std::ranges::is_sorted(all)) << "answers on different connections overtake each other";
}
