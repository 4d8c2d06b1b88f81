#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QLabel>
#include <QProcess>
#include <QPushButton>
#include <QTemporaryDir>

#include <unistd.h>

#include "platform/Paths.h"
#include "platform/UserRegistry.h"
#include "standin/Certificate.h"
#include "standin/HttpServer.h"
#include "standin/ZipFile.h"
#include "support/WaitFor.h"
#include "tools/Installation.h"
#include "tools/VersionCheck.h"

namespace tools {
namespace {

using standin::Sign;

/// A simulated computer with its own home folder, registry, drives and shortcuts.
class ToolsTest : public testing::Test {
protected:
    void SetUp() override {
        for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"})
            qputenv(name, (home_.path() + u'/' + QString::fromLatin1(name)).toUtf8());
        qputenv("HOME", home_.path().toUtf8());
        ASSERT_TRUE(platform::DriveFolder(QStringLiteral("D")).startsWith(home_.path()));
        ASSERT_TRUE(platform::DesktopFolder().startsWith(home_.path()));
    }
    static void Write(const QString& path, const QByteArray& bytes = "x") {
        ASSERT_TRUE(platform::WriteFileSafely(path, bytes));
    }

    QTemporaryDir home_;
};

TEST_F(ToolsTest, RemovesWhatWasInstalledAndNothingElse) {
    const QString drive = platform::DriveFolder(QStringLiteral("D")),
                  root = drive + QStringLiteral("/oxprodex/");
    const QString menu = platform::ProgramsFolder() + QStringLiteral("/Oxbow Produce Exchange/");
    const QString documents = home_.filePath(QStringLiteral("documents"));
    const QStringList installed{
        root + QStringLiteral("Oxbow Produce Exchange3/User/a.txt"),
        root + QStringLiteral("Oxbow3SetupNew.zip"),
        root + QStringLiteral("Oxbow Produce Exchange/b.txt"),
        platform::DesktopFolder() + QStringLiteral("/行情客户端（Zorvan3.0）.desktop"),
        menu + QStringLiteral("卸载.desktop"),
        menu + QStringLiteral("anything")};
    const QStringList others{root + QStringLiteral("Other/c.txt"), drive + QStringLiteral("/d.txt"),
                             platform::DesktopFolder() + QStringLiteral("/e.desktop"),
                             documents + QStringLiteral("/f.txt")};
    for (const QString& path : installed + others)
        Write(path);
    ASSERT_TRUE(QFile::link(documents, root + QStringLiteral("Oxbow Produce Exchange3/link")));
    ASSERT_TRUE(QFile::link(documents, root + QStringLiteral("Oxbow Produce Exchange1")));
    const QString program = QStringLiteral("toolstest-client");
    QProcess running, another;  // the second process isn't part of the installation
    for (const auto& [process, folder] :
         {std::pair(&running, root + QStringLiteral("Oxbow Produce Exchange3/")),
          {&another, home_.path() + u'/'}}) {
        ASSERT_TRUE(QFile::copy(QStringLiteral("/bin/sleep"), folder + program));
        process->start(folder + program, {QStringLiteral("60")});
        ASSERT_TRUE(process->waitForStarted());
    }

    const QString key = QStringLiteral("Oxbow"), value = QStringLiteral("安装目录");
    for (const char* wrong : {"", "shibai", "DD", "D:/..", "/", "1", "../"}) {
        platform::WriteRegistry(key, value, QString::fromLatin1(wrong));
        EXPECT_EQ(InstalledDrive(), QString()) << wrong;
    }
    platform::WriteRegistry(key, value, QStringLiteral("D"));
    platform::WriteRegistry(QStringLiteral("Another"), value, QStringLiteral("D"));
    EXPECT_EQ(InstalledDrive(), QStringLiteral("D"));

    // Files that can't be removed are named, and the next attempt continues with them.
    const QString held = root + QStringLiteral("Oxbow Produce Exchange3/User");
    if (geteuid() != 0) {  // root can remove everything
        QFile::setPermissions(held, QFile::ReadOwner | QFile::ExeOwner);
        EXPECT_EQ(RemoveInstallation(InstalledDrive(), {}), QStringList(held + QStringLiteral("/a.txt")));
        EXPECT_EQ(InstalledDrive(), QStringLiteral("D"));
        QFile::setPermissions(held, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    EXPECT_EQ(RemoveInstallation(InstalledDrive(), {program.toUpper() + QStringLiteral(".EXE")}),
              QStringList());
    for (const QString& path : installed)
        EXPECT_FALSE(QFile::exists(path)) << path.toStdString();
    for (const QString& path : others)
        EXPECT_TRUE(QFile::exists(path)) << path.toStdString();
    EXPECT_FALSE(QFileInfo(root + QStringLiteral("Oxbow Produce Exchange1")).isSymLink());
    EXPECT_EQ(InstalledDrive(), QString());
    EXPECT_EQ(platform::ReadRegistry(QStringLiteral("Another"), value), QStringLiteral("D"));
    EXPECT_TRUE(running.waitForFinished());
    EXPECT_FALSE(another.waitForFinished(100));
    another.kill();
    another.waitForFinished();
}

class VersionCheckTest : public ToolsTest {
protected:
    void SetUp() override {
        ToolsTest::SetUp();
        ASSERT_TRUE(server_.Listen());
        const QByteArray own = "127.0.0.1:" + QByteArray::number(server_.GetPort());
        Write(folder_ + QStringLiteral("config_versioncheck.ini"),
              "[Servers]\r\nWeb=127.0.0.1:1\r\nFallback1=" + own +
                  "\r\n[Setup]\r\nPublisher=publisher.pem\r\n");
        Write(folder_ + QStringLiteral("Thegeneralversion3.ini"), "20261201");
        Write(folder_ + QStringLiteral("publisher.pem"), publisher_.CertPem);
        Program(folder_ + QStringLiteral("Quillonqz"), "terminal");
    }
    static QByteArray Script(const char* mark) {
        return QByteArray("#!/bin/sh\necho x > \"$(dirname \"$0\")/") + mark + ".started\"\n";
    }
    static void Program(const QString& path, const char* mark) {
        Write(path, Script(mark));
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    bool Started(const char* mark) const {
        return QFile::exists(folder_ + QString::fromLatin1(mark) + QStringLiteral(".started"));
    }
    void OfferSetup(const QByteArray& signature) {
        archive_ = standin::MakeZip({{"QZ3Setup.exe", Script("setup")}, {"QZ3Setup.exe.p7s", signature}});
    }
    standin::THttpReply Answer(const standin::THttpQuery& query) const {
        standin::THttpReply reply;
        if (query.Target == "/Thegeneralversion3.asp") reply.Body = latest_;
        if (query.Target == "/NewFileDownAddr3.asp")
            reply.Body = "http://127.0.0.1:" + QByteArray::number(server_.GetPort()) +
                         "/files/of/the/newest/setup.zip";
        if (query.Target == "/files/of/the/newest/setup.zip") reply.Body = archive_;
        return reply;
    }
    /// Runs the version check, accepts an upgrade if there is one, and returns the last status.
    QString Run() {
        TfrmVersionCheck window(folder_, folder_);
        bool ended = false;
        QObject::connect(&window, &TfrmVersionCheck::Ended, &window, [&ended] { ended = true; });
        window.show();
        const auto button = [&window](const QString& text) -> QPushButton* {
            for (QPushButton* one : window.findChildren<QPushButton*>())
                if (one->text() == text && one->isVisible()) return one;
            return nullptr;
        };
        bool accepted = false;
        EXPECT_TRUE(WaitFor([&] {
            QPushButton* upgrade = button(QStringLiteral("立即升级(推荐)"));
            if (upgrade && !std::exchange(accepted, true)) upgrade->click();
            return ended || button(QStringLiteral("去官网下载"));
        }));
        EXPECT_TRUE(ended || button(QStringLiteral("下次再说"))) << "no way to the terminal";
        return window.findChildren<QLabel*>()[1]->text();
    }

    const QString folder_ = home_.path() + QStringLiteral("/client/");
    const standin::TCertificate publisher_ = standin::MakeCertificate();
    QByteArray latest_ = "20261201", archive_;
    standin::TFaultyServer server_{
        standin::HttpRules([this](const standin::THttpQuery& query) { return Answer(query); })};
};

TEST_F(VersionCheckTest, StartsTheTerminalWhenTheVersionsAgree) {
    EXPECT_EQ(Run(), QStringLiteral("检测完成，客户端已是最新版本！"));
    EXPECT_TRUE(WaitFor([this] { return Started("terminal"); }));

    latest_ = "an error page";
    EXPECT_EQ(Run(), QStringLiteral("请检查网络或去官网下载安装最新版本！"));
    Write(folder_ + QStringLiteral("Thegeneralversion3.ini"), "20261201\r\n");
    EXPECT_EQ(Run(), QStringLiteral("未知版本，请到官网下载安装最新版本！"));
}

TEST_F(VersionCheckTest, RunsOnlyASetupOfThePublisher) {
    latest_ = "20261224";
    const QString setup = folder_ + QStringLiteral("QZ3Setup.exe");
    for (const QByteArray& signature : {QByteArray(), Sign(Script("setup"), standin::MakeCertificate()),
                                        Sign(Script("other"), publisher_)}) {
        OfferSetup(signature);
        EXPECT_EQ(Run(), QStringLiteral("下载的安装程序未通过校验，未运行！"));
        EXPECT_FALSE(QFile::exists(setup));
    }
    OfferSetup(Sign(Script("setup"), publisher_));
    EXPECT_EQ(Run(), QStringLiteral("下载完成..."));
    EXPECT_TRUE(WaitFor([this] { return Started("setup"); }));
}

}  // namespace
}  // namespace tools
