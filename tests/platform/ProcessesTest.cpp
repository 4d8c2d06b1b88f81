#include "platform/Processes.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include <array>

using namespace platform;

TEST(Processes, FindsAndEndsThoseOfOneFolder) {
    const QTemporaryDir folder;
    const QString name = QStringLiteral("QzSleeper");
    const QStringList places{QStringLiteral("one/bin"), QStringLiteral("one"), QStringLiteral("one more")};
    std::array<QProcess, 3> processes;
    for (int at = 0; at < 3; ++at) {
        const QString place = folder.filePath(places[at]), program = place + u'/' + name;
        ASSERT_TRUE(QDir().mkpath(place) && QFile::copy(QStringLiteral("/bin/sleep"), program));
        processes[size_t(at)].start(program, {QStringLiteral("60")});
        ASSERT_TRUE(processes[size_t(at)].waitForStarted());
    }
    const QString one = folder.filePath(QStringLiteral("one"));
    QFile::remove(one + u'/' + name);  // as an update does
    EXPECT_EQ(
        FindProcesses(one + u'/', QStringLiteral("C:\\x\\") + name.toUpper() + QStringLiteral(".EXE")).size(),
        2);
    EXPECT_TRUE(FindProcesses(one, {}).isEmpty());
    EXPECT_TRUE(FindProcesses(folder.filePath(QStringLiteral("missing")), name).isEmpty());
    EXPECT_FALSE(EndProcesses(one, name + u'x'));
    EXPECT_TRUE(EndProcesses(one, name));
    EXPECT_TRUE(processes[0].waitForFinished(5000));
    EXPECT_TRUE(processes[1].waitForFinished(5000));
    EXPECT_EQ(FindProcesses(folder.path(), name).size(), 1);
    processes[2].kill();
    processes[2].waitForFinished();
}

TEST(Processes, StartsInTheProgramsFolder) {
    const QTemporaryDir folder;
    const QString program = folder.filePath(QStringLiteral("Start.sh"));
    QFile script(program);
    ASSERT_TRUE(script.open(QIODevice::WriteOnly));
    // Reading from a named pipe waits until the script has run.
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
