#include "platform/FileSwap.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "platform/Paths.h"

namespace platform {
namespace {

/// What a power cut leaves after each step of a swap is put back by the next start.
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
        // The journal stands, and the first two of three files have changed places.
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

}  // namespace
}  // namespace platform
