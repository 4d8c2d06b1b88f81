#include "tradewin/OrderProgram.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>

#include <unistd.h>

#include "platform/Gbk.h"
#include "platform/InstanceLock.h"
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
    EXPECT_TRUE(program.OrderProgramClosed());  // the program file doesn't exist yet

    // Starts a program that waits for input, and one with the same name in another folder.
    int input[2];
    ASSERT_EQ(pipe(input), 0);
    ASSERT_GE(dup2(input[0], 0), 0);
    const QString file = folder.filePath(QStringLiteral("Trade/") + name);
    const QString other = folder.filePath(QStringLiteral("Other/") + name);
    for (const QString& path : {file, other}) {
        ASSERT_TRUE(QDir(folder.path()).mkpath(QFileInfo(path).path()));
        ASSERT_TRUE(QFile::copy(QStringLiteral("/bin/cat"), path));
    }
    ASSERT_TRUE(platform::StartProgram(other));
    ASSERT_TRUE(WaitFor([&] { return platform::IsRunning(other); }));
    EXPECT_TRUE(program.OrderProgramClosed());
    program.Open();
    EXPECT_TRUE(WaitFor([&] { return !program.OrderProgramClosed(); }));

    // Holds the lock that the order program would hold.
    platform::TInstanceLock running(platform::TInstanceLock::NameOf(file));
    ASSERT_EQ(running.Take(), platform::TInstanceLock::EResult::Taken);
    bool isCalled = false;
    QObject::connect(&running, &platform::TInstanceLock::FrontAsked, &running, [&] { isCalled = true; });
    tradewin::TOrderProgram later;
    later.Open();
    EXPECT_TRUE(WaitFor([&] { return isCalled; }));
    EXPECT_EQ(platform::FindProcesses(QFileInfo(file).path(), name).size(), 1);

    platform::EndProcesses(folder.path(), name);
    EXPECT_TRUE(WaitFor([&] { return program.OrderProgramClosed(); }));
    platform::SetAppFolder({});
}
