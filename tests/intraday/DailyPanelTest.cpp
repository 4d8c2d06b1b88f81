#include "intraday/PageFixture.h"

#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/XmlFile.h"

#include <QMenu>
#include <QTest>

namespace intraday {

std::ostream& operator<<(std::ostream& out, const TDailyCARecord& minute) {
    return out << foundation::Sec1900ToText(minute.Time, true).toStdString() << " last " << minute.Last
               << " volume " << minute.Volume << " of " << minute.DayVolume << " tendency "
               << minute.Tendency;
}

namespace {

class DailyPanelTest : public TChartPageTest {};

TEST_F(DailyPanelTest, GrowsWithTheTradesIntoWhatTheServerHas) {
    Connect(Tuesday + 10 * 3600 + 5);
    TDailyPanel& page = Open("1|cu03");
    ASSERT_TRUE(Fills(page, 61));
    for (int i = 0; i < 13; ++i) {
        const quint32 before = Minutes(page).GetRecord(999).DayVolume;
        live_->Exchange.advance(10);
        ASSERT_TRUE(WaitFor([&] { return Minutes(page).GetRecord(999).DayVolume > before; }));
    }
    EXPECT_EQ(Minutes(page).GetRecordCount(), 63);
    EXPECT_EQ(Records(page), Fresh("1|cu03", 63));
    const auto* quote = live_->Market.Services().Prices.GetQuoteRecord(page.GetCode());
    EXPECT_EQ(Minutes(page).GetRecord(999).Last, quote->Last);
    EXPECT_EQ(Minutes(page).GetRecord(999).DayVolume, quote->Volume);
    EXPECT_EQ(page.Graphic().Chart.PricePane()->RefPrice, quote->PrevSettlement);
}

TEST_F(DailyPanelTest, KnowsEveryMarketsDay) {
    const struct {
        const char* Code;
        foundation::TSec1900 Now;
        int Minutes, Slots;
    } cases[] = {
        {"1|cu03", Tuesday + 20 * 3600, 242, 242},         // no night session
        {"2|ap05", Tuesday + 21 * 3600, 229, 349},         // four sessions
        {"3|cj05", Tuesday + 3600, 61, 574},               // through the night
        {"3|cj05", Monday + 9 * 3600, 152, 574},           // includes Friday's night session
        {"3|cj05", Monday + 4 * 3600, 151, 574},           // before the morning: only that night session
        {"3|cj05", Monday - 86400 + 12 * 3600, 151, 574},  // on Sunday too
        {"1|cu03", Monday - 86400 + 12 * 3600, 242, 242},  // on Sunday: Friday's chart
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.Code + std::to_string(one.Now));
        Connect(one.Now);
        TDailyPanel& page = Open(one.Code);
        EXPECT_TRUE(Fills(page, one.Minutes)) << Minutes(page).GetRecordCount();
        EXPECT_EQ(page.Graphic().Chart.Window().Last + 1, one.Slots);
        quint32 volume = 0;
        for (const TDailyCARecord& minute : Records(page))
            volume += minute.Volume;
        EXPECT_EQ(volume, Minutes(page).GetRecord(999).DayVolume) << "no minute counts twice";
    }
}

TEST_F(DailyPanelTest, StartsWithTheFirstTrade) {
    Connect(Tuesday + 8 * 3600 + 59 * 60 + 55);
    TDailyPanel& page = Open("1|cu03");
    TTickPanel2& ticks = OpenTicks("1|cu03");
    page.View().SetBasePrice(EBasePrice::Open);
    QTest::qWait(50);  // the answer is empty, so there is no change to wait for
    EXPECT_EQ(Minutes(page).GetRecordCount(), 0);
    live_->Exchange.advance(10);
    EXPECT_TRUE(Fills(page, 1));
    const auto* quote = live_->Market.Services().Prices.GetQuoteRecord(page.GetCode());
    EXPECT_EQ(page.Graphic().Chart.PricePane()->RefPrice, quote->Open);
    EXPECT_TRUE(WaitFor([&] { return ticks.Graphic().Chart.ValueCount() == 1; }));
}

TEST_F(DailyPanelTest, TheLadderFollowsVolumesWithoutATrade) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    ASSERT_TRUE(Fills(page, 61));
    page.Graphic().Chart.ShowLadder = true;
    datacenter::TMarketServices& services = live_->Market.Services();
    datacenter::TQuoteRecord* quote =
        services.Prices.GetRecordByIndex(services.Codes.GetServerIndex(page.GetCode()));
    datacenter::TDailyHQ change;
    change.Code = page.GetCode();
    change.Field = datacenter::FieldBidVolume1;
    quote->Bid[0].Volume += 500;
    page.OnRealHQ(change);
    ASSERT_FALSE(page.Graphic().Chart.Ladder.empty());
    EXPECT_EQ(page.Graphic().Chart.Ladder.front().Volume, quote->Bid[0].Volume);
}

