#include "kline/page/ChartPanel.h"

#include "foundation/ChartState.h"
#include "foundation/TextTables.h"
#include "kline/board/ValueBoard.h"
#include "kline/page/ChartCommands.h"
#include "kline/page/ChartMenus.h"
#include "kline/page/ChartSettings.h"
#include "kline/page/VirtualTrade.h"
#include "pages/CodePicker.h"
#include "support/ExchangeTest.h"
#include "support/NotingDialogs.h"

#include <QDir>
#include <QDirIterator>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QTableWidget>
#include <QTest>
#include <QToolTip>

using namespace datacenter;

namespace kline {
namespace {

/// A chart page with the files that the program is delivered with, in a temporary folder.
class ChartPageTest : public TExchangeTest {
protected:
    ChartPageTest() {
        const QDir deploy(QStringLiteral(DEPLOY_FOLDER));
        for (const char* folder : {"User", "NewPages_Control", "NewPages_Css"}) {
            QDirIterator files(deploy.filePath(QString::fromLatin1(folder)), QDir::Files,
                               QDirIterator::Subdirectories);
            while (files.hasNext()) {
                const QString path = files.next();
                WriteFile(deploy.relativeFilePath(path), platform::ReadWholeFile(path));
            }
        }
        foundation::LoadKconstTexts();
        foundation::KLineIndicators().Load();
        Page = std::make_unique<TChartPanel>(Market.Services(), Commons);
        Page->resize(1000, 700);
        Page->LoadSettings({});
        OnHistory = [this](const THisEventParam& answer) {
            ++Answers;
            Page->OnHisData(answer);
        };
        OnQuote = [this](const TDailyHQ& change) { Page->OnRealHQ(change); };
        OnSnapshot = [this] { Page->OnQuotesUpdated(); };
        OnReset = [this](const TQuoteCode& code) { Page->CodeReset(code); };
    }
    ~ChartPageTest() override { Page.reset(); }
    void Open() {
        Connect(TestMorning);
        Page->SetCode(Code);
        ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    }
    bool IsReady() const {
        return !Page->Model().MainBars().IsWaiting() && !Page->Model().MainBars().Bars().empty();
    }
    void SetPeriod(EPeriodKind kind, int multiplier) {
        Page->SetPeriod(kind, multiplier);
        Page->Load();
        ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    }

    static QDomDocument Saved(TChartPanel& page) {
        QDomDocument document;
        document.appendChild(document.createElement(QStringLiteral("Settings")));
        page.SaveSettings(document.documentElement());
        return platform::ParseXml(platform::XmlToBytes(document)).Document;
    }

