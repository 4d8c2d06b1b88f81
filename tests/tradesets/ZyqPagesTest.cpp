// Tests of what only the forward contracts' pages have.

#include <QMenu>
#include <QTimer>

#include "foundation/Times.h"
#include "support/ModalWindow.h"
#include "tradedesk/NumberBox.h"
#include "tradesets/SetsFixture.h"

using standin::TFault;

namespace {

class ZyqPagesTest : public TSetsFixture {
protected:
    ZyqPagesTest() : TSetsFixture(Forward) {}

    void AddPreOrder(const QString& price) {
        tradedesk::TOrderForm& form = OpenForm();
        FindButton(form, QStringLiteral("加入预埋委托"))->click();
        Order(form, price, QStringLiteral("1"));
        EXPECT_EQ(Dialogs.Shown.last(),
                  QStringLiteral("委托 CU04 买入开仓 价格%1 数量1\r\n\r\n设置预埋单成功").arg(price));
        ASSERT_TRUE(WaitFor([&] { return !Form(); }));
    }
    /// Adds orders at 50001, 50002 and so on.
    void AddPreOrders(int count) {
        for (int price = 50001; price <= 50000 + count; ++price)
            AddPreOrder(QString::number(price));
    }
    controls::TReportList& PreOrders() { return List(QStringLiteral("预埋单")); }
    /// The states of the prepared orders, from the newest to the oldest.
    QStringList States() {
        QStringList states;
        for (const controls::TReportRow& row : PreOrders().Rows())
            states += row.Cells[0];
        return states;
    }
    void Press(const QString& caption) {
        for (auto* button : Pages->findChildren<QAbstractButton*>())
            if (button->text() == caption && button->isVisible()) return button->click();
        FAIL() << caption.toStdString();
    }
    const QString Waiting = QStringLiteral("待提交"), Sent = QStringLiteral("已提交");
};

}  // namespace

TEST_F(ZyqPagesTest, PreOrdersGoOutOnceAndStopAtTheFirstWithoutAnAnswer) {
    Login();
    AddPreOrders(4);
    EXPECT_TRUE(Requests("1|").isEmpty());
    EXPECT_TRUE(Client->GetEndWarning().contains(QStringLiteral("4张预埋单")));
    PreOrders().Select(3);
    Press(QStringLiteral("选择删除"));
    EXPECT_EQ(States(), QStringList({Waiting, Waiting, Waiting, QStringLiteral("已删除")}));

    Server.TradeServer().SetFault({TFault::EKind::Close}, "|50003|");
    const auto told = Dialogs.Shown.size();
    Press(QStringLiteral("全部发出"));
    EXPECT_TRUE(Dialogs.Shown[told].contains(QStringLiteral("demo有3张")));
    Press(QStringLiteral("全部发出"));  // ignored while orders are being sent
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == told + 2; }));
    // A single message names the order without an answer and the one after it.
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("价格50003")));
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("价格50004 数量1\r\n没有发出")));
    EXPECT_EQ(Requests("1|").size(), 2);
    EXPECT_EQ(States(), QStringList({Waiting, Sent, Sent, QStringLiteral("已删除")}));
    EXPECT_TRUE(Row(PreOrders(), 2)[9].contains(QStringLiteral("委托号为")));

    // Without the server, the order can't be sent, so it is still waiting.
    Server.TradeServer().Refuse(true);
    Press(QStringLiteral("全部发出"));
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == told + 4; }));
    EXPECT_EQ(States()[0], Waiting);
    Server.TradeServer().Refuse(false);
    Press(QStringLiteral("全部发出"));
    EXPECT_TRUE(WaitFor([&] { return States()[0] == Sent; }));
    EXPECT_TRUE(WaitFor([&] { return Requests("1|").size() == 3; }));
    EXPECT_TRUE(WaitFor([&] { return Client->GetEndWarning().isEmpty(); }));
}

TEST_F(ZyqPagesTest, PreOrdersCanBeDeletedWhileOthersAreSent) {
    Login();
    AddPreOrders(3);
    PreOrders();
    Press(QStringLiteral("全部发出"));
    Press(QStringLiteral("全部删除"));
    const QString deleted = QStringLiteral("已删除");
    EXPECT_TRUE(WaitFor([&] { return Row(PreOrders(), 2)[9].contains(QStringLiteral("委托号为")); }));
    EXPECT_EQ(States(), QStringList({deleted, deleted, Sent}));
    EXPECT_EQ(Requests("1|").size(), 1);

    // An order that waits for the answer to another request isn't marked as sent yet.
    AddPreOrder(QStringLiteral("50004"));
    Server.TradeServer().SetFault({TFault::EKind::Delay, 500}, "|50009|");
    Order(OpenForm(), QStringLiteral("50009"), QStringLiteral("1"));
    PreOrders();
    Press(QStringLiteral("全部发出"));
    EXPECT_EQ(States()[0], Waiting);
    const auto told = Dialogs.Shown.size();
    Press(QStringLiteral("全部删除"));
    EXPECT_EQ(States()[0], deleted);
    // The question, and the answer to the other order.
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == told + 2; }));
    EXPECT_FALSE(WaitFor([&] { return Requests("1|").size() > 2; }, 200));
}