TEST_F(DailyPanelTest, ANewDayBeginsByItself) {
    Connect(Tuesday + 14 * 3600);
    TDailyPanel& page = Open("82|0101");
    TTickPanel2& ticks = OpenTicks("82|0101");
    ASSERT_TRUE(Fills(page, 836));
    ASSERT_TRUE(WaitFor([&] { return ticks.Graphic().Chart.ValueCount() > 1000; }));
    live_->Exchange.setNow(Tuesday + 86400 + 4 * 60 + 55);
    live_->Subscribe();
    live_->Exchange.advance(10);
    EXPECT_TRUE(Fills(page, 1)) << Minutes(page).GetRecordCount();
    EXPECT_EQ(page.View().ShownDay(), Tuesday + 86400);
    EXPECT_TRUE(WaitFor([&] { return ticks.Graphic().Chart.ValueCount() == 1; }))
        << ticks.Graphic().Chart.ValueCount();
}

TEST_F(DailyPanelTest, SeveralDaysStandSideBySide) {
    Connect(Monday + 9 * 3600);
    TDailyPanel& page = Open("3|cj05");
    ASSERT_TRUE(Fills(page, 152));
    QTest::keyClick(&page.Graphic(), Qt::Key_Down);
    QTest::keyClick(&page.Graphic(), Qt::Key_Down);
    const auto isLoaded = [&] { return controls::HasValue(Minutes(page).GetRecord(0).Last); };
    EXPECT_FALSE(isLoaded()) << "the days have their room at once";
    EXPECT_EQ(Minutes(page).GetRecordCount(), 2 * 574 + 152);
    ASSERT_TRUE(WaitFor(isLoaded));
    EXPECT_EQ(page.Graphic().Chart.Dates,
              (std::vector<quint32>{Monday - 4 * 86400, Monday - 3 * 86400, Monday - 2 * 86400}))
        << "the Monday began on the Saturday";
    const int count = Minutes(page).GetRecordCount();
    for (const auto& [minute, day] : {std::pair(0, Monday - 4 * 86400), std::pair(count - 1, Monday)})
        EXPECT_EQ(page.View().ReferenceAt(minute),
                  live_->Exchange.book().Find(page.GetCode())->Quote(day + 9 * 3600).PrevSettlement);
    live_->Exchange.advance(60);
    EXPECT_TRUE(Fills(page, count + 1));

    for (int i = 0; i < 4; ++i)
        QTest::keyClick(&page.Graphic(), Qt::Key_Down);
    EXPECT_EQ(page.Graphic().Chart.DayStarts.size(), 5u);
    for (int i = 0; i < 6; ++i)
        QTest::keyClick(&page.Graphic(), Qt::Key_Up);
    EXPECT_EQ(Minutes(page).GetRecordCount(), 153);
}