    int Answers = 0;
    const std::shared_ptr<TChartCommons> Commons = std::make_shared<TChartCommons>();
    std::unique_ptr<TChartPanel> Page;
};

TEST_F(ChartPageTest, TheFirstStartShowsFilledPanesThatFollowTheTrades) {
    Open();
    TChart& chart = Page->Chart();
    EXPECT_EQ(chart.CodeText, QStringLiteral("铜03"));
    ASSERT_EQ(chart.Panes.size(), 4u);
    for (const auto& pane : chart.Panes) {
        ASSERT_FALSE(pane->Series.empty()) << pane->IndicatorName.toStdString();
        for (const auto& series : pane->Series)
            EXPECT_EQ(series->GetCount(), int(Page->Model().MainBars().Bars().size()));
    }
    const auto newest = [&chart] { return chart.Panes[0]->KLineSeries()->BarFromNewest(0).Close; };
    Trade(20);
    EXPECT_TRUE(WaitFor([&] { return newest() == Market.Services().Prices.GetQuoteRecord(Code)->Last; }));
}

TEST_F(ChartPageTest, TheLastPictureStaysUntilTheNextBarsAreThere) {
    Open();
    const auto nameAndScale = [this] { return Page->Canvas().grab({0, 0, 140, 300}).toImage(); };
    const QImage last = nameAndScale();
    Page->SetCode(OtherCode);
    ASSERT_TRUE(Page->Chart().IsLoading);
    EXPECT_EQ(nameAndScale(), last) << "an empty picture would flicker";
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    EXPECT_NE(nameAndScale(), last);
}

TEST_F(ChartPageTest, ACodeWithoutTradesKeepsNoScaleOfTheFormerOne) {
    Open();
    Page->SetCode({1, QStringLiteral("none")});
    EXPECT_FALSE(Page->Chart().IsLoading);
    Page->grab();
    for (const auto& pane : Page->Chart().Panes)
        EXPECT_EQ(pane->Left.Max, controls::TValueAxis().Max) << pane->IndicatorName.toStdString();
}

TEST_F(ChartPageTest, TheValueBoardCoversNoBar) {
    Page->SetActive(true);
    Open();
    for (int side : {0, 1}) {
        Page->grab();
        QTest::keyClick(&Page->Canvas(), Qt::Key_Left);
        Page->grab();
        const auto* board = Page->findChild<TEGHintForm*>();
        ASSERT_FALSE(board->isHidden()) << side;
        EXPECT_EQ(Page->Chart().AxisSide, side);
        EXPECT_FALSE(Page->Chart().Panes[0]->PlotRect.intersects(board->geometry())) << side;
        RunCommand(*Page, AxisSideCommand);
    }
}

TEST_F(ChartPageTest, OnlyOtherBaseBarsAreAskedFor) {
    Open();
    SetPeriod(EPeriodKind::FiveMinuteBars, 1);
    const int before = Answers;
    SetPeriod(EPeriodKind::FiveMinuteBars, 3);
    EXPECT_EQ(Page->Model().MainBars().Bars()[1].Time % 900, 0u);
    EXPECT_GE(int(Page->Model().MainBars().Bars().size()), 180);
    const int filled = Answers;
    EXPECT_LE(filled, before + 1);  // at most one request, for older bars
    SetPeriod(EPeriodKind::FiveMinuteBars, 1);
    EXPECT_EQ(Answers, filled);
    Page->SetPeriod(EPeriodKind::MinuteBars, 1);
    Page->Load();
    EXPECT_TRUE(Page->Chart().IsLoading);
    EXPECT_EQ(Page->Chart().Panes[0]->KLineSeries()->GetCount(), 0) << "bars of the period before";
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    EXPECT_FALSE(Page->Chart().IsLoading);
}

TEST_F(ChartPageTest, ScrollingBackBringsOlderBarsAndKeepsThePlace) {
    Open();
    TChart& chart = Page->Chart();
    chart.ScrollTo(100);
    chart.ScrollTo(150);  // while the first request is still running
    EXPECT_EQ(chart.FirstBar, 150);
    // Enough bars to fill the window, and 60 more for long averages.
    EXPECT_TRUE(WaitFor([&] {
        return int(Page->Model().MainBars().Bars().size()) >=
               chart.FirstBar + chart.BarCount - chart.RightGap + 60;
    }));
    EXPECT_EQ(chart.FirstBar, 150);

    Page->Model().GoToDay(TestMorning - 400 * foundation::SecondsPerDay);
    ASSERT_TRUE(WaitFor([&] { return chart.FirstBar > 250; }));
    const quint32 shown = chart.Bars().BarTime(chart.FirstBar);
    EXPECT_NEAR(double(shown), double(TestMorning) - 400.0 * foundation::SecondsPerDay,
                3.0 * foundation::SecondsPerDay);

    SetPeriod(EPeriodKind::FiveMinuteBars, 1);
    const quint32 before = foundation::Sec1900DayStart(TestMorning) - foundation::SecondsPerDay;
    Page->Model().GoToDay(before);
    EXPECT_TRUE(WaitFor([&] { return chart.Bars().BarTime(chart.FirstBar) == before + (900 - 5) * 60; }))
        << "the last bar of that day";
}

TEST_F(ChartPageTest, WhoComesBackFindsHisPlaceAndARefreshTheNewestBar) {
    Open();
    TChart& chart = Page->Chart();
    chart.ScrollTo(40);
    Page->SetCode(Code);
    EXPECT_EQ(chart.FirstBar, 40);
    Page->Model().ShowBars(60);
    EXPECT_EQ(chart.FirstBar, 40);
    EXPECT_EQ(chart.BarCount - chart.RightGap + 1, 60);
    Page->Reload();
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    EXPECT_EQ(chart.FirstBar, 0);
}

/// The server resets codes at the beginning of each day, the terminal after a lost connection.
TEST_F(ChartPageTest, AResetCodeBringsNewBarsAndLeavesTheUserWhereHeIs) {
    Open();
    SetPeriod(EPeriodKind::MinuteBars, 1);
    TChart& chart = Page->Chart();
    const auto timeAtEdge = [&chart] { return chart.Bars().Bar(chart.FirstBar)->Time; };
    const auto reset = [&] {
        Exchange.setNow(Exchange.now() + 600);  // moves the clock without pushing changes
        SetClock(Exchange.now());
        Page->CodeReset(Code);
        EXPECT_GT(chart.Bars().Count(), 0) << "the picture stays until the answer is there";
        ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    };
    Page->Model().GoToDay(TestMorning - 14 * foundation::SecondsPerDay);
    ASSERT_TRUE(WaitFor([&] { return chart.FirstBar > 2000; }));
    const quint32 place = timeAtEdge();
    const quint32 newest = chart.Bars().Bar(0)->Time;
    reset();
    ASSERT_TRUE(WaitFor([&] { return chart.Bars().Bar(0)->Time >= newest + 540; }));
    EXPECT_EQ(timeAtEdge(), place);
    chart.ScrollTo(chart.NewestFirstBar());
    reset();
    EXPECT_EQ(chart.FirstBar, chart.NewestFirstBar());

    chart.ScrollTo(30);
    const quint32 practised = timeAtEdge();
    Page->Chart().Events.OnPractice();
    reset();
    EXPECT_TRUE(chart.Practice.IsOn);
    EXPECT_EQ(timeAtEdge(), practised);
    Page->Chart().Events.OnPractice();
    EXPECT_EQ(timeAtEdge(), practised);

    std::vector<TKLineBar> played = Page->Model().MainBars().Bars();
    played.resize(played.size() - 7);
    Page->Model().StartReplay(played);
    reset();
    EXPECT_EQ(chart.Bars().Count(), int(played.size()));
}

TEST_F(ChartPageTest, ThePeriodStripFollowsTheArrowKeys) {
    Open();
    SetPeriod(EPeriodKind::FiveMinuteBars, 3);
    TChart& chart = Page->Chart();
    chart.LRMove = chart.Strips.ShowPeriodStrip = true;
    Page->UpdatePeriodStrip();
    Page->SetActive(true);
    for (int i = 0; i < 5; ++i)
        QTest::keyClick(&Page->Canvas(), Qt::Key_Left);
    ASSERT_GT(chart.FirstBar, 0);
    EXPECT_EQ(chart.Strips.MaxPeriodIndex, 5);  // longer periods have no bar of that time
    for (int i = 0; i < 5; ++i)
        QTest::keyClick(&Page->Canvas(), Qt::Key_Right);
    EXPECT_EQ(chart.Strips.MaxPeriodIndex, 12);
}

TEST_F(ChartPageTest, AChartOutlivesEveryFailureOfItsLoad) {
    // Without a connection, the code is unknown.
    Page->SetCode(Code);
    EXPECT_FALSE(Page->Chart().IsLoading);
    EXPECT_TRUE(Page->Model().MainBars().Bars().empty());
    Connect(TestMorning);
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));

