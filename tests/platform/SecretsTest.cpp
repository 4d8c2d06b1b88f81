#include "platform/Secrets.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

using namespace platform;

TEST(Secrets, OnlyThisUsersKeyOpensThem) {
    const QTemporaryDir home;
    const QTemporaryDir otherHome;
    const QByteArray before = qgetenv("XDG_CONFIG_HOME");
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());

    const QString password = QStringLiteral("密码 p|w=1");
    const QString stored = ProtectText(password);
    EXPECT_FALSE(stored.contains(QStringLiteral("p|w")));
    EXPECT_NE(stored, ProtectText(password));
    EXPECT_EQ(UnprotectText(stored), password);
    EXPECT_EQ(ProtectText({}), QString());
    EXPECT_EQ(UnprotectText(QStringLiteral("plain of old")), QStringLiteral("plain of old"));

    QString changed = stored;
    changed[stored.size() / 2] =
        stored.at(stored.size() / 2) == QLatin1Char('A') ? QLatin1Char('B') : QLatin1Char('A');
    for (const QString& bad : {changed, stored.left(10), stored.left(5)})
        EXPECT_EQ(UnprotectText(bad), QString());

    QFile key(home.filePath(QStringLiteral("Quillon/secret.key")));
    EXPECT_EQ(key.size(), 32);
    EXPECT_EQ(key.permissions() & ~(QFile::ReadUser | QFile::WriteUser),
              QFile::ReadOwner | QFile::WriteOwner);

    // If the key file exists but can't be read, as on a disk that isn't mounted yet, it isn't replaced.
    const QString path = key.fileName(), kept = path + QStringLiteral(".kept");
    ASSERT_TRUE(QFile::rename(path, kept) && QFile::link(QStringLiteral("/proc/none/key"), path));
    EXPECT_EQ(UnprotectText(stored), QString());
    EXPECT_EQ(ProtectText(password), QString());
    ASSERT_TRUE(QFile::remove(path) && QFile::rename(kept, path));
    EXPECT_EQ(UnprotectText(stored), password);

    qputenv("XDG_CONFIG_HOME", otherHome.path().toUtf8());
    EXPECT_EQ(UnprotectText(stored), QString());
    qputenv("XDG_CONFIG_HOME", QByteArray("/proc/none"));  // no place for a key, so nothing is encrypted
    EXPECT_EQ(ProtectText(password), QString());
    qputenv("XDG_CONFIG_HOME", before);
}
