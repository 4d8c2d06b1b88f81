#include "details/DealListPane.h"

#include <QAction>
#include <QMenu>
#include <QPointer>

#include "details/DealListPopup.h"
#include "DetailsFixture.h"

using namespace details;

namespace {

class DealListPaneTest : public TDetailsTest {
protected:
    void Open(const datacenter::TQuoteCode& code) {
        pane_.emplace(*services_, nullptr);
        pane_->resize(300, 400);
        pane_->show();
        live_.Add(*pane_);
        pane_->SetCode(code);
        ASSERT_TRUE(live_.Subscribe());
        ASSERT_TRUE(WaitFor([&] { return !pane_->ShownDeals().empty(); }));
    }
    void Choose(const QString& item) {
        for (QAction* action : pane_->findChild<QMenu*>()->actions())
            if (action->text() == item) return action->trigger();
        FAIL() << item.toStdString();
    }

    std::optional<TAcceptListGraph> pane_;
};

}  // namespace

TEST_F(DealListPaneTest, ShowsTheNewestTradesAndHidesSmallOnes) {
    datacenter::TProductTradeTime times;
    times.Sessions = {{{5, 1435}}};
    times.AcceptDot = 1;
    live_.Exchange.setTradeTime(fruit_.Market, times);
    Connect();
    Open(cu03_);
    Advance(20);
    ASSERT_TRUE(WaitFor([&] { return pane_->ShownDeals().back().Time == live_.Exchange.now(); }));
    const size_t all = pane_->ShownDeals().size();
    pane_->SetBigOrders(8);
    EXPECT_LT(pane_->ShownDeals().size(), all);
    EXPECT_TRUE(WaitFor([&] { return pane_->ShownDeals().size() == all; })) << "from the whole day";
    for (const pages::TDeal& deal : pane_->ShownDeals())
        EXPECT_GE(deal.Volume, 8u);
    pane_->SetBigOrders({});
    EXPECT_EQ(pane_->ShownDeals().size(), all);
    // A lot of this market is stored as 10, as its volumes have a decimal.
    pane_->SetCode(fruit_);
    pane_->SetBigOrders(1);
    pane_->SetCode(cu03_);
    EXPECT_TRUE(WaitFor([&] { return pane_->ShownDeals().size() == all; }));
    pane_->SetBigOrders({});

    for (int click = 0; click < 20; ++click)
        Choose(QStringLiteral("缩小字体"));
    EXPECT_LT(pane_->ShownDeals().size(), 30u) << "rows that can still be read";
}

TEST_F(DealListPaneTest, TheFormFollowsTheMarket) {
    Connect();
    Open(cu03_);
    EXPECT_EQ(pane_->Form(), EDealForm::Parts);
    pane_->SetCode(stock_);  // trades of stocks don't open or close positions
    EXPECT_EQ(pane_->Form(), EDealForm::Short);
    pane_->SetCode(fruit_);
    EXPECT_EQ(pane_->Form(), EDealForm::Parts);
}

TEST_F(DealListPaneTest, AStyleMayNameTheMarketsButKeepsTheUsersFont) {
    WriteFile(QStringLiteral("NewPages_Css/plain/AcceptList.xml"),
              "<Root><AcceptList NewStyle=\"FALSE\"/><NoHaveAllAttributes>1</NoHaveAllAttributes></Root>");
    Connect();
    Open(stock_);
    const size_t rows = pane_->ShownDeals().size();
    for (int click = 0; click < 3; ++click)
        Choose(QStringLiteral("放大字体"));
    const size_t fewer = pane_->ShownDeals().size();
    EXPECT_LT(fewer, rows);
    pane_->SetStyle(QStringLiteral("plain"));
    EXPECT_EQ(pane_->ShownDeals().size(), fewer);
    pane_->SetCode(cu03_);
    EXPECT_EQ(pane_->Form(), EDealForm::Short);
}

TEST_F(DealListPaneTest, ThePopupPagesBackAndGoesWithItsPane) {
    Connect();
    Open(cu03_);
    Choose(QStringLiteral("详细成交列表"));
    QPointer<TDetailAcceptListGraph> popup = pane_->findChild<TDetailAcceptListGraph*>();
    ASSERT_TRUE(popup);
    ASSERT_TRUE(WaitFor([&] { return popup->Feed().Deals().size() == 399; }));
    popup->Table().SetCurrentRow(0);
    popup->Table().MoveBy(Qt::Key_Up);
    ASSERT_TRUE(WaitFor([&] { return popup->Feed().Deals().size() == Ticks(cu03_).size() - 1; }));
    EXPECT_EQ(popup->Table().CurrentRow(), 51);  // one above the row that was first before

    bool handled = false;
    pages::NC_KEY.Send(*pane_, nullptr, Qt::Key_Escape, &handled);
    EXPECT_TRUE(handled);
    EXPECT_FALSE(popup->isVisible());
    Choose(QStringLiteral("详细成交列表"));
    EXPECT_TRUE(popup->Feed().Deals().empty()) << "as old as its last use";
    pane_.reset();
    EXPECT_FALSE(popup);
}

TEST_F(DealListPaneTest, WorksWithoutItsFiles) {
    QDir(platform::GetUserFolder()).removeRecursively();
    ForgetTexts();
    Connect();
    Open(cu03_);
    EXPECT_EQ(pane_->GetCaption(), QStringLiteral("成交列表"));
    EXPECT_FALSE(pane_->grab().isNull());
}