    // The connection is lost several times while the request is running.
    Exchange.delayAnswers(100);
    Page->SetPeriod(EPeriodKind::MinuteBars, 1);
    Page->Load();
    for (int i = 0; i < 3; ++i) {
        Exchange.dropConnections();
        WaitFor([] { return false; }, 60);
    }
    Exchange.delayAnswers(0);
    EXPECT_TRUE(WaitFor([this] { return IsReady(); }));
    EXPECT_EQ(Page->Model().Id().Kind, EPeriodKind::MinuteBars);

    // New trades arrive again.
    const quint32 volume = Page->Model().MainBars().Bars().back().Volume;
    Market.Services().Center.Subscribe({Code});
    Trade(30);
    EXPECT_NE(Page->Model().MainBars().Bars().back().Volume, volume);

    // After a reset the bars are loaded again. The user's view stays.
    Page->Chart().BarCount = 61;
    const int before = Answers;
    Exchange.resetCode(Code);
    ASSERT_TRUE(WaitFor([&] { return Answers > before && IsReady(); }));
    EXPECT_EQ(Page->Chart().BarCount, 61);
}

TEST_F(ChartPageTest, ASecondCodeLiesOverTheFirst) {
    Open();
    TNotingDialogs dialogs;
    const auto compare = [this](const TQuoteCode& code) {
        pages::SetCodePicker([code](TMarketServices&, QWidget*) { return code; });
        RunCommand(*Page, CompareCommand);
        pages::SetCodePicker({});
    };
    compare(Code);
    EXPECT_EQ(dialogs.Shown.size(), 1) << "the same code";
    const TSubGraphic& pane = *Page->Chart().Panes[0];
    EXPECT_FALSE(pane.OverlayPane);
    compare(OtherCode);
    ASSERT_TRUE(pane.OverlayPane);
    const auto count = [&] { return pane.OverlayPane->KLineSeries()->GetCount(); };
    ASSERT_TRUE(WaitFor([&] { return count() > Page->Chart().BarCount; }));
    EXPECT_TRUE(Page->GetCodes().contains(OtherCode));
    Page->SetPeriod(EPeriodKind::MinuteBars, 1);
    Page->Load();
    EXPECT_EQ(count(), 0) << "bars of the period before";
    EXPECT_TRUE(WaitFor([&] { return count() > 0; }));

    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("Settings"));
    document.appendChild(root);
    Page->SaveSettings(root);
    EXPECT_EQ(root.firstChildElement().attribute(QStringLiteral("axisright")), QStringLiteral("0"));
    Page->Model().SetAxisSide(1);
    EXPECT_EQ(Page->Chart().AxisSide, 2) << "two codes take both sides";
    Page->Model().StopCompare();
    EXPECT_FALSE(pane.OverlayPane);
    EXPECT_EQ(Page->Chart().AxisSide, 1);
}

// While its older bars are being loaded, the compared code has none there.
TEST_F(ChartPageTest, AComparedCodeShowsNoBarBeforeItsTime) {
    Open();
    SetPeriod(EPeriodKind::MinuteBars, 1);
    Commons->AskForWheel = false;
    TChart& chart = Page->Chart();
    chart.ZoomOut(2500);
    ASSERT_TRUE(WaitFor([this] { return IsReady() && Page->Model().MainBars().Bars().size() > 3000; }));
    const auto take = OnHistory;
    int answers = 0;
    OnHistory = [&](const THisEventParam& answer) {
        take(answer);
        const auto bars = chart.Bars().Bars, compared = chart.Bars(true).Bars;
        if (compared.empty()) return;
        ++answers;
        EXPECT_LE(compared.front().Time, bars[bars.size() - compared.size()].Time) << compared.size();
        EXPECT_EQ(chart.Panes[0]->OverlayPane->KLineSeries()->GetCount(), int(compared.size()));
    };
    Page->Model().StartCompare(OtherCode);
    EXPECT_TRUE(WaitFor([&] { return chart.Bars(true).Count() == chart.Bars().Count(); }));
    EXPECT_GT(answers, 1);
    OnHistory = take;
}