TEST_F(DailyPanelTest, AnEarlierDayStandsStill) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    ASSERT_TRUE(Fills(page, 61));
    TDailyChart& chart = page.Graphic().Chart;
    chart.ShowLadder = true;
    page.View().ReadLadder();
    EXPECT_FALSE(chart.Ladder.empty());
    page.View().SetBasePrice(EBasePrice::Open);
    chart.Events.OnGesture(TMouseGesture::Left);
    ASSERT_TRUE(Fills(page, 242));
    EXPECT_TRUE(page.View().IsHistory());
    EXPECT_TRUE(chart.Ladder.empty()) << "orders of today";
    const auto barOf = [&](foundation::TSec1900 day) {
        return live_->Exchange.book().Find(page.GetCode())->DayBar(day, live_->Exchange.now());
    };
    EXPECT_TRUE(WaitFor([&] { return chart.PricePane()->RefPrice == barOf(Monday).Open; }));
    page.View().SetBasePrice(EBasePrice::Close);
    EXPECT_EQ(chart.PricePane()->RefPrice, barOf(Monday - 3 * 86400).Close);
    const auto before = Records(page);
    live_->Exchange.advance(60);
    QTest::qWait(50);
    EXPECT_EQ(Records(page), before);
    QTest::keyClick(&page.Graphic(), Qt::Key_Down);
    page.CodeReset(page.GetCode());
    page.SetCode(page.GetCode());  // like a user who returns to the page
    EXPECT_TRUE(page.View().IsHistory());
    EXPECT_TRUE(Fills(page, 2 * 242));
    page.Graphic().Chart.Events.OnGesture(TMouseGesture::Right);
    EXPECT_TRUE(Fills(page, 62));
    EXPECT_FALSE(page.View().IsHistory());

    for (const quint32 days : {1, 2}) {
        live_->Exchange.setNow(Tuesday + days * 86400 + 10 * 3600);
        live_->Subscribe();
        page.OnQuotesUpdated();
        ASSERT_TRUE(Fills(page, 61));
    }
    chart.Events.OnGesture(TMouseGesture::Left);
    EXPECT_TRUE(WaitFor([&] { return chart.PricePane()->RefPrice == barOf(Tuesday).Close; }))
        << "not Tuesday's price of 10:01, when its bar was loaded";
}

TEST_F(DailyPanelTest, ComparedCodesKeepTheirOwnScalesAndValues) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    ASSERT_TRUE(Fills(page, 61));
    for (const char* code : {"1|cu04", "0|IF06"}) {  // the second one replaces the first
        page.View().StartCompare(datacenter::ParseCodeKey(QString::fromLatin1(code)));
        ASSERT_TRUE(WaitFor([&] { return page.Graphic().Chart.Compared.Minutes.GetRecordCount() == 61; }));
    }
    TDailyChart& chart = page.Graphic().Chart;
    live_->Subscribe();
    live_->Exchange.advance(60);
    ASSERT_TRUE(WaitFor([&] { return chart.Compared.Minutes.GetRecordCount() == 62; }));
    const auto* quote = live_->Market.Services().Prices.GetQuoteRecord(page.View().ComparedCode());
    ASSERT_TRUE(WaitFor([&] { return chart.Compared.Minutes.GetRecord(99).Last == quote->Last; }));

    page.grab();
    EXPECT_EQ(PaneValueText(chart, *chart.PricePane(), 50000), "50000");
    chart.Events.OnTitleClick(true);
    EXPECT_EQ(chart.Ladder.front().Price, quote->Bid[0].Price) << "orders of the code in front";
    page.grab();
    const TDailySubGraphic& top = chart.TopPane(*chart.PricePane());
    EXPECT_EQ(top.RefPrice, quote->PrevSettlement);
    EXPECT_EQ(PaneValueText(chart, top, 35001), "3500.1");
    EXPECT_LT(top.Left.Max, 40000);
    EXPECT_FALSE(page.View().AddDay());

    const auto values = [&page] {
        for (QWidget* child : page.findChildren<QWidget*>())
            if (auto* board = dynamic_cast<TDailyEGHintForm*>(child)) return board->grab().toImage();
        return QImage();
    };
    const QImage compared = values();
    chart.Events.OnTitleClick(false);
    const QImage main = values();
    EXPECT_NE(main, compared);
    chart.Events.OnTitleClick(true);
    bool isUsed = false;
    pages::NC_KEY.Send(page, nullptr, Qt::Key_Escape, &isUsed);
    EXPECT_FALSE(page.View().Compares());
    EXPECT_EQ(values(), main);
    page.View().StartCompare({1, QStringLiteral("cu04")});
    page.SetCode(page.View().ComparedCode());  // ends the comparison
    EXPECT_EQ(page.GetCodes().size(), 1);
    EXPECT_EQ(chart.TopPane(*chart.PricePane()).RefPrice,
              live_->Market.Services().Prices.GetQuoteRecord(page.GetCode())->PrevSettlement);
}

