#include "quotetable/PageFixture.h"

using namespace datacenter;

namespace quotetable {
namespace {

class PriceGroupTest : public TQuotePageTest {
protected:
    TMarketInfo& Sector(const QString& name, const char* codes) {
        TMarketInfo& sector = *Model().Markets().AddSector(name);
        for (const QString& code : QString::fromLatin1(codes).split(u' '))
            sector.Codes.push_back({{1, code}, 0});
        return sector;
    }
    TPriceGlobalData& Model() {
        if (!model_) model_ = TPriceGlobalData::Share(Services());
        return *model_;
    }
    /// The codes of a sector, as a new start of the program reads them.
    std::string CodesInFile(const QString& sector) {
        TMarketInfo market;
        const QString file = Path(QStringLiteral("User/market/Custom/%1.BK2").arg(sector));
        return ReadMarketFile(platform::ReadWholeFile(file), file, market).Ok ? Texts(market.Codes) : "none";
    }
    ~PriceGroupTest() override { pages_.clear(); }

    std::shared_ptr<TPriceGlobalData> model_;
};

TEST_F(PriceGroupTest, TwoTablesKeepTheirSectorsApart) {
    Sector(QStringLiteral("甲"), "c01 c02 c03");
    Sector(QStringLiteral("乙"), "c11 c12 c13");
    Sector(QStringLiteral("丙"), "c21");
    TZorvanPriceManager& a = Open(QStringLiteral("甲"));
    TZorvanPriceManager& b = Open(QStringLiteral("乙"));
    TZorvanPriceManager& again = Open(QStringLiteral("甲"));
    Open(QStringLiteral("丙"));

    const auto reload = [&](int codes) {
        LoadNumberedCodes(codes);
        for (auto& page : pages_)
            page->ReloadMarkets();
        Settle();
    };
    a.Grid().InsertCode(Code(1, "c05"), 2);
    b.Grid().DeleteRow(1);
    reload(45);
    EXPECT_EQ(Rows(a.Grid()), "c01 c05 c02 c03");
    EXPECT_EQ(Rows(again.Grid()), "c01 c05 c02 c03");
    EXPECT_EQ(Rows(b.Grid()), "c12 c13");

    ASSERT_TRUE(Model().DeleteUserSector(Model().Markets().FindMarketByName(QStringLiteral("丙"))->Handle));
    Settle();
    a.Grid().SetRow(1);
    a.Grid().MoveRowDown();
    b.Grid().InsertCode(Code(1, "c44"), 0);
    Settle();
    reload(12);  // a code table without c12 and later codes
    EXPECT_EQ(Rows(a.Grid()), "c05 c01 c02 c03");
    EXPECT_EQ(Rows(again.Grid()), "c05 c01 c02 c03");
    EXPECT_EQ(Rows(b.Grid()), "");
    b.Grid().InsertCode(Code(1, "c00"), 1);
    Model().SaveModified();
    EXPECT_EQ(CodesInFile(QStringLiteral("甲")), "c05 c01 c02 c03");
    EXPECT_EQ(CodesInFile(QStringLiteral("乙")), "c12 c13 c44 c00") << "missing codes may return";
    EXPECT_EQ(CodesInFile(QStringLiteral("丙")), "none");
}

TEST_F(PriceGroupTest, SettingsComeBack) {
    Sector(QStringLiteral("甲"), "c01 c02 c03 c04");
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    page.SetAutoScroll({true, TAutoScroll::ByPage, 3, 5000});
    page.SetMarketTitleVisible(true);
    page.SetTotalsRowVisible(true);
    page.Grid().SetTimeZone(QStringLiteral("当地时间"));
    page.Grid().SetRow(3);
    page.Grid().ZoomFont(true);
    Settle();
    const int height = page.Grid().DefaultRowHeight();
    page.Grid().SetColWidth(1, 123);
    Settle();
    QDomElement node = Node({});
    page.SaveSettings(node);
    pages_.clear();
    model_.reset();

    auto next = std::make_unique<TZorvanPriceManager>(Services());
    next->LoadSettings(node);
    TZorvanPriceManager& opened = Show(std::move(next));
    EXPECT_EQ(Rows(opened.Grid()), "c01 c02 c03 c04");
    EXPECT_EQ(opened.GetCode(), Code(1, "c03").Code);
    EXPECT_EQ(opened.Grid().DefaultRowHeight(), height);
    EXPECT_EQ(opened.Grid().ColWidth(1), 123);
    EXPECT_EQ(opened.Grid().GetTimeZone(), QStringLiteral("当地时间"));
    EXPECT_EQ(opened.GetAutoScroll().Interval, 5000);
    EXPECT_TRUE(opened.GetAutoScroll().Enabled);
    EXPECT_TRUE(opened.IsMarketTitleVisible());
    EXPECT_TRUE(opened.IsTotalsRowVisible());
    EXPECT_EQ(opened.GetVisibleMarketsText(), QStringLiteral("自选,套利,沪市=1,甲"));

    // All pages share the conversion of units, so one that opens later doesn't bring back its old setting.
    opened.Model().PriceUnits.Enabled = false;
    Open(QStringLiteral("甲"));
    EXPECT_FALSE(opened.Model().PriceUnits.Enabled);
}

TEST_F(PriceGroupTest, AStyleLeavesTheUsersOwnChangesAlone) {
    const auto style = [this](const char* name, int background) {
        WriteFile((QByteArray("NewPages_Css/") + name + "/商品报价.xml").constData(),
                  QStringLiteral("<Style><Panel><TZorvanPriceManager>"
                                 "<PriceGrid BackGroundColor='%1' TimeZone='北京时间'/>"
                                 "</TZorvanPriceManager></Panel></Style>")
                      .arg(background));
    };
    style("2013风格", 0x101010);
    style("经典风格", 0xFFFFFF);
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"));
    page.SetStyle(QStringLiteral("2013风格"));
    EXPECT_EQ(page.Grid().Color(), QColor(0x10, 0x10, 0x10));
    EXPECT_TRUE(page.IsNewStyle());
    page.Grid().ChangeOptions([](auto& options) {
        options.BackGroundColor = Qt::blue;
        options.FixedColor = Qt::darkGreen;
    });
    page.Grid().SetTimeZone(QStringLiteral("当地时间"));
    QDomElement node = Node({});
    page.SaveSettings(node);
    EXPECT_EQ(page.Grid().FixedColor(), QColor(Qt::darkGreen));

    TZorvanPriceManager next(Services());
    next.LoadSettings(node);
    next.SetStyle(QStringLiteral("2013风格"));
    EXPECT_EQ(next.Grid().Color(), QColor(Qt::blue));
    EXPECT_EQ(next.Grid().FixedColor(), QColor(Qt::darkGreen));
    next.SetStyle(QStringLiteral("经典风格"));
    EXPECT_EQ(next.Grid().Color(), QColor(Qt::white));
    EXPECT_EQ(next.Grid().GetTimeZone(), QStringLiteral("当地时间"));
    EXPECT_FALSE(next.IsNewStyle());
    EXPECT_EQ(next.GetCurrentMarket().Id, 1);
    next.SetStyle(QStringLiteral("没有"));
    EXPECT_EQ(next.GetStyleFile(), QString());
    EXPECT_EQ(next.Grid().Color(), QColor(Qt::white));
}

// Pages may open before the code tables have arrived.
TEST_F(PriceGroupTest, WaitsForItsMarket) {
    Sector(QStringLiteral("甲"), "c01 c02");
    Model().SaveModified();
    model_.reset();
    const QByteArray markets = ReadFile(QStringLiteral("MarInfo.xml"));
    QFile::remove(Path(QStringLiteral("MarInfo.xml")));
    marketData_ = std::make_unique<TMarketData>();
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1,甲").section(u',', 0, 0));
    EXPECT_EQ(page.MarketTabs().GetTabs().Count(), 3);
    Services().Markets.SetDocument(markets);
    LoadNumberedCodes(40);
    page.ReloadMarkets();
    Settle();
    EXPECT_EQ(page.MarketTabs().GetTabIndex(), 2);
    EXPECT_EQ(page.Grid().CodeCount(), 40);
}

TEST_F(PriceGroupTest, OnlyTheTableInUseTakesACode) {
    TZorvanPriceManager& first = Open(QStringLiteral("沪市=1"));
    TZorvanPriceManager& second = Open(QStringLiteral("自选"));
    second.MakeActiveViewer();
    for (TZorvanPriceManager* page : {&first, &second}) {
        page->SetCode(Code(1, "c07").Code);  // this code is chosen already
        page->TakeTypedCode(Code(1, "c07").Code);
        page->TakeTypedCode(Code(1, "none").Code);
    }
    EXPECT_EQ(first.GetCode(), Code(1, "c00").Code);
    EXPECT_EQ(second.GetCode(), Code(1, "c07").Code);
    EXPECT_EQ(Texts(Model().Markets().GetMarkets().front()->Codes), "c07");
    EXPECT_EQ(second.GetGridCodes().size(), 1);

    // A refresh, or a page that is shown again, sets the current code again. It must not be added to a sector
    // then.
    second.Grid().DeleteRow(1);
    second.SetCode(Code(1, "c07").Code);
    second.SetActive(true);
    second.SetCode(Code(1, "c08").Code);
    EXPECT_EQ(second.GetGridCodes().size(), 0);

    second.OpenMarket({QStringLiteral("套利"), ArbitrageSector});
    second.TakeTypedCode(Code(1, "c08").Code);
    EXPECT_EQ(second.GetGridCodes().size(), 0) << "no spread";
}

TEST_F(PriceGroupTest, ShowsAMarketThatAnotherPageNames) {
    Sector(QStringLiteral("甲"), "c01 c02");
    TZorvanPriceManager& page = Open(QStringLiteral("自选"));
    page.ShowMarket(1, QStringLiteral("锌"));
    Settle();
    EXPECT_EQ(page.Grid().CodeCount(), 10);
    EXPECT_EQ(page.CategoryBox().text(), QStringLiteral("[锌]"));
    page.ShowMarket(CommonSector, QStringLiteral("x/甲.BK2"));
    EXPECT_EQ(Rows(page.Grid()), "c01 c02");
    page.ShowMarket(CommonSector, QStringLiteral("无"));
    EXPECT_EQ(Rows(page.Grid()), "c01 c02");
    EXPECT_EQ(page.GetVisibleMarketsText(), QStringLiteral("自选,套利,沪市=1,甲"));
}

TEST_F(PriceGroupTest, MarketTabsAreDraggedButTheFirstTwo) {
    Sector(QStringLiteral("甲"), "c01");
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    controls::TTabSet& tabs = page.MarketTabs();
    const auto drag = [&](int from, int to) {
        const QPoint end = tabs.GetTabRect(to).center();
        QTest::mousePress(&tabs, Qt::LeftButton, {}, tabs.GetTabRect(from).center());
        QTest::mouseMove(&tabs, end);
        QTest::mouseRelease(&tabs, Qt::LeftButton, {}, end);
        Settle();
        return page.GetVisibleMarketsText();
    };
    EXPECT_EQ(drag(3, 2), QStringLiteral("自选,套利,甲,沪市=1"));
    EXPECT_EQ(drag(3, 0), QStringLiteral("自选,套利,甲,沪市=1"));
    EXPECT_EQ(drag(1, 3), QStringLiteral("自选,套利,甲,沪市=1"));

    // A click that scrolls the tabs isn't a drag.
    const QPoint place = tabs.GetTabRect(2).center();
    QTest::mousePress(&tabs, Qt::LeftButton, {}, place);
    tabs.SetFirstVisibleTab(1);
    ASSERT_EQ(tabs.TabIndexAtPoint(place), 3);
    QTest::mouseRelease(&tabs, Qt::LeftButton, {}, place);
    EXPECT_EQ(page.GetVisibleMarketsText(), QStringLiteral("自选,套利,甲,沪市=1"));
}

TEST_F(PriceGroupTest, ScrollsByItself) {
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"));
    TPriceGrid& grid = page.Grid();
    page.SetAutoScroll({true, TAutoScroll::ByPage, 1, 100});
    std::vector<int> rows{grid.Row()};
    while (rows.size() < 7) {
        if (!QTest::qWaitFor([&] { return grid.Row() != rows.back(); })) break;
        rows.push_back(grid.Row());
    }
    EXPECT_EQ(rows, (std::vector{1, 10, 20, 30, 40, 1, 10}));
}

TEST(VisibleMarketsTest, KeepsTheFixedSectorsInFront) {
    const std::pair<const char*, const char*> cases[]{
        {"", "自选"},
        {"现货=82,甲", "自选,套利,现货=82,甲"},
        {"甲,自选,套利,甲,现货=82,别名=82", "自选,套利,甲,现货=82"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(TVisibleMarkets(QString::fromUtf8(text)).ToText(), QString::fromUtf8(expected));
}

}  // namespace
}  // namespace quotetable
