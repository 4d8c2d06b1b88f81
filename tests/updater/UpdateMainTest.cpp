#include "updater/UpdateMain.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <QPushButton>
#include <QTemporaryDir>

#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "platform/Processes.h"
#include "standin/UpdateServer.h"
#include "standin/ZipFile.h"
#include "support/WaitFor.h"

namespace updater {
namespace {

const QString Terminal = QStringLiteral("updatertest");

class UpdateMainTest : public testing::Test, private foundation::IDialogs {
protected:
    void SetUp() override {
        foundation::SetDialogs(this);
        qputenv("XDG_RUNTIME_DIR", folder_.filePath(QStringLiteral("run")).toUtf8());
        ASSERT_TRUE(QDir().mkpath(folder_.filePath(QStringLiteral("run"))));
        QFile::setPermissions(folder_.filePath(QStringLiteral("run")),
                              QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        ASSERT_TRUE(server_.Server().Listen());
        Write("config_uprover.xml",
              platform::ReadWholeFile(QStringLiteral(DEPLOY_FOLDER "config_uprover.xml"))
                  .replace("8090", QByteArray::number(server_.Server().GetPort()))
                  .replace("Quillonqz", Terminal.toUtf8()));
        Write("publisher.pem", publisher_.CertPem);
        Write("latest.txt", "FileName=client1.zip\r\nMD5=0\r\n");
        Write("Data/old.txt", "old");
    }
    void TearDown() override {
        platform::EndProcesses(folder_.path(), Terminal);
        foundation::SetDialogs(nullptr);
    }

    void Offer(const QByteArray& name, const QList<standin::TZipEntry>& entries) {
        version_ = server_.Offer(name, standin::MakeZip(entries), publisher_);
    }
    /// Runs until the program would end or the window waits for the user.
    void Run() {
        TfrmUpdateMain window({folder_.path() + u'/'}, {0, end_});
        bool ended = false;
        QObject::connect(&window, &TfrmUpdateMain::Ended, &window, [&ended] { ended = true; });
        ASSERT_TRUE(WaitFor([&] {
            const auto buttons = window.findChildren<QPushButton*>();
            return ended || (window.isVisible() && !messages_.isEmpty() &&
                             buttons[0]->isEnabled() != buttons[1]->isEnabled());
        }));
        ended_ = ended;
    }

    void Write(const char* name, const QByteArray& bytes) {
        ASSERT_TRUE(platform::WriteFileSafely(folder_.filePath(QString::fromUtf8(name)), bytes));
    }
    QByteArray Read(const char* name) const {
        return platform::ReadWholeFile(folder_.filePath(QString::fromUtf8(name)));
    }
    bool Has(const char* name) const { return QFile::exists(folder_.filePath(QString::fromUtf8(name))); }

    void ShowMessage(const QString& text, const QString&) override { messages_.append(text); }
    bool AskYesNo(const QString& text, const QString&, const QString&, const QString&) override {
        messages_.append(text);
        return answer_;
    }
    bool AskBeforeDestroying(const QString& text) override {  // yes closes the terminal
        messages_.append(text);
        return answer_;
    }
    QString AskOpenFile(const QString&, const QString&, const QString&) override { return {}; }
    QString AskSaveFile(const QString&, const QString&, const QString&) override { return {}; }
    bool OpenDocument(const QString&) override { return false; }

    QTemporaryDir folder_;
    standin::TUpdateServer server_;
    const standin::TCertificate publisher_ = standin::MakeCertificate();
    QByteArray version_;
    QStringList messages_;
    bool answer_ = true;
    int end_ = 200;  // milliseconds that the terminal gets to close
    bool ended_ = false;
};

TEST_F(UpdateMainTest, EndsSilentlyWhenThereIsNothingNew) {
    server_.SetVersion(" FileName=client1.zip\nMD5=0\n\n");
    Write("update.zip", "left behind by an install that was cut off at its end");
    Run();
    server_.Server().Refuse(true);
    Run();
    EXPECT_EQ(messages_, QStringList());
    EXPECT_TRUE(ended_);
    EXPECT_FALSE(Has("update.zip"));
}

TEST_F(UpdateMainTest, ReplacesARunningTerminalByTheNewOne) {
    const QString terminal = folder_.filePath(Terminal);
    ASSERT_TRUE(QFile::copy(QStringLiteral("/bin/sleep"), terminal));
    QProcess running;
    running.start(terminal, {QStringLiteral("60")});
    ASSERT_TRUE(running.waitForStarted());

    Offer("client2.zip", {{Terminal.toUtf8(), "#!/bin/sh\necho again > started\n", 0100755},
                          {"data\\OLD.txt", "new"},
                          {platform::ToGbk(QStringLiteral("说明.txt")), "text"}});
    answer_ = false;
    // Files of two users whose program is running, and of a third one whose program has ended.
    const QByteArray process = QByteArray::number(running.processId());
    Write("User/ArmedOrders.one.txt", process + "\nGP01\nGP02");
    Write("User/ArmedOrders.two.txt", process + "\nGP03");
    Write("User/ArmedOrders.three.txt", "1\nGP04");
    Run();
    EXPECT_TRUE(messages_.last().endsWith(QStringLiteral("\nGP01\nGP02\nGP03")))
        << messages_.last().toStdString();
    for (const char* list : {"User/ArmedOrders.one.txt", "User/ArmedOrders.two.txt"})
        Write(list, {});
    EXPECT_TRUE(ended_);
    EXPECT_EQ(running.state(), QProcess::Running);
    EXPECT_EQ(Read("Data/old.txt"), "old");
    EXPECT_TRUE(Has("update.zip"));

    answer_ = true;
    messages_.clear();
    Run();
    EXPECT_EQ(messages_, QStringList({QStringLiteral("已经为您准备好程序的最新版本,是否现在进行更新?"),
                                      QStringLiteral("更新完成.")}));
    EXPECT_EQ(running.state(), QProcess::NotRunning);
    EXPECT_TRUE(WaitFor([this] { return Has("started"); }));
    EXPECT_EQ(Read("Data/old.txt"), "new");
    EXPECT_EQ(Read("说明.txt"), "text");
    EXPECT_EQ(Read("latest.txt"), version_ + "\r\n");
    EXPECT_TRUE(Has("update.old.zip"));
    EXPECT_FALSE(Has("update.zip") || Has("update.swap"));
}

TEST_F(UpdateMainTest, LeavesTheTerminalOfAnotherFolderAlone) {
    const QTemporaryDir folder;
    const QString terminal = folder.filePath(Terminal);
    ASSERT_TRUE(QFile::copy(QStringLiteral("/bin/sleep"), terminal));
    QProcess running;
    running.start(terminal, {QStringLiteral("60")});
    ASSERT_TRUE(running.waitForStarted());
    Offer("client2.zip", {{"Data/old.txt", "new"}});
    {
        platform::TInstanceLock held;  // held by that terminal
        ASSERT_EQ(held.Take(), platform::TInstanceLock::EResult::Taken);
        Run();
        EXPECT_EQ(messages_.last(), QStringLiteral("程序正在运行中，请退出后再进行更新！"));
        EXPECT_EQ(Read("Data/old.txt"), "old");
    }
    Run();  // without the lock, the files aren't in use
    EXPECT_EQ(messages_.last(), QStringLiteral("更新完成."));
    EXPECT_FALSE(running.waitForFinished(100));
    running.kill();
    running.waitForFinished();
}

TEST_F(UpdateMainTest, TheTerminalRunsOnUntilAGoodUpdateIsWanted) {
    const QString terminal = folder_.filePath(Terminal);
    ASSERT_TRUE(QFile::copy(QStringLiteral("/bin/sleep"), terminal));
    QProcess running;
    running.start(terminal, {QStringLiteral("60")});
    ASSERT_TRUE(running.waitForStarted());
    const QList<standin::TZipEntry> good{{"Data/old.txt", "new"}};

    Offer("client9.f.zip", good);
    server_.SetArchive("another.zip", "x");
    Run();
    EXPECT_EQ(messages_, QStringList(QStringLiteral("网络异常,请您择时重新下载.")));

    Offer("client9.f.zip", good);
    server_.SetVersion(version_.replace("MD5=", "MD5=0"));
    Run();
    EXPECT_EQ(messages_.last(), QStringLiteral("文件损坏,请重新下载."));

    Offer("client9.f.zip", good);
    server_.SetVersion(version_.left(version_.indexOf("Signature")));
    Run();
    EXPECT_EQ(messages_.last(), QStringLiteral("文件损坏,请重新下载."));

    Offer("client10.f.zip", {{"Data", "a file where a folder is"}});
    Run();
    EXPECT_TRUE(messages_.last().startsWith(QStringLiteral("更新失败，原来的版本没有改变。")));

    Offer("client11.f.zip", good);
    answer_ = false;  // as if the message was closed
    for (int start = 0; start < 2; ++start) {
        messages_.clear();
        Run();
        EXPECT_EQ(messages_, QStringList(QStringLiteral("下载完成,将进行程序更新,请确保原程序已经退出.")));
        EXPECT_TRUE(ended_);
    }
    EXPECT_EQ(running.state(), QProcess::Running);
    EXPECT_FALSE(running.waitForFinished(300));
    running.kill();
    running.waitForFinished();
}

TEST_F(UpdateMainTest, AfterAFailureTheTerminalRunsAgain) {
    // This terminal creates a folder in place of a new file when it closes, so that the update fails. It also
    // shows when it is started again.
    ASSERT_TRUE(
        QFile::copy(QFileInfo(QStringLiteral("/bin/sh")).canonicalFilePath(), folder_.filePath(Terminal)));
    Write("next", "#!/bin/sh\necho again > started\n");
    QProcess running;
    running.setWorkingDirectory(folder_.path());
    running.start(folder_.filePath(Terminal),
                  {QStringLiteral("-c"),
                   QStringLiteral("trap 'mkdir new.txt; chmod +x next; mv -f next %1; exit' TERM; echo; "
                                  "while :; do sleep 0.05; done")
                       .arg(Terminal)});
    ASSERT_TRUE(running.waitForReadyRead());
    Offer("client2.f.zip", {{"Data/old.txt", "new"}, {"new.txt", "new"}});
    end_ = 10000;
    Run();
    EXPECT_TRUE(messages_.last().startsWith(QStringLiteral("更新失败，原来的版本没有改变。")));
    EXPECT_TRUE(WaitFor([this] { return Has("started"); }));
    EXPECT_EQ(Read("Data/old.txt"), "old");
    running.waitForFinished();
}

TEST_F(UpdateMainTest, LeavesTheInstalledVersionAfterABadArchive) {
    const QList<standin::TZipEntry> good{{"Data/old.txt", "new"}};
    Offer("client3.f.zip", good);
    server_.SetVersion(version_.replace("MD5=", "MD5=0"));
    Run();
    EXPECT_EQ(messages_.last(), QStringLiteral("文件损坏,请重新下载."));
    EXPECT_FALSE(Has("update.zip"));

    const QList<standin::TZipEntry> bad[] = {{{"../escaped.txt", "x"}},
                                             {{"..\\escaped.txt", "x"}},
                                             {{"/tmp/updatertest-escaped.txt", "x"}},
                                             {{"C:\\escaped.txt", "x"}},
                                             {{"link", "Data", 0120777}},
                                             {{"Data", "a file where a folder is"}},
                                             {{"Update.swap/journal", "+latest.txt"}}};
    int number = 4;
    for (const QList<standin::TZipEntry>& entries : bad) {
        Offer("client" + QByteArray::number(number++) + ".f.zip", good + entries);
        messages_.clear();
        Run();
        EXPECT_TRUE(messages_.last().startsWith(QStringLiteral("更新失败，原来的版本没有改变。")))
            << entries[0].Name.constData();
    }
    EXPECT_FALSE(ended_);
    EXPECT_EQ(Read("Data/old.txt"), "old");
    EXPECT_EQ(Read("latest.txt"), "FileName=client1.zip\r\nMD5=0\r\n");
    EXPECT_FALSE(Has("../escaped.txt") || Has("link") || Has("update.swap"));
}

}  // namespace
}  // namespace updater