TEST_F(ChartPageTest, SettingsSurviveARestart) {
    Page->SetPeriod(EPeriodKind::Ticks, 5);
    Page->ApplyLayout(QStringLiteral("组合3"));
    Page->State().DisplayCount = 77;
    Page->State().PageLayouts.Set(QStringLiteral("old"), {});
    Page->Chart().Panes[1]->Inverted = true;
    const int switches[] = {SnapCommand,        IndicatorListCommand,  CountdownCommand, LocalTimeCommand,
                            PeriodStripCommand, MirrorExtremesCommand, RangeCommand};
    std::vector<bool> before;
    for (const int command : switches) {
        before.push_back(IsCommandOn(*Page, command).value());
        RunCommand(*Page, command);
    }
    RunCommand(*Page, GradientCommand);
    RunCommand(*Page, OtherStyleCommand);
    TChartPanel next(Market.Services(), Commons);
    next.LoadSettings(Saved(*Page).documentElement());
    EXPECT_TRUE(next.State().Kind == EPeriodKind::Ticks && next.State().Multiplier == 5);
    EXPECT_EQ(next.State().LayoutName, QStringLiteral("组合3"));
    EXPECT_EQ(next.State().Layouts.Entries().size(), Page->State().Layouts.Entries().size());
    EXPECT_EQ(next.Chart().Panes.size(), Page->Chart().Panes.size());
    EXPECT_EQ(next.Chart().Panes[0]->IndicatorName, QStringLiteral("BOLL"));
    EXPECT_EQ(next.State().DisplayCount, 77);
    EXPECT_TRUE(next.State().PageLayouts.Find(QStringLiteral("old")));
    EXPECT_EQ(next.Chart().Strips.IndicatorListItems, Page->Chart().Strips.IndicatorListItems);
    for (size_t i = 0; i < std::size(switches); ++i)
        EXPECT_NE(IsCommandOn(next, switches[i]).value(), before[i]) << switches[i];
    RunCommand(next, OtherStyleCommand);
    EXPECT_TRUE(IsCommandOn(next, GradientCommand).value());
}

TEST_F(ChartPageTest, WithADamagedCatalogueThereAreCandlesAndTheLayoutIsKept) {
    WriteFile(QStringLiteral("User/klinezbnewver.xml"), "<Root><ZBFL Name='");
    foundation::KLineIndicators().Load();
    TNotingDialogs dialogs;
    const TPaneLayout before = Page->Model().GetPanes();
    Page->LoadSettings({});
    Open();
    EXPECT_GT(Page->Chart().Panes[0]->KLineSeries()->GetCount(), 0);
    EXPECT_TRUE(dialogs.Shown.value(0).contains(QStringLiteral("klinezbnewver.xml")));
    Page->Model().StartCompare(OtherCode);
    const TSubGraphic& compared = *Page->Chart().Panes[0]->OverlayPane;
    EXPECT_TRUE(WaitFor([&] { return compared.KLineSeries() && compared.KLineSeries()->GetCount() > 0; }));
    const TPaneLayout after = Page->Model().GetPanes();
    EXPECT_TRUE(std::ranges::equal(before, after, [](const TPaneTemplate& a, const TPaneTemplate& b) {
        return a.Name == b.Name && a.HasIndicator && b.HasIndicator;
    }));
}

/// The user's changes to the panes belong to the current layout.
TEST_F(ChartPageTest, ChangedPanesAreKeptWithTheirLayout) {
    Page->Model().SetPaneIndicator(2, QStringLiteral("RSI"));
    Page->Chart().Panes[0]->HeightPercent = 40;
    Page->Chart().Panes[1]->HeightPercent = 22;
    Page->ApplyLayout(QStringLiteral("组合2"));
    Page->ApplyLayout(QStringLiteral("组合1"));
    const auto expectOwn = [](TChartPanel& page) {
        ASSERT_EQ(page.Chart().Panes.size(), 4u);
        EXPECT_EQ(page.Chart().Panes[2]->IndicatorName, QStringLiteral("RSI"));
        EXPECT_EQ(page.Chart().Panes[1]->HeightPercent, 22);
    };
    expectOwn(*Page);
    TChartPanel next(Market.Services(), Commons);
    next.LoadSettings(Saved(*Page).documentElement());
    expectOwn(next);
}

/// The settings that all charts share are stored in the file of every chart. The newest file counts, whatever
/// settings a new chart has.
TEST_F(ChartPageTest, ANewChartLeavesWhatAllChartsHaveInCommon) {
    const auto write = [this](const char* name, const char* attributes, int age) {
        const QString file = QLatin1String(name);
        WriteFile(file, QByteArray("<Settings><Panel ") + attributes + "/></Settings>");
        QFile written(platform::AppPath(file));
        ASSERT_TRUE(written.open(QIODevice::ReadWrite));
        written.setFileTime(QDateTime::currentDateTime().addSecs(-age), QFileDevice::FileModificationTime);
    };
    write("NewPages_Control/default/KLine.xml", "pt='2' KlineHis='TRUE' DiffPerZB='TRUE'", 0);
    TChartCommons delivered;
    ReadChartCommons(delivered);
    EXPECT_TRUE(delivered.PeriodLayouts) << "without another file, the delivered one counts";

    write("NewPages_Control/a/KLine.xml", "KMode='0' KlineHis='TRUE' DiffPerZB='FALSE'", 60);
    write("NewPages_Control/b/K/KLine_2.xml", "KMode='1' KlineHis='FALSE' DiffPerZB='TRUE'", 30);
    TChartCommons commons;
    ReadChartCommons(commons);
    EXPECT_TRUE(commons.KMode == 1 && !commons.KeepView && commons.PeriodLayouts);

    *Commons = commons;
    TChartPanel(Market.Services(), Commons).LoadSettings({});
    EXPECT_TRUE(Commons->KMode == 1 && !Commons->KeepView && Commons->PeriodLayouts);
}

