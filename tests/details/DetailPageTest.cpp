#include "details/DetailPage.h"

#include <QApplication>
#include <QSpinBox>

#include "details/DetailWindow.h"
#include "DetailsFixture.h"
#include "pages/SharedState.h"
#include "standin/SlowLine.h"

using namespace details;
using datacenter::EPeriodKind;
using datacenter::TKLineBar;

namespace {

class DetailPageTest : public TDetailsTest {
protected:
    void Open(const datacenter::TQuoteCode& code) {
        page_.emplace(*services_, chart_, nullptr);
        page_->resize(700, 400);
        page_->show();
        live_.Add(*page_);
        page_->SetCode(code);
        ASSERT_TRUE(live_.Subscribe());
        ASSERT_TRUE(WaitForRows());
    }
    bool WaitForRows() {
        return WaitFor([&] { return page_->View().CurrentRow() > 0; });
    }
    const std::vector<TKLineBar>& Bars() const {
        return dynamic_cast<TDetailKLineData&>(page_->View()).Feed().Bars();
    }
    std::vector<TKLineBar> FreshBars(EPeriodKind kind, int multiplier) {
        const auto& formula = *live_.Exchange.book().Find(page_->GetCode());
        return datacenter::FoldBars(
            services_->Codes, {page_->GetCode(), kind, multiplier},
            formula.Bars(std::min(kind, EPeriodKind::Day), live_.Exchange.now(), 750));
    }
    TFrmDetailData* AllData() const {
        for (QWidget* window : QApplication::topLevelWidgets()) {
            auto* found = qobject_cast<TFrmDetailData*>(window);
            if (found && found->isVisible()) return found;
        }
        return nullptr;
    }

    std::shared_ptr<pages::TLastChart> chart_ = std::make_shared<pages::TLastChart>();
    std::optional<TDetailData> page_;
};

bool SameEnd(const std::vector<TKLineBar>& shown, const std::vector<TKLineBar>& fresh, size_t count) {
    if (shown.size() < count || fresh.size() < count) return false;
    return std::equal(shown.end() - static_cast<std::ptrdiff_t>(count), shown.end(),
                      fresh.end() - static_cast<std::ptrdiff_t>(count),
                      [](const TKLineBar& a, const TKLineBar& b) {
                          return a.Time == b.Time && a.Open == b.Open && a.High == b.High && a.Low == b.Low &&
                                 a.Close == b.Close && a.Volume == b.Volume && a.Amount == b.Amount;
                      });
}

}  // namespace

TEST_F(DetailPageTest, BarsPageBackWithoutAHoleAndStayRightLive) {
    Connect();
    Open(cu03_);
    for (const auto& [kind, multiplier] :
         {std::pair(EPeriodKind::FiveMinuteBars, 2), std::pair(EPeriodKind::Week, 1)}) {
        page_->ShowPeriod(kind, multiplier);
        ASSERT_TRUE(WaitForRows());
        for (int page = 0; page < 3; ++page) {
            const size_t before = Bars().size();
            if (!page_->View().LoadOlder()) break;
            ASSERT_TRUE(WaitFor([&] { return Bars().size() > before; }));
        }
        EXPECT_TRUE(SameEnd(Bars(), FreshBars(kind, multiplier), Bars().size() - 1));
        Advance(11 * 60);
        const std::vector<TKLineBar> fresh = FreshBars(kind, multiplier);
        EXPECT_TRUE(WaitFor([&] { return SameEnd(Bars(), fresh, 5); })) << static_cast<int>(kind);
    }
    // Bars of the previous code must not be shown for the new one.
    page_->SetCode(fruit_);
    EXPECT_TRUE(Bars().empty());
    ASSERT_TRUE(WaitForRows());
    EXPECT_TRUE(SameEnd(Bars(), FreshBars(EPeriodKind::Week, 1), 5));
}

TEST_F(DetailPageTest, MinutesGoOnLive) {
    Connect();
    Open(cu03_);
    EXPECT_EQ(page_->GetCodes(), QList{cu03_});
    const auto& formula = *live_.Exchange.book().Find(cu03_);
    Advance(130);
    const auto expected = formula.Minutes(formula.TradingDay(live_.Exchange.now()), live_.Exchange.now());
    ASSERT_TRUE(WaitFor([&] { return page_->View().CurrentRow() + 2 == std::ssize(expected); }));
}

