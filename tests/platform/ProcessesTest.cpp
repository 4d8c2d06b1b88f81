#include "platform/Processes.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

using namespace platform;

TEST(Processes, FindsAndEndsByFileName) {
    const QTemporaryDir folder;
    const QString name = QStringLiteral("QzSleeper%1").arg(QCoreApplication::applicationPid());
    const QString program = folder.filePath(name);
    ASSERT_TRUE(QFile::copy(QStringLiteral("/bin/sleep"), program));

    QProcess one;
    QProcess two;
    for (QProcess* process : {&one, &two}) {
        process->start(program, {QStringLiteral("60")});
        ASSERT_TRUE(process->waitForStarted());
    }
    QFile::remove(program);  // as an update does
    EXPECT_EQ(FindProcesses(QStringLiteral("C:\\x\\") + name.toUpper()).size(), 2);
    EXPECT_TRUE(FindProcesses({}).isEmpty());
    EXPECT_FALSE(EndProcesses(name + QStringLiteral("x")));
    EXPECT_TRUE(EndProcesses(name));
    EXPECT_TRUE(one.waitForFinished(5000));
    EXPECT_TRUE(two.waitForFinished(5000));
}

TEST(Processes, StartsInTheProgramsFolder) {
    const QTemporaryDir folder;
    const QString program = folder.filePath(QStringLiteral("Start.sh"));
    QFile script(program);
    ASSERT_TRUE(script.open(QIODevice::WriteOnly));
    // A pipe tells when the script ran, without any waiting in steps.
    script.write("#!/bin/sh\npwd > pipe\n");
    script.close();
    script.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    const QString pipe = folder.filePath(QStringLiteral("pipe"));
    ASSERT_EQ(QProcess::execute(QStringLiteral("mkfifo"), {pipe}), 0);

    ASSERT_TRUE(StartProgram(folder.filePath(QStringLiteral("start.SH"))));
    QFile answer(pipe);
    ASSERT_TRUE(answer.open(QIODevice::ReadOnly));
    EXPECT_EQ(QString::fromUtf8(answer.readLine().trimmed()), folder.path());
    EXPECT_FALSE(StartProgram(folder.filePath(QStringLiteral("missing"))));
}