/// The desktop sets the style after the settings are loaded.
TEST_F(ChartPageTest, AStyleLeavesWhatTheUserChangedInIt) {
    const QString style = QStringLiteral("2013风格");
    Page->SetStyle(style);
    EXPECT_FALSE(IsCommandOn(*Page, GradientCommand).value());
    for (const int command : {GradientCommand, LastValuesCommand})
        RunCommand(*Page, command);
    RunCommand(*Page, CandleModeCommand, QStringLiteral("3D"));
    TChartPanel(Market.Services(), Commons).SetStyle(style);  // a new page
    EXPECT_EQ(Commons->KMode, 1);
    const QDomDocument saved = Saved(*Page);

    TChartPanel next(Market.Services(), Commons);
    next.LoadSettings(saved.documentElement());
    next.SetStyle(style);
    EXPECT_TRUE(IsCommandOn(next, GradientCommand).value());
    EXPECT_TRUE(IsCommandOn(next, LastValuesCommand).value());
    EXPECT_EQ(Commons->KMode, 1);
    next.SetStyle(QStringLiteral("经典风格"));
    EXPECT_FALSE(IsCommandOn(next, GradientCommand).value()) << "belongs to the style";
    EXPECT_TRUE(IsCommandOn(next, LastValuesCommand).value());
    EXPECT_EQ(Commons->KMode, 1);
    RunCommand(next, OtherStyleCommand);
    RunCommand(next, StyleCommand, style);
    EXPECT_FALSE(IsCommandOn(next, OtherStyleCommand).value()) << "the style chosen last counts";
}

TEST_F(ChartPageTest, AComparisonGoesOnWithTheNextCodeUntilEsc) {
    Open();
    Page->SetActive(true);
    Page->Model().StartCompare(OtherCode);
    const TQuoteCode next{1, QStringLiteral("cu04")};
    Page->SetCode(next);
    const auto hasBoth = [this] {
        const TSubGraphic& pane = *Page->Chart().Panes[0];
        return IsReady() && pane.OverlayPane && pane.OverlayPane->KLineSeries()->GetCount() > 0;
    };
    EXPECT_TRUE(WaitFor(hasBoth));
    EXPECT_EQ(Page->Model().ComparedCode(), OtherCode);
    const auto escape = [this] {
        bool used = false;
        pages::NC_KEY.Send(*Page, nullptr, Qt::Key_Escape, &used);
        return used;
    };
    Page->Chart().SetCrosshairOn(true);
    EXPECT_TRUE(escape());
    EXPECT_TRUE(Page->Model().Compares());
    EXPECT_TRUE(escape());
    EXPECT_FALSE(Page->Model().Compares());
    EXPECT_FALSE(escape());
}

TEST_F(ChartPageTest, ARenamedIndicatorStaysInItsPanes) {
    const QString before = QStringLiteral("MACD"), now = QStringLiteral("MACD2");
    foundation::KLineIndicators().FindByName(before).setAttribute(QStringLiteral("Name"), now);
    pages::NC_INDICATOR_RENAMED.Send(*Page, nullptr, &before, &now);
    EXPECT_EQ(Page->Chart().Panes[2]->IndicatorName, now);
    EXPECT_FALSE(Page->Chart().Panes[2]->Series.empty());
    EXPECT_EQ((*Page->State().Layouts.Find(QStringLiteral("组合1")))[2].Name, now);
}

TEST_F(ChartPageTest, ASmallChartNamesItsCodeAndHasItsButtons) {
    Page = std::make_unique<TChartPanel>(Market.Services(), Commons, nullptr, true);
    Page->resize(420, 300);
    Page->LoadSettings({});
    Open();
    Page->grab();
    const std::vector<THotArea>& areas = Page->Chart().HotAreas;
    const auto isOptions = [](const THotArea& area) { return area.Hint == foundation::K("str11"); };
    EXPECT_TRUE(std::ranges::any_of(areas, isOptions));
    Page->Chart().HotAreaAt({2, 2})->Click();
    EXPECT_TRUE(Page->GetUseSelfCode());
}