TEST_F(DailyPanelTest, AComparedCodeKeepsNoReferenceOfTheDayBefore) {
    Connect(Tuesday + 14 * 3600);
    TDailyPanel& page = Open("1|cu03");
    page.View().StartCompare({3, QStringLiteral("cj05")});
    ASSERT_TRUE(live_->Subscribe());
    live_->Exchange.setNow(Tuesday + 86400 + 3600);  // only the compared code is traded at night
    live_->Subscribe();
    const auto expected =
        live_->Exchange.book().Find(page.View().ComparedCode())->Quote(live_->Exchange.now()).PrevSettlement;
    EXPECT_TRUE(
        WaitFor([&] { return page.Graphic().Chart.PricePane()->Overlay->RefPrice == expected; }, 3000));
}

TEST_F(DailyPanelTest, AResetCodeStartsAnew) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    ASSERT_TRUE(Fills(page, 61));
    page.CodeReset({1, QStringLiteral("cu04")});
    EXPECT_EQ(Minutes(page).GetRecordCount(), 61);
    live_->Exchange.setNow(Tuesday + 10 * 3600 + 120);  // moves the clock without pushing changes
    page.CodeReset(page.GetCode());
    EXPECT_GT(Minutes(page).GetRecordCount(), 0) << "the picture stays until the answer is there";
    const quint32 volume = live_->Exchange.book().Find(page.GetCode())->Quote(live_->Exchange.now()).Volume;
    EXPECT_TRUE(WaitFor([&] { return Minutes(page).GetRecord(999).DayVolume == volume; }));
}

TEST_F(DailyPanelTest, ACustomBasePriceStays) {
    struct : foundation::IDialogs {
        void ShowMessage(const QString&, const QString&) override {}
        bool AskYesNo(const QString& text, const QString&, const QString&, const QString&) override {
            Question = text;
            return true;
        }
        QString AskOpenFile(const QString&, const QString&, const QString&) override { return {}; }
        QString AskSaveFile(const QString&, const QString&, const QString&) override { return {}; }
        bool OpenDocument(const QString&) override { return false; }
        QString Question;
    } dialogs;
    foundation::SetDialogs(&dialogs);
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("0|IF06");
    ASSERT_TRUE(Fills(page, 61));
    page.grab();
    const QRectF plot = page.Graphic().Chart.PricePane()->PlotRect;
    const QPoint scale(20, int(plot.center().y()) + 30);
    QTest::mouseDClick(&page.Graphic(), Qt::LeftButton, {}, scale);
    QTest::mouseRelease(&page.Graphic(), Qt::LeftButton, {}, scale);
    EXPECT_TRUE(dialogs.Question.startsWith(QStringLiteral("是否将"))) << dialogs.Question.toStdString();
    const std::optional<double> reference = page.Graphic().Chart.PricePane()->RefPrice;
    EXPECT_EQ(page.View().BasePrice(), EBasePrice::Custom);
    dialogs.Question.clear();
    live_->Exchange.advance(60);
    ASSERT_TRUE(Fills(page, 62));
    EXPECT_EQ(page.Graphic().Chart.PricePane()->RefPrice, reference);
    EXPECT_EQ(dialogs.Question, QString()) << "asked once";

    QDomDocument document;
    QDomElement node = document.createElement(QStringLiteral("TDailyPanel"));
    document.appendChild(node);
    page.SaveSettings(node);
    EXPECT_EQ(node.attribute(QStringLiteral("BeginAxisPrice")), "0");
    foundation::SetDialogs(nullptr);
}

