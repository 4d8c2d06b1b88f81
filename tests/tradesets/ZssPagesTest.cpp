// Tests of what only the market makers' pages have.

#include "tradedesk/NumberBox.h"
#include "tradesets/SetsFixture.h"

namespace {

class ZssPagesTest : public TSetsFixture {
protected:
    ZssPagesTest() : TSetsFixture(Maker) {}
};

}  // namespace

TEST_F(ZssPagesTest, AnOrderAtAnyPriceSaysSoAndNoQuoteTurnsItIntoALimit) {
    Login();
    tradedesk::TOrderForm& form = OpenForm();
    QAbstractButton* const market = FindButton(form, QStringLiteral("市价"));
    market->click();
    EXPECT_FALSE(PriceBox(form).isEnabled());
    Order(form, QStringLiteral("50000"), QStringLiteral("1"));  // the price in the box is ignored
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("价格: 市价")));
    EXPECT_EQ(form.focusWidget(), &AmountBox(form)) << "where the next one begins";
    ASSERT_TRUE(WaitFor([&] { return Requests("1|").size() == 1; }));
    EXPECT_TRUE(Requests("1|")[0].startsWith("1|CU04|1|0|1|1|"));
    ASSERT_TRUE(WaitFor([&] { return !Form(); }));

    // When the option is switched off, the box has 0 again, which isn't a valid price.
    tradedesk::TOrderForm& next = OpenForm();
    FindButton(next, QStringLiteral("市价"))->click();
    FindButton(next, QStringLiteral("市价"))->click();
    Order(next, PriceBox(next).text(), QStringLiteral("1"));
    EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("请填写价格"));
}

TEST_F(ZssPagesTest, AStopOrderIsWholeAndWithdrawnOnlyWhenConfirmed) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("2"));
    ASSERT_TRUE(Server.Deal(Row(List(QStringLiteral("委托查询"))).value(1).toInt(), 2, 50000));
    // Some servers have 买 for 买入, and separators and decimals in numbers.
    Server.SetAnswer(
        13, QStringLiteral("查询成功|品种;买卖;手数;挂单;可用;均价;盈亏|CU04;买;2.00;0;2;50,000.00;0"));
    controls::TReportList& positions = List(QStringLiteral("持仓查询"));
    QAbstractButton* button = nullptr;
    for (auto* candidate : Pages->findChildren<QAbstractButton*>())
        if (candidate->text() == QStringLiteral("止盈止损") && candidate->isVisible()) button = candidate;
    ASSERT_TRUE(button);
    button->click();
    EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("请选择合约"));
    ASSERT_TRUE(WaitFor([&] { return !positions.Rows().empty(); }));
    QTest::mouseClick(positions.viewport(), Qt::LeftButton, {},
                      positions.visualRect(positions.model()->index(0, 0)).center());
    // After a change of the contract, the prices are those of its position, if there is one.
    auto* const code = button->parentWidget()->findChildren<QLineEdit*>()[0];
    const auto boxes = button->parentWidget()->findChildren<tradedesk::TNumberBox*>();
    for (const char16_t* typed : {u"CU03", u"cu04"}) {
        boxes[0]->setValue(51000);
        code->clear();
        QTest::keyClicks(code, QString::fromUtf16(typed));
        button->click();
        EXPECT_EQ(Dialogs.Shown.last() == QStringLiteral("请点击要止盈止损的持仓"), code->text() == u"CU03");
    }
    // Both prices are that of the position, so the stop would be triggered at once.
    EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("止盈价和止损价不能相同"));
    boxes[0]->setValue(49000);  // would also be triggered at once
    button->click();
    EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("卖出时止盈价应高于止损价"));
    boxes[0]->setValue(51000.5);
    Dialogs.Answer = false;
    const auto quoteCode = trading::FindQuoteCodeOfTradeCode(services_.Codes, QStringLiteral("CU04"));
    services_.Prices.GetRecordByIndex(services_.Tables.Find(quoteCode)->GlobalIndex)->Bid[0].Price = 49990;
    button->setFocus();
    button->click();
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("现在的价格是 49990，已经到了止盈价或止损价")));
    EXPECT_EQ(Pages->window()->focusWidget(), boxes[0]);
    Dialogs.Answer = true;
    EXPECT_TRUE(Requests("132|").isEmpty());
    button->click();
    boxes[0]->setValue(52000.5);  // for the next stop
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.last().contains(QStringLiteral("成功")); }));
    EXPECT_EQ(boxes[0]->value(), 52000.5);
    EXPECT_TRUE(Requests("132|")[0].startsWith("132|CU04|2|2|demo|51000.5|50000|"));

    controls::TReportList& stops = List(QStringLiteral("止盈止损"));
    ASSERT_TRUE(WaitFor([&] { return !stops.Rows().empty(); }));
    // While the question is open, the same number comes to mean another stop.
    Dialogs.WhileAsking = [&] {
        Server.SetAnswer(130, QStringLiteral("查询成功|序号;品种;买卖;手数;时间;止损价;止盈价;状态|"
                                             "%1;CU03;买入;60;090000;50000;40000;等待|")
                                  .arg(Row(stops)[0]));
        static_cast<tradedesk::TListPage*>(stops.parentWidget())->Refresh();
        ASSERT_TRUE(WaitFor([&] { return Row(stops).value(1) == QStringLiteral("CU03"); }));
    };
    stops.Select(0);
    QTest::keyClick(&stops, Qt::Key_Delete);
    Dialogs.WhileAsking = {};
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("CU03 买入 数量60")));
    EXPECT_TRUE(Requests("131|").isEmpty());
    for (const bool yes : {false, true}) {
        Dialogs.Answer = yes;
        stops.Select(0);
        QTest::keyClick(&stops, Qt::Key_Delete);
        if (yes) QTest::keyClick(&stops, Qt::Key_Delete);
        EXPECT_EQ(WaitFor([&] { return !Requests("131|").isEmpty(); }, yes ? 10000 : 200), yes);
    }
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("正在撤销")));
    EXPECT_TRUE(WaitFor([&] { return Row(stops).value(7) == QStringLiteral("已撤销"); }));
}
