#include "foundation/ZBManager.h"

#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

using namespace foundation;

TEST(ZBManager, FindsChangesAndSavesEntries) {
    const QTemporaryDir folder;
    platform::SetAppFolder(folder.path());
    const QString path = folder.filePath(QStringLiteral("User/zb.xml"));
    platform::WriteFileSafely(
        path, "<a><MA Name='x'/><g><e Name=' MACD ' Key='1'/><e Name='MACD' Key='2'/></g></a>");

    TZBManager catalogue(QStringLiteral("zb.xml"));
    EXPECT_TRUE(catalogue.FindByName(QStringLiteral("x")).isNull());  // a group isn't an entry
    QDomElement entry = catalogue.FindByName(QStringLiteral(" MACD"));
    ASSERT_EQ(entry.attribute(QStringLiteral("Key")), QStringLiteral("1"));
    entry.setAttribute(QStringLiteral("Key"), QStringLiteral("3"));
    ASSERT_TRUE(catalogue.Save());
    catalogue.Load();
    EXPECT_EQ(catalogue.FindByName(QStringLiteral("MACD")).attribute(QStringLiteral("Key")),
              QStringLiteral("3"));

    // A folder in place of the file prevents writing.
    ASSERT_TRUE(QFile::remove(path) && QDir().mkpath(path));
    EXPECT_FALSE(catalogue.Save());
    ASSERT_TRUE(QDir().rmdir(path));
    EXPECT_TRUE(catalogue.SaveAgain());
    EXPECT_TRUE(QFile::exists(path));

    // A layout that was closed in the meantime still uses the old name.
    TZBManager::Rename(catalogue.FindByName(QStringLiteral("MACD")), QStringLiteral("A"));
    TZBManager::Rename(catalogue.FindByName(QStringLiteral("A")), QStringLiteral("B"));
    EXPECT_EQ(catalogue.FindByName(QStringLiteral("MACD")).attribute(QStringLiteral("Key")),
              QStringLiteral("2"));  // the second entry has that name now
    EXPECT_EQ(catalogue.FindByName(QStringLiteral("A")).attribute(QStringLiteral("Key")),
              QStringLiteral("3"));

    EXPECT_NE(catalogue.GetRoot(), TZBManager(QStringLiteral("none.xml")).GetRoot());

    platform::WriteFileSafely(path, "<a><g>");
    catalogue.Load();
    EXPECT_FALSE(catalogue.GetRoot().isNull());
    EXPECT_FALSE(catalogue.Save());
    EXPECT_EQ(platform::ReadWholeFile(path), "<a><g>");
    platform::SetAppFolder({});
}
