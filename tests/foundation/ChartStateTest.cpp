#include "foundation/ChartState.h"

#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

using namespace foundation;

TEST(ChartState, ChartViewsSurviveARestart) {
    const QTemporaryDir folder;
    platform::SetAppFolder(folder.path());
    GetChartViewState(39999)->Slots = {1, 2};
    GetChartViewState(39999)->Slots[20] = 0x1234;
    EXPECT_EQ(GetChartViewState(40000), nullptr);
    EXPECT_EQ(GetChartViewState(-1), nullptr);
    ASSERT_TRUE(SaveChartViewTable());
    const QByteArray bytes = platform::ReadWholeFile(folder.filePath(QStringLiteral("User/InitKline.dat")));
    EXPECT_EQ(bytes.size(), 40000 * 42);
    EXPECT_TRUE(bytes.endsWith(QByteArray("\x34\x12", 2)));

    GetChartViewState(39999)->Slots = {};
    LoadChartViewTable();
    EXPECT_EQ(GetChartViewState(39999)->Slots[1], 2);

    platform::SetAppFolder(folder.filePath(QStringLiteral("none")));
    LoadChartViewTable();
    EXPECT_EQ(GetChartViewState(39999)->Slots[1], 0);
    platform::SetAppFolder({});
}

TEST(ChartState, Triangle) {
    EXPECT_TRUE(PtInTriangle(0, 0));
    EXPECT_TRUE(PtInTriangle(0, 19));
    EXPECT_TRUE(PtInTriangle(9, 10));
    EXPECT_FALSE(PtInTriangle(10, 10));
    EXPECT_FALSE(PtInTriangle(20, 0));
    EXPECT_FALSE(PtInTriangle(-1, 5));
    EXPECT_FALSE(PtInTriangle(0, 20));
}