TEST_F(ChartPageTest, OddSettingsAreReadSoundly) {
    const auto read = [this](const char* xml) {
        Page->LoadSettings(
            platform::ParseXml(QByteArray("<S><P ") + xml + "/></S>").Document.documentElement());
    };
    Page->SetPeriod(EPeriodKind::FiveMinuteBars, 3);
    read("PTNUM='7' klinenum='2' ZB='A,+,+'");
    EXPECT_TRUE(Page->State().Kind == EPeriodKind::FiveMinuteBars && Page->State().Multiplier == 3);
    EXPECT_EQ(Page->State().DisplayCount, 4);
    EXPECT_EQ(Page->Chart().Strips.IndicatorListItems,
              (QStringList{QStringLiteral("A"), QStringLiteral("+")}));
    EXPECT_TRUE(Page->State().HasMax);
    // This size once froze the window.
    read("CaptionSize='99999999999' PeriodSize='0.0001'");
    EXPECT_EQ(Page->Chart().Look.TitleFont.Size, 72);
    EXPECT_EQ(Page->Chart().Look.PeriodFont.Size, 1);
    Page->grab();
    read("HasMax='false' pt='99' ZB='A,+'");
    EXPECT_TRUE(Page->State().Kind == EPeriodKind::Day && Page->State().Multiplier == 1);
    EXPECT_FALSE(Page->State().HasMax);
    EXPECT_EQ(Page->Chart().Strips.IndicatorListItems.size(), 2);
}

TEST_F(ChartPageTest, EveryDeliveredMenuItemSaysAndDoesSomething) {
    for (const EChartMenu which :
         {EChartMenu::Chart, EChartMenu::SignalBox, EChartMenu::IndicatorList, EChartMenu::Caption}) {
        QMenu menu;
        FillMenu(menu, *Page, which);
        EXPECT_FALSE(menu.isEmpty());
        for (const QAction* item : menu.actions())
            EXPECT_TRUE(item->isSeparator() || !item->text().isEmpty());
    }
    // Running a switch command twice restores the old state, and leaves the other switches as they are.
    RunCommand(*Page, GradientCommand);
    RunCommand(*Page, LastValuesCommand);
    for (int command = 1; command <= 44; ++command) {
        if (command >= SignalBoxByItselfCommand && command <= StyleCommand) continue;
        const std::optional<bool> before = IsCommandOn(*Page, command);
        if (!before) continue;
        RunCommand(*Page, command);
        EXPECT_NE(IsCommandOn(*Page, command), before) << command;
        RunCommand(*Page, command);
        EXPECT_EQ(IsCommandOn(*Page, command), before) << command;
    }
    EXPECT_TRUE(IsCommandOn(*Page, GradientCommand).value());
    EXPECT_TRUE(IsCommandOn(*Page, LastValuesCommand).value());
    RunCommand(*Page, WheelForCodeCommand);
    EXPECT_TRUE(Page->Chart().WheelForChange);
    RunCommand(*Page, CandleModeCommand, QStringLiteral("3D"));
    RunCommand(*Page, CandleModeCommand, QStringLiteral("?"));
    EXPECT_EQ(Commons->KMode, 1);
    for (const int style : {0, 1, 0}) {
        RunCommand(*Page, TitleStyleCommand);
        EXPECT_EQ(Page->Chart().Strips.TitleStyle, style);
    }
}

TEST_F(ChartPageTest, ItsWindowsAreNotSeenOnOtherPages) {
    Open();
    Page->show();
    const auto windows = [this] {
        return std::ranges::count_if(Page->findChildren<QWidget*>(), [](const QWidget* each) {
            return each->isWindow() && each->isVisible();
        });
    };
    RunCommand(*Page, DrawCommand);
    RunCommand(*Page, ReplayCommand);
    ASSERT_EQ(windows(), 2);
    Page->hide();
    EXPECT_TRUE(WaitFor([&] { return windows() == 0; }));
}

TEST_F(ChartPageTest, TheMonthsOfACodeFillTheChart) {
    Open();
    Page->SetCode(OtherCode);
    SetPeriod(EPeriodKind::Month, 1);  // takes two requests
    const TChart& chart = Page->Chart();
    EXPECT_EQ(chart.BarCount - chart.RightGap, int(Page->Model().MainBars().Bars().size()));
}

TEST_F(ChartPageTest, TheNumberOfVisibleBarsIsRememberedByCodeAndPeriod) {
    Open();
    Commons->AskForWheel = false;
    Page->Chart().ZoomIn(30);
    Page->Chart().ZoomOut(200);  // while older bars are being loaded
    EXPECT_TRUE(Page->Model().MainBars().IsWaiting());
    const int shown = Page->Chart().BarCount;
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    SetPeriod(EPeriodKind::FiveMinuteBars, 1);
    EXPECT_NE(Page->Chart().BarCount, shown);
    // The same after a restart.
    QDomDocument document;
    document.appendChild(document.createElement(QStringLiteral("Settings")));
    Page->SaveSettings(document.documentElement());
    foundation::LoadChartViewTable();
    SetPeriod(EPeriodKind::Day, 1);
    EXPECT_EQ(Page->Chart().BarCount, shown);
}