TEST_F(DailyPanelTest, SettingsComeBackAsTheyWere) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    const auto save = [](TDailyPanel& from) {
        QDomDocument document;
        document.appendChild(document.createElement(QStringLiteral("TDailyPanel")));
        from.SaveSettings(document.documentElement());
        return document;
    };
    page.SetStyle(QStringLiteral("经典风格"));
    page.Graphic().Chart.ShowLadder = true;
    page.View().Toggle(Text(daily::AveragePrice));
    page.View().ChooseLowerIndicator(Text(daily::MacdPane));
    TDailyPanel next(live_->Market.Services());
    next.LoadSettings(save(page).documentElement());
    next.SetCode({1, QStringLiteral("cu04")});
    EXPECT_TRUE(next.Graphic().Chart.ShowLadder);
    EXPECT_FALSE(next.View().IsShown(Text(daily::AveragePrice)));
    EXPECT_EQ(next.Graphic().Chart.LowerPane()->Caption, Text(daily::MacdPane));

    page.View().SwitchGroup(QStringLiteral("视图组合2"));
    const QDomDocument saved = save(page);
    TDailyPanel other(live_->Market.Services());
    other.LoadSettings(saved.documentElement());
    other.SetCode(page.GetCode());
    EXPECT_EQ(platform::XmlToBytes(save(other)), platform::XmlToBytes(saved));
    EXPECT_EQ(saved.documentElement().attribute(QStringLiteral("Code")), "1|cu03");
    EXPECT_EQ(other.Graphic().Chart.Panes.size(), 1u);
    EXPECT_FALSE(other.Graphic().Chart.Look.NewStyle);

    QDomElement own = saved.documentElement();
    own.setAttribute(QStringLiteral("UseLocalCode"), QStringLiteral("TRUE"));
    own.setAttribute(QStringLiteral("Code"), QStringLiteral("82|0102"));
    other.LoadSettings(own);
    EXPECT_EQ(other.GetCode(), (datacenter::TQuoteCode{82, QStringLiteral("0102")}));
    EXPECT_TRUE(other.GetUseSelfCode()) << "or the desk would hand it another code at once";
}

TEST_F(DailyPanelTest, ChangedTextsRemoveNoPanesOrLines) {
    WriteFile(QStringLiteral("User/DailyConst.xml"),
              R"(<?xml version="1.0" encoding="UTF-8"?>
                 <Root><configureText StrConst610="今日" StrConst103="价格" StrConst104="平均"
                                      ZBliangcang="量仓" ZBMACD="异同"/></Root>)");
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    ASSERT_FALSE(page.Graphic().Chart.Panes.empty());
    EXPECT_TRUE(page.Graphic().Chart.PricePane()->Find(QStringLiteral("价格")));
    EXPECT_EQ(page.Graphic().Chart.LowerPane()->Caption, QStringLiteral("量仓"));
    page.View().Toggle(QStringLiteral("平均"));
    page.View().ChooseLowerIndicator(QStringLiteral("异同"));
    QDomDocument saved;
    QDomElement node = saved.createElement(QStringLiteral("TDailyPanel"));
    saved.appendChild(node);
    page.SaveSettings(node);
    EXPECT_TRUE(saved.toString().contains(QStringLiteral("name=\"成交价\"")))
        << "or the next change loses it";
    EXPECT_EQ(node.attribute(QStringLiteral("Hidden")), QStringLiteral("均价"));
    EXPECT_EQ(node.attribute(QStringLiteral("LowerPane")), QStringLiteral("指数平滑异同平均线"));
    TDailyPanel next(live_->Market.Services());
    next.LoadSettings(node);
    next.SetCode(page.GetCode());
    EXPECT_FALSE(next.View().IsShown(QStringLiteral("平均")));
    EXPECT_EQ(next.Graphic().Chart.LowerPane()->Caption, QStringLiteral("异同"));
}