TEST_F(DetailPageTest, FollowsTheChartsPeriodOnReload) {
    Connect();
    Open(cu03_);
    chart_->Period = {static_cast<int>(EPeriodKind::Minutes), 1};
    page_->Reload();
    EXPECT_TRUE(dynamic_cast<TDetailAcceptListGraph1*>(&page_->View()));
    chart_->Period = {static_cast<int>(EPeriodKind::FiveMinuteBars), 6};
    page_->Reload();
    EXPECT_TRUE(page_->View().Caption().contains(QStringLiteral("30分钟线")));
}

// The bars that the user asks for are those of the period, each of them whole.
TEST_F(DetailPageTest, AllDataCountsBarsOfThePeriod) {
    Connect();
    Open(cu03_);
    for (const auto& [kind, multiplier] : {std::pair(EPeriodKind::Month, 2), std::pair(EPeriodKind::Week, 1),
                                           std::pair(EPeriodKind::FiveMinuteBars, 3)}) {
        page_->ShowPeriod(kind, multiplier);
        page_->ShowAllData();
        AllData()->findChildren<QSpinBox*>()[1]->setValue(12);
        AllData()->Download();
        const TOwnerDrawGrid& grid = AllData()->Grid();
        ASSERT_TRUE(WaitFor([&] { return grid.DataRowCount() == 12; })) << int(kind);
        const std::vector<TKLineBar> fresh = FreshBars(kind, multiplier);
        constexpr int Volume = 5;
        EXPECT_EQ(grid.CellText(Volume, 0).toUInt(), fresh[fresh.size() - 12].Volume) << int(kind);
    }
}

TEST_F(DetailPageTest, AllDataInItsOwnWindow) {
    Connect();
    Open(stock_);
    page_->ShowPeriod(EPeriodKind::Ticks, 1);
    page_->ShowAllData();
    ASSERT_TRUE(AllData());
    TOwnerDrawGrid& grid = AllData()->Grid();
    // The window and the page load separately, and each has to get its own answer.
    const int trades = static_cast<int>(Ticks(stock_).size()) - 1;
    ASSERT_TRUE(WaitFor([&] { return grid.DataRowCount() == trades; }));
    ASSERT_TRUE(WaitForRows());

    grid.ClickHeading(6);
    const QStringList lines = QString::fromLatin1(AllData()->ExportText(grid)).split(QStringLiteral("\r\n"));
    EXPECT_EQ(lines.size(), trades + 2);
    EXPECT_EQ(lines[1].split(u',').value(6), QStringLiteral("9"));
    EXPECT_EQ(lines[trades].split(u',').value(6), QStringLiteral("1"));

    // With another code, the old rows disappear, and the new ones are loaded at once.
    page_->SetCode(cu03_);
    ASSERT_TRUE(live_.Subscribe());
    ASSERT_TRUE(WaitForRows());
    standin::SetSlowLine("0.2,0.2,0");
    page_->ShowAllData();
    EXPECT_EQ(grid.DataRowCount(), 0);
    WaitFor([] { return false; }, 30);
    standin::SetSlowLine("off");  // for the trades that overtake the answer
    live_.Exchange.advance(30);
    EXPECT_TRUE(WaitFor([&] { return grid.DataRowCount() > 0; }));
    const QString newest = AllData()->ExportText(grid).split('\n').value(grid.DataRowCount());
    const auto time = int(Ticks(cu03_)[size_t(grid.DataRowCount())].Time % foundation::SecondsPerDay);
    EXPECT_TRUE(newest.contains(QTime(0, 0).addSecs(time).toString(QStringLiteral("HH:mm:ss"))))
        << "trades on the way became one: " << newest.toStdString();

    grid.SetColWidth(1, 123);
    AllData()->close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(AllData());
    page_->ShowAllData();
    EXPECT_EQ(AllData()->Grid().ColWidth(1), 123);
}