TEST_F(ChartPageTest, AnIndicatorIsChosenForAPaneOrForTheList) {
    TChart& chart = Page->Chart();
    chart.ActivePaneIndex = 2;
    Page->ChooseIndicator(QStringLiteral("RSI"), QStringLiteral("RSI(RSI)"));
    EXPECT_EQ(chart.Panes[2]->IndicatorName, QStringLiteral("RSI"));
    chart.BarCount = 6;  // as far as the user can zoom in
    Page->Model().SetPaneIndicator(0, foundation::K("str10"));
    EXPECT_TRUE(chart.Panes[0]->SignalPane);
    EXPECT_GT(chart.OldestOffset(), 0);
    TNotingDialogs dialogs;
    Page->Model().SetPaneIndicator(2, QStringLiteral("没有的指标"));
    EXPECT_FALSE(chart.Panes[2]->Series.empty());
    QCoreApplication::processEvents();
    EXPECT_EQ(dialogs.Shown.value(0), QStringLiteral("没有的指标:") + foundation::K("str147"));
    chart.Panes[2]->IndicatorName = QStringLiteral("已删除");
    Page->Model().ReloadIndicators();
    QCoreApplication::processEvents();
    EXPECT_EQ(dialogs.Shown.value(1), QStringLiteral("已删除:") + foundation::K("str147"));

    // Opens the menu with a click on the name in the title line.
    Open();
    chart.Look.NewStyle = true;
    chart.ActivePaneIndex = -1;
    chart.Events.OnIndicatorMenu = [this](TSubGraphic&) {
        Page->ChooseIndicator(QStringLiteral("KDJ"), QStringLiteral("KDJ"));
    };
    Page->grab();
    const auto name = std::ranges::find_if(chart.HotAreas, [&](const THotArea& area) {
        return area.Rect.top() < chart.HeaderHeight && area.Click && area.RightClick;
    });
    ASSERT_NE(name, chart.HotAreas.end());
    QTest::mouseClick(&Page->Canvas(), Qt::LeftButton, {}, name->Rect.center().toPoint());
    EXPECT_EQ(chart.Panes[0]->IndicatorName, QStringLiteral("KDJ"));

    chart.ActivePaneIndex = -1;
    chart.Strips.IndicatorListItems = {QStringLiteral("MA"), QStringLiteral("+")};
    chart.Strips.IndicatorListItem = 1;
    Page->ChooseIndicator(QStringLiteral("MA"), QStringLiteral("MA"));
    EXPECT_EQ(chart.Strips.IndicatorListItems[1], QStringLiteral("+"));
    Page->ChooseIndicator(QStringLiteral("BOLL"), QStringLiteral("BOLL(BL)"));
    EXPECT_EQ(chart.Strips.IndicatorListItems.last(), QStringLiteral("+"));
    chart.Events.OnIndicatorPick(1);
    EXPECT_EQ(chart.Panes[0]->IndicatorName, QStringLiteral("BOLL"));
}

class PracticeTest : public ChartPageTest {
protected:
    void Key(int key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(&Page->Canvas(), Qt::Key(key), modifiers);
    }
    TVirtualTrade& Window() const {
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (auto* trade = qobject_cast<TVirtualTrade*>(widget); trade && trade->isVisible())
                return *trade;
        throw std::logic_error("no practice window");
    }
    QPushButton& Button(const char16_t* caption) const {
        for (QPushButton* each : Window().findChildren<QPushButton*>())
            if (each->text() == QString::fromUtf16(caption)) return *each;
        throw std::logic_error("no such button");
    }
    int Bars() const { return Page->Chart().Bars().Count(); }
    quint32 TimeAtEdge() const { return Page->Chart().Bars().Bar(Page->Chart().FirstBar)->Time; }
};

TEST_F(PracticeTest, StandsStillAndCountsProjectedBars) {
    Open();
    TChart& chart = Page->Chart();
    Page->SetActive(true);
    const auto close = [&] { return chart.Panes[0]->Series[0]->GetCount(); };
    const int bars = Bars(), values = close();
    Key(Qt::Key_F9);
    ASSERT_TRUE(chart.Practice.IsOn);
    Trade(120);
    EXPECT_EQ(Bars(), bars);

    // Adds a bar after the newest visible one, in all panes.
    chart.ScrollTo(5);
    const quint32 before = chart.Bars().Bar(5)->Time, after = chart.Bars().Bar(4)->Time;
    Key(Qt::Key_Up, Qt::ControlModifier);
    EXPECT_FALSE(Button(u"买  入").isEnabled());
    Key(Qt::Key_Up);
    EXPECT_EQ(Bars(), bars + 1);
    EXPECT_EQ(close(), values + 1);
    EXPECT_EQ(chart.Bars().Bar(6)->Time, before);
    EXPECT_GT(chart.Bars().Bar(5)->Close, chart.Bars().Bar(6)->Close);
    EXPECT_GT(chart.Bars().Bar(4)->Time, after);
    Key(Qt::Key_Delete);
    EXPECT_EQ(Bars(), bars);
    for (int kept = 1; kept <= 2; ++kept) {
        Key(Qt::Key_Up, Qt::ControlModifier);
        Key(Qt::Key_Space);
        EXPECT_EQ(Bars(), bars + kept);
    }

    // The real bars are back, together with those that came in the meantime. The same bar is at the right
    // edge.
    Key(Qt::Key_F9);
    EXPECT_FALSE(chart.Practice.IsOn);
    EXPECT_EQ(Bars(), int(Page->Model().MainBars().Bars().size()));
    EXPECT_EQ(TimeAtEdge(), before);

    // The same when the bars are added after the newest one.
    chart.ScrollTo(0);
    const quint32 newest = TimeAtEdge();
    Key(Qt::Key_F9);
    for (int kept = 1; kept <= 2; ++kept) {
        Key(Qt::Key_Up, Qt::ControlModifier);
        Key(Qt::Key_Space);
    }
    chart.ScrollTo(2);
    Key(Qt::Key_F9);
    EXPECT_EQ(TimeAtEdge(), newest);

    Key(Qt::Key_F9);
    QPushButton& buy = Button(u"买  入");
    EXPECT_TRUE(buy.isEnabled());
    QTest::keyClick(&Window(), Qt::Key_F9);
    EXPECT_FALSE(chart.Practice.IsOn);
    Key(Qt::Key_F9);
    Page.reset();
    EXPECT_FALSE(buy.window()->isVisible());
    EXPECT_FALSE(buy.isEnabled());
}

