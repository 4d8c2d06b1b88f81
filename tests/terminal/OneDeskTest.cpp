#include <QDirIterator>

#include "datacenter/MarketFixture.h"
#include "details/DealListPane.h"
#include "details/DetailPage.h"
#include "details/RegisterPages.h"
#include "foundation/ValueFile.h"
#include "intraday/chart/ChartPainters.h"
#include "intraday/page/DailyPanel.h"
#include "intraday/RegisterPages.h"
#include "intraday/tick/TickPanel.h"
#include "kline/page/ChartPanel.h"
#include "kline/RegisterPages.h"
#include "platform/Gbk.h"
#include "quotetable/group/PriceManager.h"
#include "quotetable/RegisterPages.h"
#include "shell/Terminal.h"
#include "standin/StandInExchange.h"
#include "support/NotingDialogs.h"

namespace {

using datacenter::EPeriodKind;
using datacenter::TQuoteCode;

const TQuoteCode Code{82, QStringLiteral("0101")};
const QString PageName = QStringLiteral("全部");

/// The latest price and the day's volume, as a page shows them.
struct TShown {
    QString Price, Volume;

    bool operator==(const TShown&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const TShown& shown) {
        return out << shown.Price.toStdString() << " x " << shown.Volume.toStdString();
    }
};

/// The terminal with its delivered files, and a desktop with a single page that contains every component.
class TOneDeskTest : public datacenter::TProgramFolderTest {
protected:
    TOneDeskTest() {
        quotetable::RegisterPages(registry_);
        kline::RegisterPages(registry_);
        intraday::RegisterPages(registry_);
        details::RegisterPages(registry_);

        const QString delivered = QStringLiteral(DEPLOY_FOLDER);
        QDirIterator files(delivered, QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            const QString file = files.next();
            WriteFile(file.mid(delivered.size()), platform::ReadWholeFile(file));
        }
        exchange_.setNow(datacenter::TestMorning);
        foundation::SetPcClock([this] { return exchange_.now(); });
        EXPECT_TRUE(exchange_.start());
        Write(QStringLiteral("ServerListPre.xml"),
              QStringLiteral("<Servers><Server Name='test' Host='127.0.0.1' Port='%1' DemoUser='demo' "
                             "DemoPassword='demo'/></Servers>")
                  .arg(exchange_.ports().Login));
        const QString desk = QStringLiteral("newpages/LName_Main_DeskDefault/");
        Write(desk + QStringLiteral("DesktopConfig.xml"),
              QStringLiteral(
                  "<Desktop Active='%1' Code='82|0101' Style='2013风格'><Page File='%1.xml'/></Desktop>")
                  .arg(PageName));
        QString cells;
        for (const char* row :
             {"TZorvanPriceManager TChartPanel TDailyPanel", "TTickPanel2 TAcceptListGraph TDetailData"}) {
            cells += QStringLiteral("<Panel Split='H'>");
            for (const QString& name : QString::fromLatin1(row).split(u' '))
                cells += QStringLiteral("<Panel><Class CalssName='%1'/></Panel>").arg(name);
            cells += QStringLiteral("</Panel>");
        }
        Write(desk + QStringLiteral("pages/%1.xml").arg(PageName),
              QStringLiteral("<Page><Panel Split='V'>%1</Panel></Page>").arg(cells));
    }
    ~TOneDeskTest() override {
        terminal_.reset();
        foundation::ReloadConfig();
    }

    void Write(const QString& name, const QString& text) { WriteFile(name, platform::ToGbk(text)); }

    void Begin() {
        foundation::ReloadConfig();
        terminal_ = std::make_unique<shell::TTerminal>(registry_, parts_);
        terminal_->GetMarket().SetTimings(datacenter::QuickTimings());
        terminal_->Start();
        terminal_->GetLoginForm()->Login();
        ASSERT_TRUE(WaitFor([&] { return terminal_->GetMainForm().isVisible(); }))
            << terminal_->GetLoginForm()->GetStateText().toStdString();
    }
    shell::TDesktop& Desktop() { return *terminal_->GetMainForm().GetWorkspace().GetActive(); }
    /// The only component of this class.
    template <typename TPage>
    TPage& Page() {
        TPage* page = nullptr;
        for (shell::TPageSlot* slot : Desktop().FindPage(PageName)->GetSlots())
            if (!page) page = dynamic_cast<TPage*>(slot->Widget.data());
        return *page;
    }
    const datacenter::TQuoteRecord& Quote() {
        return *terminal_->GetMarket().Services().Prices.GetQuoteRecord(Code);
    }

    bool IsOnline() {
        const auto sessions = terminal_->GetMarket().GetStatus();
        return std::any_of(sessions.begin(), sessions.end(), [](const datacenter::TSessionStatus& session) {
            return session.State == datacenter::ESessionState::Ready;
        });
    }

