#include "pages/PricesStatsTexts.h"

#include "datacenter/MarketFixture.h"

using TPricesStatsTextsTest = datacenter::TProgramFolderTest;

TEST_F(TPricesStatsTextsTest, OwnTextsCountAndMissingOnesAreAdded) {
    const QString path = QStringLiteral("User/PricesStatsConst.xml");
    WriteFile(path,
              R"(<?xml version="1.0" encoding="UTF-8"?><Root><configureText TPricesStatsTag="own"/></Root>)");
    EXPECT_EQ(pages::PricesStatsText(QStringLiteral("TPricesStatsTag")), QStringLiteral("own"));
    EXPECT_EQ(pages::PricesStatsText(QStringLiteral("TPricesStatsPaintOpenFlag")),
              QStringLiteral("开平对比"));
    const QByteArray written = platform::ReadWholeFile(platform::AppPath(path));
    EXPECT_TRUE(written.contains("TPricesStatsTag=\"own\"") && written.contains("开平对比"));
}
