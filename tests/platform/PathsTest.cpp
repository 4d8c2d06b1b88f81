#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#ifdef Q_OS_UNIX
#include <sys/resource.h>

#include <csignal>
#endif

using namespace platform;

namespace {

struct Paths : testing::Test {
    QTemporaryDir folder;
    const QString root = folder.path() + QLatin1Char('/');
};

}  // namespace

TEST_F(Paths, FindsPartsWithoutRegardToCase) {
    ASSERT_TRUE(WriteFileSafely(root + QStringLiteral("User\\Market\\报价.ini"), "x"));
    EXPECT_EQ(ResolvePath(root + QStringLiteral("user\\MARKET\\报价.INI")),
              root + QStringLiteral("User/Market/报价.ini"));
    EXPECT_EQ(ResolvePath(root + QStringLiteral("USER\\New\\a.ini")),
              root + QStringLiteral("User/New/a.ini"));

    WriteFileSafely(root + QStringLiteral("b.xml"), "1");
    QFile::copy(root + QStringLiteral("b.xml"), root + QStringLiteral("B.XML"));
    EXPECT_EQ(ResolvePath(root + QStringLiteral("B.XML")), root + QStringLiteral("B.XML"));
    EXPECT_EQ(ResolvePath(root + QStringLiteral("b.xml")), root + QStringLiteral("b.xml"));
}

TEST_F(Paths, ProgramFolders) {
    SetAppFolder(folder.path());
    QDir(root).mkdir(QStringLiteral("USER"));
    EXPECT_EQ(GetAppFolder(), root);
    EXPECT_EQ(GetUserFolder(), root + QStringLiteral("USER/"));
    EXPECT_EQ(GetSystemFolder(), root + QStringLiteral("System/"));
    EXPECT_FALSE(QFile::exists(root + QStringLiteral("System")));
    EXPECT_EQ(AppPath(QStringLiteral("user\\a.xml")), root + QStringLiteral("USER/a.xml"));
    SetAppFolder({});
    EXPECT_EQ(GetAppFolder(), QCoreApplication::applicationDirPath() + QLatin1Char('/'));
}

TEST_F(Paths, AFailedWriteKeepsTheOldContent) {
    const QString path = root + QStringLiteral("a.dat");
    ASSERT_TRUE(WriteFileSafely(path, "old"));
    ASSERT_TRUE(WriteFileSafely(path, "new"));
    EXPECT_EQ(ReadWholeFile(path), "new");
    EXPECT_EQ(QDir(root).entryList(QDir::Files).size(), 1);

    QString error;
    EXPECT_FALSE(WriteFileSafely(path + QStringLiteral("/below.dat"), "x", &error));
    EXPECT_FALSE(error.isEmpty());
    EXPECT_EQ(ReadWholeFile(path), "new");

    bool ok = true;
    EXPECT_TRUE(ReadWholeFile(root + QStringLiteral("none"), &ok).isEmpty());
    EXPECT_FALSE(ok);
}

#ifdef Q_OS_UNIX
TEST_F(Paths, ADiskWithoutRoomKeepsTheOldContent) {
    const QString path = root + QStringLiteral("a.dat");
    ASSERT_TRUE(WriteFileSafely(path, "old"));
    signal(SIGXFSZ, SIG_IGN);
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    const rlimit none{4, room.rlim_max};
    setrlimit(RLIMIT_FSIZE, &none);
    QString error;
    const bool written = WriteFileSafely(path, "a longer new content", &error);
    setrlimit(RLIMIT_FSIZE, &room);
    EXPECT_FALSE(written);
    EXPECT_FALSE(error.isEmpty());
    EXPECT_EQ(ReadWholeFile(path), "old");
    EXPECT_EQ(QDir(root).entryList(QDir::Files | QDir::Hidden).size(), 1);
}
#endif

TEST_F(Paths, ClearFolderKeepsFoldersAndWhatLinksPointTo) {
    const QTemporaryDir elsewhere;
    const QString outside = elsewhere.filePath(QStringLiteral("precious"));
    WriteFileSafely(outside, "x");
    QFile::link(elsewhere.path(), root + QStringLiteral("link"));
    WriteFileSafely(root + QStringLiteral("a/b/c.acc"), "x");
    WriteFileSafely(root + QStringLiteral("a/.hidden"), "x");

    ClearFolder(root);
    ClearFolder(root + QStringLiteral("missing"));
    EXPECT_TRUE(QDir(root + QStringLiteral("a/b")).isEmpty(QDir::Files | QDir::Hidden));
    EXPECT_TRUE(QDir(root + QStringLiteral("a")).isEmpty(QDir::Files | QDir::Hidden));
    EXPECT_TRUE(QFile::exists(outside));
}