    TShown InTable() {
        auto& page = Page<quotetable::TZorvanPriceManager>();
        const quotetable::TPriceGrid& grid = page.Grid();
        const int row = int(page.GetGridCodes().indexOf(Code)) + 1;
        const auto cell = [&](int field) { return grid.GetCellText(grid.PositionOfColumn(field), row).Text; };
        return {cell(datacenter::FieldLast), cell(datacenter::FieldVolume)};
    }
    TShown InBars() {
        const kline::TChart& chart = Page<kline::TChartPanel>().Chart();
        const kline::TSubGraphic* pane = chart.Pane(0);
        const controls::TKLineSeries* candles = pane ? pane->KLineSeries() : nullptr;
        if (!candles || candles->GetCount() == 0) return {};
        quint32 volume = 0;
        for (const datacenter::TKLineBar& bar : chart.Bars().Bars)
            volume += bar.Time >= datacenter::TestMorning / 86400 * 86400 ? bar.Volume : 0;
        return {kline::ValueText(*pane, pane->Left, candles->BarFromNewest(0).Close, chart.Bars().Decimals),
                QString::number(volume)};
    }
    static TShown InSlots(const intraday::TSlotChart& chart) {
        if (chart.ValueCount() == 0) return {};
        const intraday::TDailyCARecord newest = chart.Main.Minutes.Records().back();
        return {intraday::PaneValueText(chart, *chart.PricePane(), newest.Last),
                QString::number(newest.DayVolume)};
    }
    TShown InDeals() {
        const std::vector<pages::TDeal> deals = Page<details::TAcceptListGraph>().ShownDeals();
        if (deals.empty()) return {};
        const auto& codes = terminal_->GetMarket().Services().Codes;
        const pages::TDealWords words{};
        const pages::TDealTexts texts(codes, Code, words);
        return {texts.Price(deals.back().Price).Text, texts.Volume(deals.back().TotalVolume)};
    }
    TShown InDetails() {
        const details::TDetailView& table = Page<details::TDetailData>().View();
        const auto cell = [&](int field) { return table.CellText(table.Count() - 1, field); };
        return {cell(pages::DealPrice), cell(pages::DealTotalVolume)};
    }
    /// Waits until every component shows the latest trade, and reports those that don't.
    void ExpectAgreement(const char* when) {
        SCOPED_TRACE(when);
        const auto& services = terminal_->GetMarket().Services();
        const auto quote = [&] {
            return TShown{services.Prices.GetFieldText(Code, datacenter::FieldLast).Text,
                          services.Prices.GetFieldText(Code, datacenter::FieldVolume).Text};
        };
        const auto shown = [&] {
            return std::vector{InTable(),
                               InBars(),
                               InSlots(Page<intraday::TDailyPanel>().Graphic().Chart),
                               InSlots(Page<intraday::TTickPanel2>().Graphic().Chart),
                               InDeals(),
                               InDetails()};
        };
        WaitFor([&] { return Quote().Volume > volume_ && shown() == std::vector(6, quote()); }, 5000);
        EXPECT_EQ(shown(), std::vector(6, quote())) << "table, bars, minutes, ticks, deals, details";
        EXPECT_GT(Quote().Volume, volume_);
        volume_ = Quote().Volume;
    }

    TNotingDialogs dialogs_;
    pages::TPageRegistry registry_;
    pages::TPartRegistry parts_;
    standin::StandInExchange exchange_;
    std::unique_ptr<shell::TTerminal> terminal_;
    quint32 volume_ = 0;
};

/// All components have to load, update with the same trades and show the same values, whatever happens in
/// between.
TEST_F(TOneDeskTest, EveryPageTellsTheSame) {
    Begin();
    Page<kline::TChartPanel>().SetPeriod(EPeriodKind::MinuteBars, 1);
    Page<details::TDetailData>().ShowPeriod(EPeriodKind::Ticks, 1);
    // Returns to the first code before any answer has arrived. Nothing may be requested twice, and everything
    // still has to load.
    Desktop().SetCode({82, QStringLiteral("0102")});
    Desktop().SetCode(Code);
    ExpectAgreement("filled");
    exchange_.advance(20);
    ExpectAgreement("after trades within the minute");
    exchange_.advance(150);
    ExpectAgreement("after whole minutes");

    exchange_.stop();
    ASSERT_TRUE(WaitFor([&] { return !IsOnline(); }));
    const auto tell = [this](bool isLost) {
        return Page<kline::TChartPanel>().Chart().IsLost == isLost &&
               Page<intraday::TDailyPanel>().Graphic().Chart.IsLost == isLost &&
               Page<intraday::TTickPanel2>().Graphic().Chart.IsLost == isLost;
    };
    EXPECT_TRUE(WaitFor([&] { return tell(true); }, 5000)) << "the charts say that their prices stand still";
    exchange_.advance(200);
    ASSERT_TRUE(exchange_.start(exchange_.ports()));
    ExpectAgreement("after a lost connection");
    EXPECT_TRUE(WaitFor([&] { return tell(false); }));
    exchange_.advance(20);
    ExpectAgreement("live again");

    terminal_->End();
    terminal_.reset();
    exchange_.advance(60);
    Begin();
    EXPECT_EQ(Page<kline::TChartPanel>().Model().Id().Kind, EPeriodKind::MinuteBars);
    Page<details::TDetailData>().ShowPeriod(EPeriodKind::Ticks, 1);
    ExpectAgreement("the desktop opened again");
    EXPECT_TRUE(dialogs_.Shown.isEmpty()) << dialogs_.Shown.join(u'\n').toStdString();
}

TEST_F(TOneDeskTest, EveryPageFollowsARenamedSpread) {
    Begin();
    const TQuoteCode now{82, QStringLiteral("0102")};
    Q_EMIT Page<quotetable::TZorvanPriceManager>().CodeReplaced(Code, now);
    EXPECT_EQ(Desktop().GetCode(), now);
    for (const shell::TPageSlot* slot : Desktop().FindPage(PageName)->GetSlots())
        EXPECT_TRUE(WaitFor([&] { return slot->Component->GetCode() == now; }))
            << slot->Placed.Name.toStdString();
}

}  // namespace