TEST_F(DailyPanelTest, TheChosenIndicatorReturnsAfterSeveralDaysAndComparisons) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    const auto lower = [&page] { return page.Graphic().Chart.LowerPane()->Caption; };
    const auto saved = [&page] {
        QDomDocument document;
        document.appendChild(document.createElement(QStringLiteral("TDailyPanel")));
        page.SaveSettings(document.documentElement());
        return document.documentElement().attribute(QStringLiteral("LowerPane"));
    };
    page.View().ChooseLowerIndicator(Text(daily::MacdPane));
    ASSERT_TRUE(page.View().AddDay());
    EXPECT_EQ(lower(), Text(daily::VolumePane));
    EXPECT_EQ(saved(), Text(daily::MacdPane));
    ASSERT_TRUE(page.View().RemoveDay());
    EXPECT_EQ(lower(), Text(daily::MacdPane));
    page.View().StartCompare({1, QStringLiteral("cu04")});
    EXPECT_EQ(lower(), Text(daily::VolumePane));
    page.View().EndCompare();
    EXPECT_EQ(lower(), Text(daily::MacdPane));
}

TEST_F(DailyPanelTest, TheUsersBackgroundOutlivesTheStyleFile) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    page.SetStyle(QStringLiteral("2013风格"));
    page.Graphic().Chart.Look.IscommonBackground = true;
    QDomDocument saved;
    saved.appendChild(saved.createElement(QStringLiteral("TDailyPanel")));
    page.SaveSettings(saved.documentElement());
    TDailyPanel next(live_->Market.Services());
    next.LoadSettings(saved.documentElement());
    next.SetStyle(QStringLiteral("2013风格"));  // as the desktop does after each load
    EXPECT_TRUE(next.Graphic().Chart.Look.IscommonBackground);
    next.SetStyle(QStringLiteral("2013风格"));
    EXPECT_FALSE(next.Graphic().Chart.Look.IscommonBackground) << "chosen anew, the style counts";
}

TEST_F(DailyPanelTest, MarksStayAtTheirMinutes) {
    WriteFile(QStringLiteral("KLineString/1#cu03.Str"),
              "1|2024-03-04 10:00:00|1|a|before\r\n1|2024/3/5 9:30:00|1|a|today\r\n"
              "1|2024-03-05 10:01:00|1|a|to come\r\n");
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    ASSERT_TRUE(Fills(page, 61));
    const auto slots = [&page] {
        std::vector<int> list;
        for (const TMarker& marker : page.Graphic().Chart.Markers)
            list.push_back(marker.Slot);
        return list;
    };
    EXPECT_EQ(slots(), (std::vector<int>{-1, 30, -1}));
    live_->Exchange.advance(60);
    ASSERT_TRUE(Fills(page, 62));
    EXPECT_EQ(slots(), (std::vector<int>{-1, 30, 61}));
    QTest::keyClick(&page.Graphic(), Qt::Key_Down);
    EXPECT_EQ(slots(), (std::vector<int>{60, 242 + 30, 242 + 61}));
    QTest::keyClick(&page.Graphic(), Qt::Key_Up);
    EXPECT_EQ(slots(), (std::vector<int>{-1, 30, 61}));
}

TEST_F(DailyPanelTest, MarketsDecideWhatTheMenuOffers) {
    WriteFile(QStringLiteral("User/DailyZBSet.ini"),
              platform::ToGbk(QStringLiteral(
                  "[均价]\n1=x\n[平滑均线]\n1=x\n[ShowStuckZBOfDownPart]\n-1=相对强弱指标\n")));
    Connect(Tuesday + 10 * 3600);
    const auto items = [](TDailyPanel& page) {
        QMenu menu;
        page.FillMenu(menu);
        QStringList texts;
        for (const QAction* action : menu.actions())
            texts += action->text();
        return texts;
    };
    TDailyPanel& page = Open("1|cu03");
    EXPECT_TRUE(items(page).contains(QStringLiteral("平滑均线")));
    EXPECT_FALSE(items(page).contains(QStringLiteral("均价")));
    EXPECT_FALSE(items(page).contains(QStringLiteral("更换指标"))) << "the lower pane is fixed";
    EXPECT_EQ(page.Graphic().Chart.LowerPane()->Caption, QStringLiteral("相对强弱指标"));
    EXPECT_FALSE(items(Open("5|600000")).contains(QStringLiteral("平滑均线")));

    // Without the file, the first markets have every option.
    const QString file = platform::AppPath(QStringLiteral("User/DailyZBSet.ini"));
    QFile::remove(file);
    TDailyPanel& first = Open("1|cu03");
    EXPECT_TRUE(first.View().HasOption(daily::AveragesPane));
    first.grab();
    EXPECT_TRUE(platform::TIniFile(file).ValueExists(QStringLiteral("不显示指标文本"), QStringLiteral("60")));
}

