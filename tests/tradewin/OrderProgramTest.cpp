#include "tradewin/OrderProgram.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "platform/Processes.h"
#include "support/WaitFor.h"

TEST(OrderProgramTest, KeepsTheTerminalOpenWhileItRuns) {
    const QTemporaryDir folder;
    platform::SetAppFolder(folder.path());
    const QString name = QStringLiteral("orders%1").arg(QCoreApplication::applicationPid());
    platform::WriteFileSafely(
        folder.filePath(QStringLiteral("委托程序.ini")),
        platform::ToGbk(QStringLiteral("[委托程序]\r\n路径=\\Trade\\%1\r\n").arg(name)));
    tradewin::TOrderProgram program;
    program.Open();
    EXPECT_TRUE(program.OrderProgramClosed());  // no such file yet

    // A script that becomes a program of its own name.
    ASSERT_TRUE(QDir(folder.path()).mkpath(QStringLiteral("Trade/bin")));
    const QString file = folder.filePath(QStringLiteral("Trade/") + name);
    ASSERT_TRUE(
        QFile::copy(QStringLiteral("/bin/sleep"), folder.filePath(QStringLiteral("Trade/bin/") + name)));
    platform::WriteFileSafely(file, "#!/bin/sh\nexec bin/" + name.toUtf8() + " 60\n");
    QFile::setPermissions(file, QFile::ReadOwner | QFile::ExeOwner);
    program.Open();
    EXPECT_TRUE(WaitFor([&] { return !program.OrderProgramClosed(); }));
    platform::EndProcesses(file);
    EXPECT_TRUE(WaitFor([&] { return program.OrderProgramClosed(); }));
    platform::SetAppFolder({});
}