TEST_F(PracticeTest, KeysAndButtonsDealAndEachCodeHasItsTotal) {
    Open();
    Page->show();
    Page->SetActive(true);
    Page->Chart().ScrollTo(20);
    Key(Qt::Key_F9);
    for (int i = 0; i < 2; ++i)
        Key(Qt::Key_Right);  // to the newest bar, then to the next one
    Key(Qt::Key_B, Qt::ControlModifier);
    ASSERT_TRUE(WaitFor([this] { return !Commons->SimTrades.empty(); }));
    QKeyEvent held(QEvent::KeyPress, Qt::Key_B, Qt::ControlModifier, QString(), true);
    QApplication::sendEvent(&Page->Canvas(), &held);
    EXPECT_EQ(Commons->SimTrades.size(), 1u);
    EXPECT_EQ(Commons->SimTrades.back().Price, Page->Chart().Bars().BarClose(19));
    Key(Qt::Key_Left);  // trades always use the last visible bar, also after going back
    EXPECT_EQ(Page->Chart().FirstBar, 20);
    Commons->SimTrades.clear();
    auto& price = *Window().findChild<QLineEdit*>();
    for (const auto& [caption, text] : {std::pair(u"买  入", "10"), {u"卖  出", "12"}, {u"买  入", "11"}}) {
        Window().activateWindow();
        price.setFocus();
        price.setText(QString::fromLatin1(text));
        Button(caption).click();
        EXPECT_TRUE(WaitFor([this] { return QApplication::focusWidget() == &Page->Canvas(); }));
    }
    Page->SetCode(OtherCode);
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    Key(Qt::Key_F9);
    price.setText(QStringLiteral("7"));
    Key(Qt::Key_S, Qt::ControlModifier);
    ASSERT_TRUE(WaitFor([this] { return Commons->SimTrades.size() == 4; }));
    Button(u">>详细").click();

    const auto& list = *Window().findChild<QTableWidget*>();
    const auto cells = [&list](int row) {
        QStringList texts;
        for (int column = 1; column < list.columnCount(); ++column)
            texts += list.item(row, column)->text();
        return texts.join(u'|');
    };
    ASSERT_EQ(list.rowCount(), 6);
    EXPECT_EQ(cells(4), QStringLiteral("买: 2 次, 卖: 1 次|盈亏: -9|铜03"));
    EXPECT_EQ(cells(5), QStringLiteral("买: 0 次, 卖: 1 次|盈亏: 7|") + Page->Chart().CodeText);

    // The hint that practice goes on stays when the mouse rests on the chart.
    Window().close();
    ASSERT_TRUE(WaitFor([] { return QToolTip::isVisible(); }));
    QHelpEvent rest(QEvent::ToolTip, {300, 200}, Page->Canvas().mapToGlobal(QPoint(300, 200)));
    QApplication::sendEvent(&Page->Canvas(), &rest);
    EXPECT_FALSE(WaitFor([] { return !QToolTip::isVisible(); }, 400));
}

TEST_F(PracticeTest, AReplayAndThePracticeEndEachOtherOnlyWhenTheUserSaysSo) {
    Open();
    SetPeriod(EPeriodKind::MinuteBars, 1);
    Page->SetActive(true);
    TChart& chart = Page->Chart();
    std::vector<TKLineBar> played = Page->Model().MainBars().Bars();
    played.resize(played.size() - 7);
    Page->Model().StartReplay(played);

    TNotingDialogs dialogs;
    dialogs.Answer = false;
    Key(Qt::Key_F9);
    EXPECT_TRUE(Page->Model().IsReplaying() && !chart.Practice.IsOn);
    dialogs.Answer = true;
    quint32 time = 0;
    dialogs.WhileAsking = [&] {
        played.push_back(Page->Model().MainBars().Bars()[played.size()]);
        Page->Model().Replay(played);  // the replay continues while the question is open
        time = TimeAtEdge();
    };
    Key(Qt::Key_F9);
    EXPECT_TRUE(!Page->Model().IsReplaying() && chart.Practice.IsOn);
    EXPECT_EQ(TimeAtEdge(), time) << "it goes on where the replay stood";

    dialogs.WhileAsking = {};
    dialogs.Answer = false;
    RunCommand(*Page, ReplayCommand);
    EXPECT_TRUE(chart.Practice.IsOn);
    dialogs.Answer = true;
    RunCommand(*Page, ReplayCommand);
    EXPECT_FALSE(chart.Practice.IsOn);
    EXPECT_EQ(dialogs.Shown.size(), 4);
}

}  // namespace
}  // namespace kline
