#include <gtest/gtest.h>

#include <QTest>

#include "support/LivePages.h"
#include "views/ox/OXPanel.h"
#include "views/prices/DayStats.h"
#include "views/RegisterPages.h"
#include "views/years/MuchyearPanel.h"

namespace views {
namespace {

constexpr foundation::TSec1900 Tuesday = 3918622500;  // 2024-03-05 10:15
constexpr foundation::TSec1900 Midnight = Tuesday - Tuesday % 86400 + 86400;

class ViewPagesTest : public datacenter::TProgramFolderTest {
protected:
    void SetUp() override { ASSERT_TRUE(Live.Connect(Tuesday)); }

    const datacenter::TQuoteCode Code{1, QStringLiteral("cu03")};
    TLivePages Live;
};

/// Passes data to a feed as pages do.
struct TStatsPage : pages::TPageComponent {
    TStatsPage(datacenter::TMarketServices& services, const datacenter::TQuoteCode& code)
        : Stats(services), Code(code) {}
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
        EXPECT_EQ(row.BidSide + row.AskSide, row.Volume);
    }
    EXPECT_EQ(sum, page.Stats.TotalVolume());
}

// The rows start again at midnight, even if the market is open then.
TEST_F(ViewPagesTest, RowsBeginAnewAtMidnight) {
    const datacenter::TQuoteCode night{3, QStringLiteral("cj05")};
    Live.Exchange.setNow(Midnight - 120);
    TStatsPage page(Live.Market.Services(), night);
    Live.Add(page);
    ASSERT_TRUE(Live.Subscribe());
    page.Stats.Load(night);
    const auto volume = [&] { return Live.Market.Services().Prices.GetQuoteRecord(night)->Volume; };
    ASSERT_TRUE(
        WaitFor([&] { return page.Stats.TotalVolume() > 0 && page.Stats.TotalVolume() == volume(); }));
    const quint32 before = volume();
    for (int i = 0; i < 24; ++i)
        Live.Exchange.advance(10);
    EXPECT_TRUE(WaitFor([&] { return volume() < before && page.Stats.TotalVolume() == volume(); }));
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

// The points have to be in the right order for every source, both live and when older ones are loaded.
TEST_F(ViewPagesTest, PointsWalkBackAndFollow) {
    // Its Monday begins in the night to Saturday.
    const datacenter::TQuoteCode night{3, QStringLiteral("cj05")};
    for (const EOXSource source : {EOXSource::Ticks, EOXSource::Minutes, EOXSource::Bars}) {
        SCOPED_TRACE(int(source));
        // Never deleted here, as the exchange keeps a pointer to it.
        auto* page = new TPointsPage(Live.Market.Services(), night);
        Live.Add(*page);
        ASSERT_TRUE(Live.Subscribe());
        page->Feed.Load(night, source);
        ASSERT_TRUE(WaitFor([&] { return !page->Feed.IsLoading(); }));
        const foundation::TSec1900 first = page->Feed.Points().front().Time;
        const bool hasOlder = page->Feed.HasOlder();
        for (int i = 0; i < 2 && page->Feed.HasOlder(); ++i) {
            page->Feed.LoadOlder();
            ASSERT_TRUE(WaitFor([&] { return !page->Feed.IsLoading(); }));
        }
        EXPECT_EQ(page->Feed.Points().front().Time < first, hasOlder);
        const auto isSaturday = [](const TOXPoint& point) { return foundation::DayOfWeek(point.Time) == 6; };
        EXPECT_TRUE(std::ranges::any_of(page->Feed.Points(), isSaturday));

        const std::vector<TOXPoint> before = page->Feed.Points();
        page->Feed.Load(night, source);  // as after every change of the page
        ASSERT_TRUE(WaitFor([&] { return !page->Feed.IsLoading(); }));
        EXPECT_EQ(page->Feed.Points().size(), before.size());
        EXPECT_EQ(page->Feed.Points().front().Time, before.front().Time);

        const foundation::TSec1900 newest = page->Feed.Points().back().Time;
        Live.Exchange.advance(source == EOXSource::Bars ? 3600 : 120);
        ASSERT_TRUE(WaitFor([&] { return page->Feed.Points().back().Time > newest; }));
        EXPECT_TRUE(std::ranges::is_sorted(page->Feed.Points(), {}, &TOXPoint::Time));
    }
}

// A day that has just ended must not be loaded again.
TEST_F(ViewPagesTest, PointsGoOnIntoTheNextDay) {
    TPointsPage page(Live.Market.Services(), Code);
    Live.Add(page);
    ASSERT_TRUE(Live.Subscribe());
    page.Feed.Load(Code, EOXSource::Minutes);
    ASSERT_TRUE(WaitFor([&] { return !page.Feed.IsLoading(); }));
    Live.Exchange.setNow(Live.Exchange.now() + 86400);
    Live.Exchange.advance(60);
    ASSERT_TRUE(WaitFor([&] { return page.Feed.Points().back().Time > Midnight && !page.Feed.IsLoading(); }));
    page.Feed.LoadOlder();
    ASSERT_TRUE(WaitFor([&] { return !page.Feed.IsLoading(); }));
    EXPECT_LT(page.Feed.Points().front().Time, Midnight);
    EXPECT_TRUE(std::ranges::is_sorted(page.Feed.Points(), std::less_equal<>(), &TOXPoint::Time));
}

// Zoom and box size are stored for each code.
TEST_F(ViewPagesTest, AnotherCodeHasItsOwnBoxes) {
    WriteFile(QStringLiteral("NewPages_Css/default/ox.xml"), "<Root><OXGraphic/></Root>");
    const datacenter::TCodeHandler& codes = Live.Market.Services().Codes;
    const TOXScale chosen{.Point = 3, .PriceCell = 70, .VisCount = 33, .Range = std::pair(10., 20.)};
    SaveScale(codes, Code, EOXSource::Bars, chosen, false);
    TOXScale kept = LoadScale(codes, Code, EOXSource::Bars);
    EXPECT_EQ(kept.PriceCell, 70);
    EXPECT_FALSE(kept.Range);
    SaveScale(codes, Code, EOXSource::Bars, chosen, true);
    const TOXScale other = LoadScale(codes, {1, QStringLiteral("cu04")}, EOXSource::Bars);
    EXPECT_EQ(other, (TOXScale{.Point = 3, .Range = chosen.Range}));
    SaveScale(codes, {1, QStringLiteral("cu04")}, EOXSource::Bars, {.PriceCell = 20, .Range = {}}, false);
    EXPECT_EQ(LoadScale(codes, Code, EOXSource::Bars).PriceCell, 70);
    EXPECT_EQ(LoadScale(codes, {1, QStringLiteral("cu04")}, EOXSource::Bars).PriceCell, 20);
    EXPECT_EQ(LoadScale(codes, Code, EOXSource::Ticks, chosen),
              (TOXScale{.Point = 3, .Range = {}}));  // nothing was saved for this code
}

TEST_F(ViewPagesTest, PagesKeepWhatTheUserChose) {
    pages::TPageRegistry registry;
    RegisterPages(registry);
    const struct {
        const char *Page, *Settings;
    } cases[] = {
        {"TOXPanel",
         "<OXGraphic Code='0001cu03' Style='x' BackColor='1' GridTag='1' UpIsO='FALSE' Source='1' Point='4' "
         "PriceCell='30' VisCount='33' min='40000' max='60000' LabelsOnRight='FALSE'/>"},
        {"TMuchyearPanel", "<muchyears Code='0001cu03' All365='FALSE' Year='2023' HiddenYears='2022,2021'/>"},
        {"TPricesStats", "<TPricesStats ShowLongShort='TRUE'/>"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.Page);
        auto* widget = registry.Find(QLatin1String(one.Page))->Create(nullptr, Live.Market.Services());
        auto& page = dynamic_cast<pages::IPageComponent&>(*widget);
        QDomDocument settings, saved;
        settings.setContent("<Root>" + QByteArray(one.Settings) + "</Root>");
        saved.setContent("<Root><" + QByteArray(one.Page) + "/></Root>");
        const bool isInner = QByteArray(one.Page) == "TPricesStats";
        const QDomElement chosen = settings.documentElement().firstChildElement();
        page.LoadSettings(isInner ? settings.documentElement() : chosen);
        page.SetStyle(QStringLiteral("x"));
        page.SetCode(Code);
        page.SaveSettings(isInner ? saved.documentElement() : saved.documentElement().firstChildElement());
        const QDomNamedNodeMap attributes = chosen.attributes();
        for (int i = 0; i < attributes.size(); ++i) {
            const QString name = attributes.item(i).nodeName();
            EXPECT_EQ(saved.documentElement().firstChildElement().attribute(name),
                      attributes.item(i).nodeValue())
                << name.toStdString();
        }
        delete widget;
    }
}

QSet<QRgb> Colors(QWidget& widget, int top = 60) {
    const QImage picture = widget.grab().toImage();
    QSet<QRgb> found;
    for (int x = 0; x < picture.width(); ++x)
        for (int y = top; y < picture.height(); ++y)
            found += picture.pixel(x, y);
    return found;
}

// Before the first trade, the chart shows the previous day.
TEST_F(ViewPagesTest, PointsBeginBeforeAnEmptyDay) {
    Live.Exchange.setNow(Midnight + 8 * 3600);
    TOXPanel page(Live.Market.Services(), nullptr);
    Live.Add(page);
    page.resize(300, 200);
    page.SetSource(EOXSource::Ticks);
    page.SetCode(Code);
    ASSERT_TRUE(Live.Subscribe());
    EXPECT_TRUE(WaitFor([&] { return Colors(page).contains(QColor(Qt::red).rgb()); }));
}

// With a price range that was saved for another code, the chart would be empty.
TEST_F(ViewPagesTest, PointsAreSeenWhateverRangeWasSaved) {
    WriteFile(QStringLiteral("NewPages_Css/default/ox.xml"), "<Root><OXGraphic/></Root>");
    const TOXScale chosen{.PriceCell = 1, .Range = std::pair(10., 20.)};
    SaveScale(Live.Market.Services().Codes, {1, QStringLiteral("cu04")}, EOXSource::Bars, chosen, true);
    TOXPanel page(Live.Market.Services(), nullptr);
    Live.Add(page);
    page.resize(300, 200);
    page.SetCode(Code);
    ASSERT_TRUE(Live.Subscribe());
    EXPECT_TRUE(WaitFor([&] { return Colors(page).contains(QColor(Qt::green).rgb()); }));

    const auto scale = [&] {
        QDomDocument saved;
        saved.appendChild(saved.createElement(QStringLiteral("OXGraphic")));
        page.SaveSettings(saved.documentElement());
        TOXScale found;
        found.Read(saved.documentElement());
        return found;
    };
    const TOXScale before = scale();
    EXPECT_GT(before.PriceCell, 0);
    page.SetSource(EOXSource::Minutes);
    EXPECT_EQ(scale(), before);
}

// The exchange may leave out a code for a while, and the page be opened meanwhile.
TEST_F(ViewPagesTest, PointsReturnWithTheirCode) {
    TOXPanel page(Live.Market.Services(), nullptr);
    Live.Add(page);
    page.resize(300, 200);
    page.SetCode(Code);
    ASSERT_TRUE(Live.Subscribe());
    const auto hasChart = [&] { return Colors(page).contains(QColor(Qt::green).rgb()); };
    ASSERT_TRUE(WaitFor(hasChart));
    std::vector<standin::TInstrument> all;
    Live.Exchange.changeCodes([&](auto& list) {
        all = list;
        std::erase_if(list, [&](const auto& item) { return item.Record.NumericCode == Code.Code; });
    });
    ASSERT_TRUE(WaitFor([&] { return !Live.Market.Services().Codes.IsValidCode(Code); }));
    page.SetCode(Code);
    EXPECT_FALSE(hasChart());
    Live.Exchange.changeCodes([&](auto& list) { list = all; });
    EXPECT_TRUE(WaitFor(hasChart));
}

// The values next to the chart have to be those of this code, on the day under the mouse.
TEST_F(ViewPagesTest, YearsShowOnlyTheirOwnDay) {
    TMuchyearPanel page(Live.Market.Services(), nullptr);
    QDomDocument settings;
    settings.setContent(QByteArrayLiteral(
        "<muchyears><Dispmouse><Item xmlns='Default'><Row Name='a' Value='Close'/></Item></Dispmouse>"
        "</muchyears>"));
    page.LoadSettings(settings.documentElement());
    Live.Add(page);
    page.resize(800, 400);
    page.show();
    page.SetActive(true);
    page.SetCode(Code);
    ASSERT_TRUE(Live.Subscribe());
    // The names of the months appear when the years are loaded.
    ASSERT_TRUE(WaitFor([&] { return Colors(page, 375).size() > 3; }));
    const auto* board = page.findChild<QWidget*>();
    QTest::mouseClick(&page, Qt::LeftButton, {}, {790, 200});  // to the right of the year's last day
    EXPECT_FALSE(board->isVisible());
    QTest::mouseMove(&page, {180, 200});
    EXPECT_TRUE(board->isVisible());
    page.SetCode({1, QStringLiteral("cu04")});
    EXPECT_FALSE(board->isVisible());
}

// Every page has to show its code and some content, even in a small cell.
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
        EXPECT_TRUE(WaitFor([&] { return Colors(*widget).size() > 3; }));
        widget->resize(20, 10);  // too small for any content
        widget->grab();
    }
}

}  // namespace
}  // namespace views
