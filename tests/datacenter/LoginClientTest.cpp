#include "datacenter/LoginClient.h"

#include <QTcpServer>
#include <QTcpSocket>

#include "datacenter/Frames.h"
#include "datacenter/HttpNews.h"
#include "foundation/Des.h"
#include "foundation/ValueFile.h"
#include "MarketFixture.h"

using namespace datacenter;

namespace {

const QByteArray Accepted = R"(<Login Result="0" User="demo" Ticket="abc"><Rights Trade="TRUE" Other="FALSE"/>
    <Servers><Server Type="0" Host="first" Port="1"/><Server Type="11" Host="news" Port="2"/></Servers></Login>)";

QByteArray Message(char form, const QByteArray& data) {
    return EncodeLoginBlocks({{129, form + data}});
}

class LoginClientTest : public TProgramFolderTest {
protected:
    /// Returns the client's result when a server sends these bytes and then nothing more.
    TLoginAnswer LoginAt(const QByteArray& answer) {
        QTcpServer server;
        server.listen(QHostAddress::LocalHost);
        QObject::connect(&server, &QTcpServer::newConnection,
                         [&] { server.nextPendingConnection()->write(answer); });
        TLoginClient client;
        client.SetTimeout(300);
        std::optional<TLoginAnswer> result;
        client.Login({{}, QStringLiteral("127.0.0.1"), server.serverPort()}, QStringLiteral("demo"),
                     QStringLiteral("secret"), [&](const TLoginAnswer& given) { result = given; });
        EXPECT_TRUE(WaitFor([&] { return result.has_value(); }));
        return result.value_or(TLoginAnswer());
    }
};

}  // namespace

TEST_F(LoginClientTest, EveryFormOfTheAnswer) {
    const TLoginAnswer plain = LoginAt(Message(0, Accepted));
    EXPECT_TRUE(plain.Accepted);
    EXPECT_EQ(plain.Rights, QStringList(QStringLiteral("Trade")));
    ASSERT_EQ(plain.Servers.size(), 2u);
    EXPECT_TRUE(LoginAt(Message(1, Accepted.toBase64())).Accepted);

    const QString key = QStringLiteral("ABCDEFGH");
    const QByteArray secret = foundation::DesEncrypt(Accepted, foundation::FoldDesKey(key)).toBase64();
    foundation::ReloadConfig();
    EXPECT_FALSE(LoginAt(Message(2, secret)).Accepted);  // config.xml has no key yet
    foundation::GetConfig().WriteText(QStringLiteral("LoginKey"), key);
    EXPECT_TRUE(LoginAt(Message(2, secret)).Accepted);
    foundation::ReloadConfig();
}

TEST_F(LoginClientTest, SaysWhatWentWrong) {
    const QByteArray whole = Message(0, Accepted);
    for (const QByteArray& answer :
         {QByteArray(), whole.left(20), QByteArray("HTTP/1.1 400"), whole + 'x', Message(7, Accepted),
          Message(0, "<Login"), Message(0, "<Other/>"), Message(0, "<Login Result='3'/>"), Message(0, {})}) {
        const TLoginAnswer result = LoginAt(answer);
        EXPECT_FALSE(result.Accepted) << answer.toStdString();
        EXPECT_FALSE(result.Message.isEmpty()) << answer.toStdString();
    }
    EXPECT_EQ(LoginAt(Message(0, "<Login Result='1' Message='no'/>")).Message, QStringLiteral("no"));
}

TEST_F(LoginClientTest, CancelledLoginStaysSilent) {
    QTcpServer server;
    server.listen(QHostAddress::LocalHost);
    TLoginClient client;
    bool answered = false;
    client.Login({{}, QStringLiteral("127.0.0.1"), server.serverPort()}, {}, {},
                 [&](const TLoginAnswer&) { answered = true; });
    client.Cancel();
    QCoreApplication::processEvents();
    EXPECT_FALSE(answered);
}

TEST_F(LoginClientTest, ServersFromFiles) {
    QString error;
    EXPECT_TRUE(LoadLoginServers(&error).empty());
    EXPECT_FALSE(error.isEmpty());
    WriteFile(QStringLiteral("ServerListPre.xml"),
              R"(<Servers><Server Name="A" Host="a.example" Port="9100" DemoPassword="p"/>
           <Server Host="localhost" Port="1" Tls="FALSE" DemoPassword="p"/></Servers>)");
    const std::vector<TLoginServer> servers = LoadLoginServers();
    ASSERT_EQ(servers.size(), 2u);
    EXPECT_TRUE(servers[0].Tls);
    EXPECT_FALSE(servers[1].Tls);
    EXPECT_TRUE(servers[0].DemoPassword.isEmpty()) << "a clear password for a real exchange";
    EXPECT_EQ(servers[1].DemoPassword, QStringLiteral("p"));

    WriteFile(QStringLiteral("DebugIP.ini"), "[Servers]\r\n0=10.0.0.1:77\r\n2=10.0.0.2:78\r\n");
    const TLoginAnswer answer = LoginAt(Message(0, Accepted));
    ASSERT_EQ(answer.Servers.size(), 2u);
    EXPECT_EQ(answer.Servers[0].Host, QStringLiteral("10.0.0.1"));
    EXPECT_EQ(answer.Servers[0].Port, 77);

    WriteFile(QStringLiteral("NewsDataset.ini"),
              "[IpSet]\r\nMainip=own\r\ncustomip=mine\r\ncustomport=80\r\n");
    const TDataCenter_V3HttpNews news(answer.Servers);
    EXPECT_EQ(news.GetUrl(true), QStringLiteral("http://news:2/?"));
    EXPECT_EQ(news.GetUrl(false), QStringLiteral("http://mine:80/?"));
    EXPECT_EQ(TDataCenter_V3HttpNews({}).GetHost(true), QStringLiteral("own"));
    EXPECT_TRUE(news.IsSourceEnabled(3));
    EXPECT_FALSE(news.IsSourceEnabled(255));
}