TEST_F(DailyPanelTest, WhatIsSwitchedOffStaysOffAndSeveralDaysLeaveOutTheAverages) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    TDailyView& view = page.View();
    const QString averages = Text(daily::AveragesPane);
    const QStringList names{Text(daily::AveragePrice), Text(daily::OpenInterest), Text(daily::TendencyPane),
                            averages};
    const auto shown = [&] {
        QStringList found;
        for (const QString& name : names)
            if (view.IsShown(name)) found += name;
        return found;
    };
    EXPECT_EQ(shown(), names);
    EXPECT_TRUE(view.SwitchGroup(view.Groups().back().Name));
    ASSERT_TRUE(view.AddDay());
    EXPECT_TRUE(view.SwitchGroup(view.Groups().front().Name));
    EXPECT_FALSE(view.IsShown(averages)) << "of several days";
    EXPECT_TRUE(view.RemoveDay());
    EXPECT_TRUE(view.IsShown(averages));

    for (const QString& name : names)
        view.Toggle(name);
    page.SetCode(page.GetCode());  // like a user who returns to the page
    EXPECT_EQ(shown(), QStringList());
    page.SetCode({1, QStringLiteral("cu04")});
    EXPECT_EQ(shown(), QStringList());
}

TEST_F(DailyPanelTest, EscEndsTheCrosshairAndThenTheComparison) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    page.SetActive(true);
    page.View().StartCompare({1, QStringLiteral("cu04")});
    page.Graphic().Chart.SetCrosshairShown(true);
    const auto escape = [&page] {
        bool used = false;
        pages::NC_KEY.Send(page, nullptr, Qt::Key_Escape, &used);
        return used;
    };
    page.Graphic().Chart.Cursor = {200, 100};  // the mouse has moved since
    EXPECT_TRUE(escape());
    EXPECT_FALSE(page.Graphic().Chart.CrosshairShown);
    EXPECT_LT(page.Graphic().Chart.Cursor.x(), 0);
    EXPECT_TRUE(page.View().Compares());
    EXPECT_TRUE(escape());
    EXPECT_FALSE(page.View().Compares());
    EXPECT_FALSE(escape());
}

TEST_F(DailyPanelTest, NoSizeIsTooSmall) {
    Connect(Tuesday + 10 * 3600);
    TDailyPanel& page = Open("1|cu03");
    ASSERT_TRUE(Fills(page, 61));
    TTickPanel2& ticks = OpenTicks("1|cu03");
    ASSERT_TRUE(WaitFor([&] { return ticks.Graphic().Chart.ValueCount() > 0; }));
    TDailyPanel& unknown = Open("1|none");
    TMiniDailyPanel bare(live_->Market.Services());
    for (const QSize size : {QSize(1, 1), QSize(30, 1), QSize(1, 30), QSize(60, 60), QSize(300, 120)}) {
        for (QWidget* one : std::initializer_list<QWidget*>{&page, &ticks, &unknown, &bare}) {
            one->resize(size);
            one->grab();
        }
        for (TSlotChart* chart :
             std::initializer_list<TSlotChart*>{&page.Graphic().Chart, &ticks.Graphic().Chart}) {
            chart->Cursor = QPointF(size.width(), size.height()) / 2;
            chart->SetCrosshairShown(true);
            chart->StepCursor(-1);
        }
    }
}

}  // namespace
}  // namespace intraday