TEST_F(ZyqPagesTest, RefusedPreOrdersStayInViewAndAreNamedOnce) {
    Login();
    AddPreOrders(3);
    PreOrders();
    Press(QStringLiteral("未发出"));
    Server.SetAnswer(1, QStringLiteral("错误：资金不足"));  // for the first order
    const auto told = Dialogs.Shown.size();
    Press(QStringLiteral("全部发出"));
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == told + 2; }));
    EXPECT_TRUE(Dialogs.Shown.last().startsWith(QStringLiteral("有1张预埋单没有成功")));
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("价格50001 数量1\r\n错误：资金不足")));
    EXPECT_EQ(States(), QStringList(Sent));
    EXPECT_EQ(Row(PreOrders())[9], QStringLiteral("错误：资金不足"));
    PreOrders().Select(0);
    Press(QStringLiteral("选择删除"));
    EXPECT_EQ(States(), QStringList());
}

TEST_F(ZyqPagesTest, PreOrdersOfAnEarlierDayAreNamedAsSuch) {
    Login();
    AddPreOrder(QStringLiteral("50001"));
    PreOrders();
    const QString old = QStringLiteral("其中1张是以前的交易日准备的");
    const auto sleep = [] {
        foundation::SetPcClock([now = foundation::PcNow() + foundation::SecondsPerDay] { return now; });
    };
    // The question stays open overnight, and has to be asked again.
    Dialogs.WhileAsking = sleep;
    Press(QStringLiteral("全部发出"));
    Dialogs.WhileAsking = {};
    EXPECT_FALSE(Dialogs.Shown[Dialogs.Shown.size() - 2].contains(old));
    EXPECT_EQ(States(), QStringList(Waiting));
    Press(QStringLiteral("全部发出"));
    foundation::SetPcClock({});
    EXPECT_TRUE(Dialogs.Shown.last().contains(old)) << Dialogs.Shown.last().toStdString();
    EXPECT_TRUE(WaitFor([&] { return Requests("1|").size() == 1; }));
}

TEST_F(ZyqPagesTest, AnAutoOrderNeedsItsTriggerAndIsOnlyNoted) {
    Login();
    tradedesk::TOrderForm& form = OpenForm();
    FindButton(form, QStringLiteral("加入预埋委托"))->click();
    FindButton(form, QStringLiteral("加入自动单"))->click();
    EXPECT_FALSE(FindButton(form, QStringLiteral("加入预埋委托"))->isChecked());
    Order(form, QStringLiteral("50000"), QStringLiteral("1"));
    EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("请填写触发价格"));
    form.findChild<tradedesk::TNumberBox*>()->setValue(50010.5);
    FindButton(form, QStringLiteral("买入开仓"))->setFocus();
    Order(form, QStringLiteral("50000"), QStringLiteral("1"));
    EXPECT_EQ(form.focusWidget(), &PriceBox(form)) << "the next Enter would add another one";
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("不会自动发出")));
    controls::TReportList& orders = List(QStringLiteral("自动单"));
    EXPECT_EQ(Row(orders).value(8), QStringLiteral("50010.5"));
    EXPECT_TRUE(Client->GetEndWarning().contains(QStringLiteral("1张自动单")));
    Press(QStringLiteral("全部删除"));
    EXPECT_EQ(Client->GetEndWarning(), QString());
    EXPECT_TRUE(Requests("1|").isEmpty());
}

TEST_F(ZyqPagesTest, OnANewDayOrdersAreNotStoredUnasked) {
    Login();
    tradedesk::TOrderForm& form = OpenForm();
    QAbstractButton& tick = *FindButton(form, QStringLiteral("加入自动单"));
    auto* const day = form.findChild<QTimer*>(QString(), Qt::FindDirectChildrenOnly);
    for (const bool isLeftOpen : {false, true}) {
        tick.setChecked(true);
        for (const int days : {0, 1}) {
            foundation::SetPcClock(
                [now = foundation::PcNow() + days * foundation::SecondsPerDay] { return now; });
            if (isLeftOpen) {
                day->start(0);
                QTest::qWait(20);
            } else {
                form.hide();
                form.show();
            }
            EXPECT_EQ(tick.isChecked(), days == 0);
        }
    }
    foundation::SetPcClock({});
}

