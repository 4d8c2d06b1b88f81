#include "intraday/PageFixture.h"

#include "platform/Gbk.h"

#include <QTest>

namespace intraday {
namespace {

class TickPanelTest : public TChartPageTest {
protected:
    static int Count(TTickPanel2& page) { return page.Graphic().Chart.ValueCount(); }
    static bool Fills(TTickPanel2& page, int count) {
        return WaitFor([&] { return Count(page) == count; }, 3000);
    }
};

TEST_F(TickPanelTest, GrowsWithTheTrades) {
    Connect(Tuesday + 10 * 3600);
    TTickPanel2& page = OpenTicks("1|cu03");
    ASSERT_TRUE(Fills(page, 361));
    for (int i = 0; i < 3; ++i) {
        live_->Exchange.advance(10);
        ASSERT_TRUE(Fills(page, 362 + i)) << Count(page);
    }
    TTickPanel2& fresh = OpenTicks("1|cu03");
    ASSERT_TRUE(Fills(fresh, 364));
    const auto records = page.Graphic().Chart.Main.Minutes.Records();
    const auto expected = fresh.Graphic().Chart.Main.Minutes.Records();
    EXPECT_TRUE(std::equal(records.begin(), records.end(), expected.begin(), expected.end()));
    EXPECT_EQ(records.back().Last, live_->Market.Services().Prices.GetQuoteRecord(page.GetCode())->Last);
}

TEST_F(TickPanelTest, AMondayBeginsBeforeTheWeekend) {
    Connect(Monday + 9 * 3600);
    TTickPanel2& page = OpenTicks("3|cj05");
    EXPECT_TRUE(Fills(page, 150 * 6 + 1)) << Count(page);
    quint32 volume = 0;
    for (const TDailyCARecord& trade : page.Graphic().Chart.Main.Minutes.Records())
        volume += trade.Volume;
    EXPECT_EQ(volume, live_->Market.Services().Prices.GetQuoteRecord(page.GetCode())->Volume);
}

TEST_F(TickPanelTest, KeysZoomAndMoveTheCrosshair) {
    Connect(Tuesday + 10 * 3600);
    TTickPanel2& page = OpenTicks("1|cu03");
    ASSERT_TRUE(Fills(page, 361));
    page.grab();
    const TTickChart& chart = page.Graphic().Chart;
    const int first = chart.Window().First;
    EXPECT_GE(first, 171);
    QTest::keyClick(&page.Graphic(), Qt::Key_Up);
    EXPECT_GT(chart.Window().First, first);
    for (int i = 0; i < 60; ++i)
        QTest::keyClick(&page.Graphic(), Qt::Key_Down);
    EXPECT_EQ(chart.Window().First, 0);
    QTest::keyClick(&page.Graphic(), Qt::Key_Left);
    EXPECT_EQ(chart.CursorSlot(), 360) << "the newest trade";
    QTest::keyClick(&page.Graphic(), Qt::Key_Left);
    EXPECT_EQ(chart.CursorSlot(), 359);
    QTest::keyClick(&page.Graphic(), Qt::Key_Escape);
    EXPECT_LT(chart.Cursor.x(), 0) << "no mouse is there";
}

TEST_F(TickPanelTest, AllTickChartsDrawTheSamePrice) {
    Connect(Tuesday + 10 * 3600);
    TTickPanel2* const pages[] = {&OpenTicks("1|cu03"), &OpenTicks("1|cu04")};
    for (const auto& [price, name] : {std::pair(ETickPrice::Bid, "买价"), {ETickPrice::Last, "成交价"}}) {
        pages[0]->ShowPrice(price);
        for (TTickPanel2* page : pages) {
            QStringList shown;
            for (const auto& series : page->Graphic().Chart.PricePane()->Series)
                if (series->Visible) shown += series->Name;
            EXPECT_EQ(shown, QStringList(QString::fromUtf8(name)));
            EXPECT_EQ(page->Graphic().Chart.Main.Title.contains(QStringLiteral("买价")),
                      price == ETickPrice::Bid);
        }
    }
}

TEST_F(TickPanelTest, TheHeightsOfThePanesAreKept) {
    Connect(Tuesday + 10 * 3600);
    TTickPanel2 &page = OpenTicks("1|cu03"), &next = OpenTicks("1|cu03");
    page.Graphic().Chart.PricePane()->HeightPercent = 55.5;
    QDomDocument document;
    QDomElement node = document.createElement(QStringLiteral("Settings"));
    page.SaveSettings(node);
    next.LoadSettings(node);
    EXPECT_EQ(next.Graphic().Chart.PricePane()->HeightPercent, 55.5);
}

TEST_F(TickPanelTest, ThereIsALowerPaneWhateverItsFileNames) {
    Connect(Tuesday + 10 * 3600);
    for (const auto& [first, shown] : {std::pair("相对强弱指标", "相对强弱指标"), {"布林线", "成交走势"}}) {
        WriteFile(QStringLiteral("User/TickZbConfig.ini"),
                  platform::ToGbk(QStringLiteral("firstshow=") + QString::fromUtf8(first)));
        const TDailySubGraphic* pane = OpenTicks("1|cu03").Graphic().Chart.LowerPane();
        ASSERT_TRUE(pane);
        EXPECT_EQ(pane->Caption, QString::fromUtf8(shown));
    }
}

}  // namespace
}  // namespace intraday
