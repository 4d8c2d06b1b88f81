#include "updater/Download.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "platform/Paths.h"
#include "standin/UpdateServer.h"

namespace updater {
namespace {

QByteArray Bytes(int size, int seed) {
    QByteArray bytes(size, Qt::Uninitialized);
    for (int at = 0; at < size; ++at)
        bytes[at] = char(at * 31 + at / 251 + seed);
    return bytes;
}

class DownloadTest : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(server_.Server().Listen());
        server_.SetArchive("client.zip", archive_);
    }

    TDownload Run(const QString& name = QStringLiteral("client.zip")) {
        return TRangedDownload(QStringLiteral("127.0.0.1"), server_.Server().GetPort(), name, path_)
            .Run(stop_, [](qint64, qint64) {});
    }
    QByteArray Held() const { return platform::ReadWholeFile(path_); }
    void Fail(standin::TFault fault, int count) { server_.Server().SetFault(fault, "/client.zip", count); }

    const QByteArray archive_ = Bytes(100000, 0);
    QTemporaryDir folder_;
    const QString path_ = folder_.filePath(QStringLiteral("update.zip"));
    standin::TUpdateServer server_;
    platform::TCancelFlag stop_ = false;
};

using EFault = standin::TFault::EKind;

TEST_F(DownloadTest, GoesOnWhereAnEarlierRunStopped) {
    Fail({EFault::Close}, 11);
    EXPECT_EQ(Run().End, TDownload::EEnd::Failed);  // nothing was downloaded
    Fail({EFault::Close}, 10);
    TDownload done = Run();
    EXPECT_EQ(done.End, TDownload::EEnd::Complete);
    EXPECT_EQ(done.Held, 100000);
    EXPECT_EQ(Held(), archive_);

    server_.Server().ForgetRequests();
    QFile(path_).resize(81920);
    EXPECT_EQ(Run().End, TDownload::EEnd::Complete);
    EXPECT_EQ(Held(), archive_);
    ASSERT_EQ(server_.Server().GetRequests().size(), 2);
    EXPECT_TRUE(server_.Server().GetRequests()[0].contains("Range: bytes=81920-122880\r\n"));
    EXPECT_TRUE(server_.Server().GetRequests()[1].contains("Range: bytes=100000-140960\r\n"));

    stop_ = true;
    EXPECT_EQ(Run().End, TDownload::EEnd::Paused);
}

TEST_F(DownloadTest, TakesNoPieceThatDoesNotFit) {
    Fail({EFault::Cut, 3000}, 3);  // ends in the middle of the answer
    EXPECT_EQ(Run().End, TDownload::EEnd::Complete);
    EXPECT_EQ(Held(), archive_);

    QFile(path_).resize(40960);
    server_.IgnoreRanges(true);  // sends the whole archive each time, without naming a range
    EXPECT_EQ(Run().End, TDownload::EEnd::Failed);
    EXPECT_EQ(Held(), archive_.first(40960));
}

TEST_F(DownloadTest, DropsThePartOfAnotherArchive) {
    EXPECT_EQ(Run().End, TDownload::EEnd::Complete);
    const QByteArray next = Bytes(130000, 7);
    server_.SetArchive("client2.zip", next);
    EXPECT_EQ(Run(QStringLiteral("client2.zip")).End, TDownload::EEnd::Complete);
    EXPECT_EQ(Held(), next);
}

TEST_F(DownloadTest, StopsAtAFullDisk) {
    ASSERT_TRUE(platform::WriteFileSafely(path_ + QStringLiteral(".name"), "client.zip"));
    ASSERT_TRUE(QFile::link(QStringLiteral("/dev/full"), path_));
    const TDownload download = Run();
    EXPECT_EQ(download.End, TDownload::EEnd::Failed);
    EXPECT_FALSE(download.Error.isEmpty());
    EXPECT_EQ(server_.Server().GetRequests().size(), 1);
}

}  // namespace
}  // namespace updater