TEST_F(ZyqPagesTest, AFilterHidesOnlyWhatHasEndedAndSaysSo) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("2"));
    const controls::TReportList& orders = List(QStringLiteral("委托查询"));
    ASSERT_EQ(orders.Rows().size(), 2u);
    Press(QStringLiteral(">>"));
    EXPECT_FALSE(FindButton(*Pages, QStringLiteral("8 已报"))->isEnabled());
    Press(QStringLiteral("A 已成"));
    Press(QStringLiteral("<<"));
    EXPECT_EQ(orders.Rows().size(), 2u);
    ASSERT_TRUE(Server.Deal(Row(orders).value(1).toInt(), 2, 50000));
    ASSERT_TRUE(WaitFor([&] { return orders.Rows().size() == 1; }));
    EXPECT_EQ(Requests("11|").size(), Requests("11|demo||123456789ABC|").size());
    const platform::TIniFile file(folder_.filePath(QStringLiteral("ZyqQueryState.ini")));
    EXPECT_FALSE(file.ReadBool(QStringLiteral("QueryState"), QStringLiteral("chkQS_A"), true));
    Press(QStringLiteral("筛\n选\n中"));
    EXPECT_EQ(orders.Rows().size(), 2u);
}

TEST_F(ZyqPagesTest, PositionsAreAskedForByAWholeCode) {
    Login();
    controls::TReportList& positions = List(QStringLiteral("持仓查询"));
    auto* const page = static_cast<tradedesk::TListPage*>(positions.parentWidget());
    QComboBox* codes = nullptr;
    for (auto* box : Pages->findChildren<QComboBox*>())
        if (box->isVisible() && box->isEditable()) codes = box;
    ASSERT_TRUE(codes);
    ASSERT_TRUE(WaitFor([&] { return !Requests("13|").isEmpty(); }));
    codes->setFocus();
    QTest::keyClicks(codes, QStringLiteral("CU04"));
    const auto asked = Requests("13|").size();
    page->Refresh();
    ASSERT_TRUE(WaitFor([&] { return Requests("13|").size() > asked; }));
    EXPECT_TRUE(Requests("13|demo|demo|1|CU04").isEmpty());
    QTest::keyClick(codes, Qt::Key_Return);
    EXPECT_TRUE(WaitFor([&] { return !Requests("13|demo|demo|1|CU04").isEmpty(); }));
}

TEST_F(ZyqPagesTest, ThePositionOfTheVisibleListIsClosed) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("3"));
    Order(OpenForm(), QStringLiteral("50000"), QStringLiteral("2"), QStringLiteral("卖出开仓"));
    ASSERT_TRUE(WaitFor([&] { return Requests("1|").size() == 2 && !Form(); }));
    controls::TReportList& orders = List(QStringLiteral("委托查询"));
    ASSERT_TRUE(WaitFor([&] { return orders.Rows().size() == 2; }));
    for (const int row : {0, 1})
        Server.Deal(Row(orders, row).value(1).toInt(), row == 0 ? 2 : 3, 50000);
    const auto select = [this](const QString& side) {
        controls::TReportList& list = List(QStringLiteral("持仓查询"));
        ASSERT_TRUE(WaitFor([&] { return list.Rows().size() == 2; }));
        list.Select(Row(list)[1] == side ? 0 : 1);
    };
    select(QStringLiteral("买入"));
    Press(QStringLiteral("本"));
    select(QStringLiteral("卖出"));
    Press(QStringLiteral("快捷反手"));
    ASSERT_TRUE(Form());
    EXPECT_TRUE(FindButton(*Form(), QStringLiteral("买入平仓"))->isEnabled());
    EXPECT_EQ(AmountBox(*Form()).currentText(), QStringLiteral("2"));
}

TEST_F(ZyqPagesTest, ADeliveryIsAppliedForAndListed) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("3"));
    ASSERT_TRUE(Server.Deal(Row(List(QStringLiteral("委托查询"))).value(1).toInt(), 3, 50000));
    controls::TReportList& positions = List(QStringLiteral("持仓查询"));
    ASSERT_TRUE(WaitFor([&] { return !positions.Rows().empty(); }));
    positions.Select(0);
    QTimer::singleShot(0, Client.get(), [] {
        auto* const menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        ASSERT_TRUE(menu);
        WhenModal([](QWidget& window) {
            auto* const edit = window.findChild<QLineEdit*>();
            edit->setText(QStringLiteral("0"));
            QTest::keyClick(edit, Qt::Key_Return);
            EXPECT_TRUE(window.isVisible());
            edit->setText(QStringLiteral("2"));
            QTest::keyClick(edit, Qt::Key_Return);
        });
        menu->actions()[1]->trigger();
        menu->close();
    });
    Q_EMIT positions.customContextMenuRequested({});
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.last().contains(QStringLiteral("申请交收成功")); }));
    EXPECT_TRUE(Requests("420|")[0].startsWith("420|demo|demo|CU04|1|2|2|"));
    Open(QStringLiteral("交收信息"));
    Press(QStringLiteral("申报"));
    const controls::TReportList& applied = List(QStringLiteral("交收信息"));
    EXPECT_TRUE(WaitFor([&] { return Row(applied).value(4) == QStringLiteral("中立仓"); }));
}
