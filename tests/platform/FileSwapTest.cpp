#include "platform/FileSwap.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "platform/Paths.h"

namespace platform {
namespace {

/// After a power cut at any step of a swap, the next start restores the old files.
TEST(FileSwapTest, UndoesASwapThatWasCutOff) {
    const QTemporaryDir folder;
    const auto path = [&folder](const char* name) { return folder.filePath(QString::fromLatin1(name)); };
    const auto write = [&path](const char* name, const char* text) {
        ASSERT_TRUE(WriteFileSafely(path(name), text));
    };
    const QStringList files{QStringLiteral("sub/a"), QStringLiteral("b"), QStringLiteral("new")};
    write("sub/a", "old a");
    write("b", "old b");
    {
        TFileSwap swap(folder.path());
        for (const QString& file : files)
            ASSERT_TRUE(WriteFileSafely(swap.NewFolder() + u'/' + file, "new"));
        // The state after the journal was written and two of three files were swapped.
        write("update.swap/old/sub/a", "old a");
        write("update.swap/old/b", "old b");
        write("update.swap/journal", "=sub/a\n=b\n+new\n");
        write("sub/a", "new");
        write("new", "new");
    }
    EXPECT_EQ(ReadWholeFile(path("sub/a")), "old a");
    EXPECT_EQ(ReadWholeFile(path("b")), "old b");
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
              QStringList({QStringLiteral("b"), QStringLiteral("sub")}));

    TFileSwap swap(folder.path());
    for (const QString& file : files)
        ASSERT_TRUE(WriteFileSafely(swap.NewFolder() + u'/' + file, "new"));
    QString error;
    EXPECT_TRUE(swap.Commit(files, &error)) << error.toStdString();
    for (const char* name : {"sub/a", "b", "new"})
        EXPECT_EQ(ReadWholeFile(path(name)), "new");
}

/// Kills a process while it swaps files. Afterwards all files are old, or all are new.
TEST(FileSwapTest, SurvivesAKillAtAnyMoment) {
    const QTemporaryDir folder;
    constexpr int files = 40, kills = 6;
    const auto file = [](int number) { return QStringLiteral("目录%1/%2").arg(number % 3).arg(number); };
    const auto isNew = [&](int number) {
        const QByteArray text = ReadWholeFile(folder.filePath(file(number)));
        return text == "new" ? 1 : text == (number % 2 ? "" : "old") ? 0 : files;
    };
    for (int round = 0; round < kills; ++round) {
        for (int number = 0; number < files; ++number) {
            if (number % 2)
                QFile::remove(folder.filePath(file(number)));  // a file that only the new version has
            else
                ASSERT_TRUE(WriteFileSafely(folder.filePath(file(number)), "old"));
        }
        const pid_t child = fork();
        if (child == 0) {
            TFileSwap swap(folder.path());
            QStringList names;
            for (int number = 0; number < files; ++number) {
                names.append(file(number));
                WriteFileSafely(swap.NewFolder() + u'/' + names.last(), "new");
            }
            QString error;
            _exit(swap.Commit(names, &error) ? 0 : 1);
        }
        for (int wait = 0; isNew(0) == 0 && wait < 100000; ++wait)
            usleep(100);
        usleep(useconds_t(round * 40));  // each time some files later
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);

        TFileSwap::Recover(folder.path());
        int sum = 0;
        for (int number = 0; number < files; ++number)
            sum += isNew(number);
        EXPECT_TRUE(sum == 0 || sum == files) << "round " << round << ": " << sum;
        EXPECT_FALSE(TFileSwap::IsPending(folder.path()));
    }
}

}  // namespace
}  // namespace platform
