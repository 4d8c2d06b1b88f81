#include "foundation/Log.h"

#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

using namespace foundation;

TEST(Log, StaysBelowItsLimitAndKeepsTheNewestLines) {
    const QTemporaryDir folder;
    platform::SetAppFolder(folder.path());
    const QString path = folder.filePath(QStringLiteral("log.txt"));
    platform::WriteFileSafely(path, QByteArray("old line\r\n").repeated(199999));
    WriteLog(QStringLiteral("第一\n行"));
    WriteLog(QStringLiteral("二"));

    const QByteArray content = platform::ReadWholeFile(path);
    EXPECT_LT(content.size(), 1100000);
    EXPECT_TRUE(content.startsWith("old line\r\n"));
    const QStringList lines = platform::FromGbk(content).split(QStringLiteral("\r\n"));
    EXPECT_TRUE(lines.at(lines.size() - 3).endsWith(QStringLiteral("    第一 行")));
    EXPECT_TRUE(lines.at(lines.size() - 2).endsWith(QStringLiteral("    二")));
    platform::SetAppFolder({});
}

TEST(Log, NetLogKeepsTheLastLines) {
    int told = 0;
    SetNetLogListener([&told](const QString&) { ++told; });
    for (int i = 0; i < 1005; ++i)
        AddNetLog(QString::number(i));
    SetNetLogListener({});
    EXPECT_EQ(told, 1005);
    EXPECT_EQ(GetNetLog().size(), 1000);
    EXPECT_TRUE(GetNetLog().first().endsWith(QStringLiteral("  5")));
}
