#include "trading/ServerList.h"

#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <QTemporaryDir>

using namespace trading;

TEST(ServerListTest, KeepsServersAndOptionsAndProtectsTheProxyPassword) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("servers.ini"));
    platform::WriteFileSafely(
        path, platform::ToGbk(QStringLiteral("[ServerList]\r\nNames=AB,\"总部 一号\",旧的,\r\n"
                                             "[旧的]\r\nJK=3\r\n[Proxy]\r\nPassword=open\r\n")));
    TServerList list(path);
    // The third server is of an unknown kind.
    EXPECT_EQ(list.GetNames(), (QStringList{QStringLiteral("AB"), QStringLiteral("总部 一号")}));
    list.Add(QStringLiteral("A"));
    list.Add(QStringLiteral("A"));
    TServerParam server{QStringLiteral("A"), QStringLiteral("host")};
    server.JK = 2;
    list.WriteServer(server);
    EXPECT_EQ(list.GetNames(),
              (QStringList{QStringLiteral("AB"), QStringLiteral("总部 一号"), QStringLiteral("A")}));
    EXPECT_EQ(list.ReadServer(QStringLiteral("a")).JK, 2);
    EXPECT_EQ(list.ReadServer(QStringLiteral("a")).TradePort, 3698);

    TProxyParam proxy = list.ReadProxy();
    EXPECT_EQ(proxy.Password, QStringLiteral("open"));
    proxy.Password = QStringLiteral("secret");
    list.WriteProxy(proxy);
    EXPECT_EQ(list.ReadProxy().Password, QStringLiteral("secret"));
    EXPECT_FALSE(platform::ReadWholeFile(path).contains("secret"));

    list.Delete(QStringLiteral("AB"));
    EXPECT_EQ(list.GetNames(), (QStringList{QStringLiteral("总部 一号"), QStringLiteral("A")}));
    for (const char* name : {"last", "Proxy", "zssserver", "ZyqServer", "a,b", "[a]", "a=b"})
        EXPECT_FALSE(TServerList::GetNameError(QString::fromLatin1(name)).isEmpty()) << name;
    EXPECT_TRUE(TServerList::GetNameError(QStringLiteral("柜台 一")).isEmpty());
}
