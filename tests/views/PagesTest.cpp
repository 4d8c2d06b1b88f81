#include <gtest/gtest.h>

#include "support/LivePages.h"
#include "views/ox/PointFeed.h"
#include "views/prices/DayStats.h"
#include "views/RegisterPages.h"

namespace views {
namespace {

constexpr foundation::TSec1900 Tuesday = 3918622500;  // 2024-03-05 10:15

class ViewPagesTest : public datacenter::TProgramFolderTest {
protected:
    void SetUp() override { ASSERT_TRUE(Live.Connect(Tuesday)); }

    const datacenter::TQuoteCode Code{1, QStringLiteral("cu03")};
    TLivePages Live;
};

/// Hands a feed what pages get.
struct TStatsPage : pages::TPageComponent {
    TStatsPage(datacenter::TMarketServices& services, const datacenter::TQuoteCode& code)
        : Stats(services, 1), Code(code) {}
    QList<datacenter::TQuoteCode> GetCodes() override { return {Code}; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override { Stats.TakeQuote(change); }
    void OnQuotesUpdated() override { Stats.QuotesUpdated(); }
    void OnHisData(const datacenter::THisEventParam& answer) override { Stats.TakeHistory(answer); }

    TDayStats Stats;
    datacenter::TQuoteCode Code;
};

TEST_F(ViewPagesTest, RowsAddUpToTheDaysVolume) {
    TStatsPage page(Live.Market.Services(), Code);
    Live.Add(page);
    ASSERT_TRUE(Live.Subscribe());
    page.Stats.Load(Code);
    const auto volume = [&] { return Live.Market.Services().Prices.GetQuoteRecord(Code)->Volume; };
    ASSERT_TRUE(WaitFor([&] { return page.Stats.TotalVolume() == volume(); }));
    const quint32 before = volume();
    Live.Exchange.advance(60);
    ASSERT_TRUE(WaitFor([&] { return volume() > before && page.Stats.TotalVolume() == volume(); }));
    qint64 sum = 0;
    qint32 last = std::numeric_limits<qint32>::max();
    for (const datacenter::TPriceStatRow& row : page.Stats.Rows()) {
        EXPECT_LT(row.Price, last);
        last = row.Price;
        sum += row.Volume;
        EXPECT_LE(row.BidSide + row.AskSide, row.Volume);
    }
    EXPECT_EQ(sum, page.Stats.TotalVolume());
}

struct TPointsPage : pages::TPageComponent {
    TPointsPage(datacenter::TMarketServices& services, const datacenter::TQuoteCode& code)
        : Feed(services), Code(code) {}
    QList<datacenter::TQuoteCode> GetCodes() override { return {Code}; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override { Feed.TakeQuote(change); }
    void OnQuotesUpdated() override { Feed.QuotesUpdated(); }
    void OnHisData(const datacenter::THisEventParam& answer) override { Feed.TakeHistory(answer); }

    TPointFeed Feed;
    datacenter::TQuoteCode Code;
};

// Points come in their order, from whatever source, live and further back.
TEST_F(ViewPagesTest, PointsWalkBackAndFollow) {
    for (const EOXSource source : {EOXSource::Ticks, EOXSource::Minutes, EOXSource::Bars}) {
        SCOPED_TRACE(int(source));
        auto* page = new TPointsPage(Live.Market.Services(), Code);  // the exchange keeps a pointer
        Live.Add(*page);
        ASSERT_TRUE(Live.Subscribe());
        page->Feed.Load(Code, source);
        ASSERT_TRUE(WaitFor([&] { return !page->Feed.IsLoading(); }));
        const foundation::TSec1900 first = page->Feed.Points().front().Time;
        const bool hasOlder = page->Feed.HasOlder();
        for (int i = 0; i < 2 && page->Feed.HasOlder(); ++i) {
            page->Feed.LoadOlder();
            ASSERT_TRUE(WaitFor([&] { return !page->Feed.IsLoading(); }));
        }
        EXPECT_EQ(page->Feed.Points().front().Time < first, hasOlder);
        const foundation::TSec1900 newest = page->Feed.Points().back().Time;
        Live.Exchange.advance(source == EOXSource::Bars ? 3600 : 120);
        ASSERT_TRUE(WaitFor([&] { return page->Feed.Points().back().Time > newest; }));
        EXPECT_TRUE(std::ranges::is_sorted(page->Feed.Points(), {}, &TOXPoint::Time));
    }
}

// Every page shows its code, in a small cell too, and is not empty.
TEST_F(ViewPagesTest, PagesPaint) {
    pages::TPageRegistry registry;
    RegisterPages(registry);
    for (const QString& name : registry.Names()) {
        SCOPED_TRACE(name.toStdString());
        auto* widget = registry.Find(name)->Create(nullptr, Live.Market.Services());
        auto& page = dynamic_cast<pages::IPageComponent&>(*widget);
        page.LoadSettings({});
        Live.Add(page);
        widget->resize(300, 200);
        widget->show();
        page.SetCode(Code);
        ASSERT_TRUE(Live.Subscribe());
        const auto colors = [&] {
            const QImage picture = widget->grab().toImage();
            QSet<QRgb> found;
            for (int x = 0; x < picture.width(); ++x)
                for (int y = 60; y < picture.height(); ++y)
                    found += picture.pixel(x, y);
            return found.size();
        };
        EXPECT_TRUE(WaitFor([&] { return colors() > 3; }));
        widget->resize(20, 10);  // nothing fits, nothing breaks
        widget->grab();
    }
}

}  // namespace
}  // namespace views
