// Tests of what the two page sets have in common, each with its own server.

#include <QLabel>
#include <QPlainTextEdit>
#include <QRegularExpression>

#include "controls/NumberLine.h"
#include "platform/Clock.h"
#include "support/Clicks.h"
#include "support/InputMethod.h"
#include "support/ModalWindow.h"
#include "tradesets/MoneyPage.h"
#include "tradesets/SetsFixture.h"

using standin::TFault;
using tradesets::TPageSetAccount;

namespace {

class PageSetTest : public TSetsFixture, public testing::WithParamInterface<int> {
protected:
    PageSetTest() : TSetsFixture(GetParam()) {}

    controls::TReportList& Orders() { return List(QStringLiteral("委托查询")); }
    QString State() { return Row(Orders()).value(0); }
};

INSTANTIATE_TEST_SUITE_P(Servers, PageSetTest,
                         testing::Values(standin::MakerCounter, standin::ForwardCounter));

}  // namespace

TEST_P(PageSetTest, AnOrderIsPlacedDealtClosedAndCancelled) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("5"));
    EXPECT_TRUE(Dialogs.Shown[0].contains(QStringLiteral("帐户: demo"))) << Dialogs.Shown[0].toStdString();
    EXPECT_EQ(State(), QStringLiteral("已报"));
    const int no = Row(Orders()).value(1).toInt();
    ASSERT_TRUE(Server.FindOrder(no));
    EXPECT_EQ(Server.FindOrder(no)->Price, 50000);
    ASSERT_TRUE(Server.Deal(no, 2, 49990));

    // A double click on the position opens a window that can only close it.
    controls::TReportList& positions = List(QStringLiteral("持仓查询"));
    ASSERT_TRUE(WaitFor([&] { return !positions.Rows().empty(); }));
    DoubleClickRow(positions, 0);
    ASSERT_TRUE(Form() && Form()->IsPreset());
    EXPECT_FALSE(FindButton(*Form(), QStringLiteral("买入平仓"))->isEnabled());
    PriceBox(*Form()).setText(QStringLiteral("50010"));
    const auto told = Dialogs.Shown.size();
    FindButton(*Form(), QStringLiteral("卖出平仓"))->click();
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == told + 2; }));
    ASSERT_TRUE(Server.FindOrder(no + 1));
    EXPECT_EQ(Server.FindOrder(no + 1)->Quantity, 2);

    // Cancels the rest of the first order, which the list shows as partly dealt.
    controls::TReportList& orders = Orders();
    ASSERT_TRUE(WaitFor([&] { return Row(orders, 1).value(0) == QStringLiteral("部成"); }));
    orders.Select(1);
    QTest::keyClick(&orders, Qt::Key_Delete);
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("委托号%1 CU04 买入开仓").arg(no)));
    EXPECT_TRUE(WaitFor([&] { return Row(orders, 1).value(0) == QStringLiteral("部撤"); }));
    EXPECT_EQ(Server.FindOrder(no)->State, 'b');
    // An order that has ended can't be cancelled.
    const auto sent = Requests("2|").size();
    orders.Select(1);
    QTest::keyClick(&orders, Qt::Key_Delete);
    EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("该委托不能撤消"));
    EXPECT_EQ(Requests("2|").size(), sent);
}

TEST_P(PageSetTest, TheOrderWindowComesBackWithWhatWasTyped) {
    Login();
    PriceBox(OpenForm()).setText(QStringLiteral("50010"));
    EXPECT_EQ(PriceBox(OpenForm()).text(), QStringLiteral("50010"));
}

TEST_P(PageSetTest, AnOpenQuestionCancelsOnlyTheOrderThatItNames) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("3"));
    controls::TReportList& orders = Orders();
    const int no = Row(orders).value(1).toInt();
    orders.Select(0);
    // Order numbers start again overnight, and somebody else places the first order in the morning.
    Dialogs.WhileAsking = [&] {
        Server.EndDay();
        const TPageSetAccount& account = Pages->Account();
        ASSERT_TRUE(account.Set()
                        .PlaceOrder(account.Session(), {{},
                                                        QStringLiteral("demo"),
                                                        QStringLiteral("CU03"),
                                                        trading::EBuySell::Sell,
                                                        trading::EOpenClose::Open,
                                                        QStringLiteral("50000"),
                                                        9})
                        .Ok);
        static_cast<tradedesk::TListPage*>(orders.parentWidget())->Refresh();
        ASSERT_TRUE(WaitFor([&] { return Row(orders).value(2) == QStringLiteral("CU03"); }));
    };
    QTest::keyClick(&orders, Qt::Key_Delete);
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("现在是另一笔委托")));
    EXPECT_TRUE(Requests("2|").isEmpty());
    EXPECT_EQ(Server.FindOrder(no)->State, 'a');

    // The same if the user himself places an equal order that isn't listed yet.
    orders.Select(0);
    Dialogs.WhileAsking = [&] {
        Server.EndDay();
        Server.TradeServer().SetFault({TFault::EKind::Close}, "11|");
        bool isPlaced = false;
        Pages->Account().PlaceOrder({{},
                                     QStringLiteral("demo"),
                                     QStringLiteral("CU03"),
                                     trading::EBuySell::Sell,
                                     trading::EOpenClose::Open,
                                     QStringLiteral("50000"),
                                     9},
                                    [&](const TPageSetAccount::TResult&) { isPlaced = true; });
        ASSERT_TRUE(WaitFor([&] { return isPlaced; }));
    };
    QTest::keyClick(&orders, Qt::Key_Delete);
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("现在是另一笔委托")));
    EXPECT_TRUE(Requests("2|").isEmpty());
}

TEST_P(PageSetTest, ACancelThatIsHeldBackSaysSoInItsRow) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("3"));
    controls::TReportList& orders = Orders();
    Server.TradeServer().SetFault({TFault::EKind::Delay, 1000}, "1|CU04");
    Order(OpenForm(), QStringLiteral("50001"), QStringLiteral("1"));
    orders.Select(0);
    QTest::keyClick(&orders, Qt::Key_Delete);
    EXPECT_TRUE(Row(orders).value(0).contains(QStringLiteral("撤单还没有发出")));
    EXPECT_TRUE(Requests("2|").isEmpty());
    EXPECT_TRUE(WaitFor([&] { return Row(orders, 1).value(0) == QStringLiteral("已撤"); }));
}

TEST_P(PageSetTest, DealsAreShownWhileOrdersKeepComing) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    const QString no = Row(Orders()).value(1);
    ASSERT_TRUE(Server.Deal(no.toInt(), 1, 50000));
    Server.TradeServer().SetFault({TFault::EKind::Delay, 500}, "11|");
    const auto isDealt = [&] {
        return std::ranges::any_of(Orders().Rows(), [&no](const controls::TReportRow& row) {
            return row.Cells[1] == no && row.Cells[0].contains(u'成');
        });
    };
    for (int orders = 0; orders < 20 && !isDealt(); ++orders) {
        OrderAndWait(QStringLiteral("40000"), QStringLiteral("1"));
        QTest::qWait(650);
    }
    EXPECT_TRUE(isDealt());
    EXPECT_EQ(State(), QStringLiteral("已报"));
}

TEST_P(PageSetTest, AListInViewIsAskedForAgainByItself) {
    Login();
    controls::TReportList& positions = List(QStringLiteral("持仓查询"));
    ASSERT_TRUE(WaitFor([&] { return !Requests("13|").isEmpty(); }));
    for (auto* watch : positions.parentWidget()->findChildren<QTimer*>(QString(), Qt::FindDirectChildrenOnly))
        if (watch->interval() == 5000) watch->start(20);
    const auto asked = Requests("13|").size();
    EXPECT_TRUE(WaitFor([&] { return Requests("13|").size() > asked + 2; }));
}

TEST_P(PageSetTest, AnOrderWithoutAnAnswerIsSentOnceSaidSoAndFoundAgain) {
    Login();
    Server.TradeServer().SetFault({TFault::EKind::Cut, 10}, "1|CU04");
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("2"));
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("不知道柜台是否已经受理")));
    EXPECT_EQ(Requests("1|CU04").size(), 1);
    EXPECT_TRUE(WaitFor([&] { return State() == QStringLiteral("已报"); }));
    // After a refused or failed refresh, the order stays in the list.
    const auto refresh = [&] { static_cast<tradedesk::TListPage*>(Orders().parentWidget())->Refresh(); };
    const auto isOld = [&] { return Orders().Rows().at(0).Color.isValid(); };
    Server.SetAnswer(11, QStringLiteral("系统忙，请稍候再试"));
    refresh();
    ASSERT_TRUE(WaitFor(isOld));
    refresh();
    ASSERT_TRUE(WaitFor([&] { return !isOld(); }));
    Server.TradeServer().SetFault({TFault::EKind::Close}, "11|");
    refresh();
    EXPECT_TRUE(WaitFor(isOld));
    EXPECT_EQ(State(), QStringLiteral("已报"));
}

TEST_P(PageSetTest, AnOrderWaitsForNoQuestionButForTheOrderBeforeIt) {
    Login();
    Orders();
    Server.TradeServer().SetFault({TFault::EKind::Silent}, "11|", 1);
    const auto asked = Requests("11|").size();
    static_cast<tradedesk::TListPage*>(Orders().parentWidget())->Refresh();
    ASSERT_TRUE(WaitFor([&] { return Requests("11|").size() > asked; }));
    // Sooner than the timeout of the query.
    Server.TradeServer().SetFault({TFault::EKind::Delay, 1000}, "1|CU04", 1);
    Order(OpenForm(), QStringLiteral("50000"), QStringLiteral("2"));
    ASSERT_TRUE(WaitFor([&] { return Requests("1|CU04").size() == 1; }, 5000));
    const trading::TPlacedOrder second{{},
                                       QStringLiteral("demo"),
                                       QStringLiteral("CU03"),
                                       trading::EBuySell::Buy,
                                       trading::EOpenClose::Open,
                                       QStringLiteral("50000"),
                                       1};
    const int request = Pages->Account().PlaceOrder(second, [](const auto&) {});
    EXPECT_TRUE(Pages->Account().IsHeldBack(request));
    EXPECT_TRUE(Client->GetEndWarning().contains(QStringLiteral("还没有发出：委托 CU03")));
    EXPECT_TRUE(Requests("1|CU03").isEmpty());
    ASSERT_TRUE(WaitFor([&] { return Requests("1|CU03").size() == 1; }));
    // The answer is shown in front of any open window.
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.last().contains(QStringLiteral("成功")); }));
    EXPECT_TRUE(
        Dialogs.Shown.last().contains(QStringLiteral("交易）\r\n委托 CU04 买入开仓 价格50000 数量2")));
    // The query that was interrupted is sent again.
    EXPECT_TRUE(WaitFor([&] { return Orders().Rows().size() == 2; }));

    // After a long wait, the order isn't sent any more.
    Server.TradeServer().SetFault({TFault::EKind::Delay, 200}, "1|CU03", 1);
    trading::TTradeAnswer late;
    Pages->Account().PlaceOrder(second, [](const auto&) {});
    Pages->Account().PlaceOrder(second, [&](const auto& result) { late = result.Answer; });
    platform::SetClockAhead(11000);
    EXPECT_TRUE(WaitFor([&] { return late.Text.contains(QStringLiteral("价格已经过时")); }));
    platform::SetClockAhead(0);
    EXPECT_EQ(late.Fate, trading::EFate::NotSent);
    EXPECT_EQ(Requests("1|CU03").size(), 2);
}

TEST_P(PageSetTest, DealsReachThePositionsAlsoOfAnOrderWithoutAnAnswer) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("2"));
    const int no = Row(Orders()).value(1).toInt();
    const controls::TReportList& positions = List(QStringLiteral("持仓查询"));
    ASSERT_TRUE(WaitFor([&] { return !Requests("13|").isEmpty(); }));
    ASSERT_TRUE(Server.Deal(no, 2, 50000));
    ASSERT_TRUE(WaitFor([&] { return !positions.Rows().empty(); }, 15000));

    // No order is working now, and the list of orders isn't visible.
    Server.TradeServer().SetFault({TFault::EKind::Cut, 10}, "1|CU04");
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("3"));
    ASSERT_TRUE(Server.Deal(no + 1, 3, 50000));
    EXPECT_TRUE(WaitFor([&] { return Row(positions).contains(QStringLiteral("5")); }, 15000));
}

TEST_P(PageSetTest, APasswordChangedElsewhereIsAskedForAndFollowsTheCounter) {
    Login();
    const auto changeElsewhere = [&](const QString& from, const QString& to) {
        const trading::TPageSetSession elsewhere = Pages->Account().Session();
        ASSERT_TRUE(elsewhere.ChangePassword(from, trading::EPasswordKind::Trading, to).Ok);
    };
    changeElsewhere(QStringLiteral("demo"), QStringLiteral("new"));
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    ASSERT_TRUE(WaitFor([&] { return Pages->Account().WantsPassword(); }));
    EXPECT_EQ(FindButton(*Pages, QStringLiteral("输入密码"))->isVisible(), true);
    // The counter has the same password, and the user logs in there.
    trading::TCommon atCounter(*Client->GetSession().Accounts()[0].Common);
    ASSERT_TRUE(atCounter.ChangePassword(QStringLiteral("new")).Ok);
    ASSERT_TRUE(Client->GetSession()
                    .Login(QStringLiteral("柜台"), QStringLiteral("demo"), QStringLiteral("new"),
                           [](const QString&) {})
                    .Ok);
    EXPECT_TRUE(WaitFor([&] { return Pages->Account().IsLoggedIn(); }));
}

TEST_P(PageSetTest, TheEndIsWarnedOfWhileAnOrderHasNoAnswer) {
    Login();
    Server.TradeServer().SetFault({TFault::EKind::Delay, 500}, "1|CU04");
    Order(OpenForm(), QStringLiteral("50000"), QStringLiteral("2"));
    EXPECT_TRUE(Client->GetEndWarning().contains(QStringLiteral("CU04 买入开仓 价格50000 数量2")));
    EXPECT_TRUE(WaitFor([&] { return Client->GetEndWarning().isEmpty(); }));
}

TEST_P(PageSetTest, OnlyAccountOrPasswordMakeALoginFail) {
    Server.SetAnswer(GetParam() == Maker ? 200 : 14, QStringLiteral("错误：客户demo不能交易该合约"));
    Login();
}

TEST_P(PageSetTest, ARefusedPasswordIsAskedFor) {
    Server.SetAnswer(GetParam() == Maker ? 200 : 14, QStringLiteral("错误：帐户或密码错误"));
    auto* const tabs = static_cast<QTabWidget*>(Pages->parentWidget()->parentWidget());
    tabs->setCurrentWidget(Pages);
    const QWidget& order = *FindButton(*Pages, QStringLiteral("普通交易"));
    QCoreApplication::processEvents();
    const QPoint place = order.mapTo(Pages, QPoint());
    Client->GetSession().Login(QStringLiteral("柜台"), QStringLiteral("demo"), QStringLiteral("demo"),
                               [](const QString&) {});
    ASSERT_TRUE(WaitFor([&] { return Pages->Account().WantsPassword(); }));
    EXPECT_TRUE(Pages->Account().GetNotice().contains(QStringLiteral("帐户或密码错误")));
    EXPECT_TRUE(Requests("11|").isEmpty());
    WhenModal([](QWidget& window) {
        auto* const edit = window.findChild<QLineEdit*>();
        EXPECT_EQ(edit->echoMode(), QLineEdit::Password);
        edit->setText(QStringLiteral("wrong"));
        QTest::keyClick(edit, Qt::Key_Return);
        EXPECT_TRUE(edit->isVisible()) << "the next try would be typed anywhere";
        edit->setText(QStringLiteral("demo"));
        QTest::keyClick(edit, Qt::Key_Return);
    });
    FindButton(*Pages, QStringLiteral("输入密码"))->click();
    EXPECT_TRUE(WaitFor([&] { return Pages->Account().IsLoggedIn(); }));
    EXPECT_TRUE(WaitFor([&] { return !Requests("11|").isEmpty(); }));  // for the visible page
    EXPECT_EQ(order.mapTo(Pages, QPoint()), place) << "it moves under the mouse";
}

TEST_P(PageSetTest, MoneyMovesOnceAndItsAmountIsReadAsDecimals) {
    Login();
    Open(QStringLiteral("银行"));
    QList<QLineEdit*> edits;
    for (QLineEdit* edit : Pages->findChildren<QLineEdit*>())
        if (edit->isVisible() && edit->parent()->metaObject() == &QWidget::staticMetaObject) edits += edit;
    ASSERT_EQ(edits.size(), 3);
    QLineEdit* const amount = edits[0];
    QLineEdit* const password = edits[1];
    QAbstractButton* const button = FindButton(
        *Pages, GetParam() == Maker ? QStringLiteral("发出转帐申请") : QStringLiteral("发出转账申请"));
    const auto capitals = [&](const QString& text) {
        amount->setText(text);
        for (const QLabel* label : amount->parentWidget()->findChildren<QLabel*>())
            if (label->text().contains(QRegularExpression(QStringLiteral("[元角分]"))) &&
                !label->text().contains(u'('))
                return label->text();
        return QString();
    };
    EXPECT_EQ(capitals(QStringLiteral("0.29")), QStringLiteral("贰角玖分"));
    EXPECT_EQ(capitals(QStringLiteral("1234.56")), QStringLiteral("壹仟贰佰叁拾肆元伍角陆分"));
    password->setText(QStringLiteral("123456"));
    for (const char16_t* wrong : {u"0", u"0.001", u"5000000.01", u"1e3", u""}) {
        EXPECT_TRUE(capitals(QString::fromUtf16(wrong)).startsWith(QStringLiteral("错误")));
        button->click();
        EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("错误，金额超出范围"));
    }
    EXPECT_TRUE(Requests("25|").isEmpty());
    amount->setText(QStringLiteral("0.29"));
    Dialogs.Answer = false;
    button->setFocus();
    button->click();
    EXPECT_EQ(Pages->window()->focusWidget(), amount) << "a password would be typed anywhere";
    Dialogs.Answer = true;
    Server.TradeServer().SetFault({TFault::EKind::Close}, "25|");
    const auto told = Dialogs.Shown.size();
    button->click();
    amount->setText(QStringLiteral("12500"));  // the next amount
    QTest::keyClicks(password, QStringLiteral("7"));
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == told + 2; }));
    EXPECT_EQ(amount->text() + u' ' + password->text(), QStringLiteral("12500 1234567"));
    EXPECT_EQ(Requests("25|").size(), 1);
    EXPECT_TRUE(Dialogs.Shown[told].startsWith(QStringLiteral("帐户demo\r\n")));
    EXPECT_TRUE(Requests("25|")[0].startsWith("25|demo|demo|123456|29|1|1|"))
        << Requests("25|")[0].toStdString();
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("转帐查询")))
        << Dialogs.Shown.last().toStdString();

    // A second press before the answer causes a message.
    Server.TradeServer().SetFault({TFault::EKind::Delay, 300}, "25|", 1);
    for (int press = 0; press < 2; ++press)
        button->click();
    EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("上一笔转帐申请还没有得到答复，这一笔没有发出。"));
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == told + 5; }));
    EXPECT_EQ(Requests("25|").size(), 2);
}

TEST_P(PageSetTest, APasswordTypedAgainAfterARefusedTransferIsNeverReadable) {
    Login();
    Open(QStringLiteral("银行"));
    const auto type = [&](const QString& text) {
        QTest::keyClicks(Pages->window()->focusWidget(), text);
        QTest::keyClick(Pages->window()->focusWidget(), Qt::Key_Return);
    };
    const auto readable = [&] {
        QString text;
        for (const QLineEdit* edit : Pages->findChildren<QLineEdit*>())
            if (edit->isVisible()) text += edit->displayText() + u' ';
        return text;
    };
    auto* const amount = Pages->findChild<tradesets::TMoneyPage*>()->findChild<controls::TNumberLine*>();
    amount->setFocus();
    QTest::mouseClick(amount->parentWidget(), Qt::LeftButton, {}, {1, 1});
    EXPECT_EQ(Pages->window()->focusWidget(), amount) << "a click beside a field";
    for (const QString& text : {QStringLiteral("5"), QStringLiteral("wrong1"), QStringLiteral("rent")})
        type(text);
    type({});  // presses the button
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.value(1).contains(QStringLiteral("密码错误")); }));
    type(QStringLiteral("wrong2"));
    EXPECT_EQ(Dialogs.Shown.value(2), Dialogs.Shown[0])
        << "the same transfer, without a way through the memo";
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == 4; }));
    EXPECT_FALSE(readable().contains(QStringLiteral("wrong"))) << readable().toStdString();
    EXPECT_EQ(Requests("25|").size(), 2);
    EXPECT_TRUE(Requests("25|")[1].startsWith("25|demo|demo|wrong2|500|"))
        << Requests("25|")[1].toStdString();
}

TEST_P(PageSetTest, OnlyTheRemarkOfATransferTakesAnInputMethod) {
    EXPECT_EQ(LinesWithInputMethod(*Pages).size(), 1);
    EXPECT_TRUE(LinesWithInputMethod(OpenForm()).isEmpty());
}

TEST_P(PageSetTest, OnlyTheTradingPasswordIsTheSessions) {
    Login();
    Open(QStringLiteral("修改密码"));
    QList<QLineEdit*> edits;
    for (QLineEdit* edit : Pages->findChildren<QLineEdit*>())
        if (edit->isVisible() && edit->echoMode() == QLineEdit::Password) edits += edit;
    ASSERT_EQ(edits.size(), 3);
    const auto change = [&](const QString& from, const QString& to) {
        edits[0]->setText(from);
        edits[1]->setText(to);
        edits[2]->setText(to);
        for (auto* button : Pages->findChildren<QAbstractButton*>())
            if (button->text() == QStringLiteral("修改密码") && button->isVisible()) button->click();
        return Dialogs.Shown.last();
    };
    const auto password = [&] { return Pages->Account().Session().GetPassword(); };
    EXPECT_EQ(change(QStringLiteral("wrong"), QStringLiteral("new1")), QStringLiteral("原始密码不正确"));
    EXPECT_TRUE(change(QStringLiteral("demo"), QStringLiteral("a;b")).contains(u';'));
    FindButton(*Pages, QStringLiteral("转帐密码（调拨人）"))->click();
    EXPECT_TRUE(change(QStringLiteral("123456"), QStringLiteral("654321")).contains(QStringLiteral("成功")));
    EXPECT_EQ(password(), QStringLiteral("demo"));
    FindButton(*Pages, QStringLiteral("交易密码（指令人）"))->click();
    // The password isn't changed, and the first check fails for another reason.
    Server.SetAnswer(5, {});
    Server.SetAnswer(GetParam() == Maker ? 200 : 14, QStringLiteral("错误：没有该合约"));
    EXPECT_TRUE(change(QStringLiteral("demo"), QStringLiteral("new1")).contains(QStringLiteral("没有修改")));
    // The password is changed, but the answer is lost.
    Server.TradeServer().SetFault({TFault::EKind::Close}, "5|");
    EXPECT_TRUE(change(QStringLiteral("demo"), QStringLiteral("new1")).contains(QStringLiteral("成功")));
    EXPECT_EQ(password(), QStringLiteral("new1"));
    EXPECT_EQ(Client->GetSession().Accounts()[0].Password, QStringLiteral("demo"));
    // The new password can't be checked either. The page notices later that it has the wrong one.
    Server.TradeServer().SetFault({TFault::EKind::Close}, "new2", 2);
    EXPECT_TRUE(change(QStringLiteral("new1"), QStringLiteral("new2")).contains(QStringLiteral("不知道")));
    EXPECT_TRUE(WaitFor([&] { return Pages->Account().WantsPassword(); }));
}

TEST_P(PageSetTest, EveryPageIsFilledByItsServer) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("2"));
    ASSERT_TRUE(Server.Deal(Row(Orders()).value(1).toInt(), 2, 50000));
    for (const char16_t* page : {u"委托查询", u"成交查询", u"持仓查询", u"资金查询"}) {
        const controls::TReportList& list = List(QString::fromUtf16(page));
        EXPECT_TRUE(WaitFor([&] { return list.Rows().size() == 1; }))
            << QString::fromUtf16(page).toStdString();
        EXPECT_EQ(Row(list).size(), list.Titles().size());
    }
    const controls::TReportList& history = List(QStringLiteral("历史成交"));
    EXPECT_TRUE(Requests("120|").isEmpty());  // only loaded on request
    QTest::keyClick(FindButton(*history.parentWidget(), QStringLiteral("查 询")), Qt::Key_Return);
    EXPECT_TRUE(WaitFor([&] { return !history.Rows().empty(); }));

    Open(QStringLiteral("结算帐单"));
    for (auto* button : Pages->findChildren<QAbstractButton*>())
        if (button->text() == QStringLiteral("查询") && button->isVisible()) button->click();
    const auto* const bill = Pages->findChild<QPlainTextEdit*>();
    ASSERT_TRUE(WaitFor([&] { return !bill->toPlainText().isEmpty(); }));
    EXPECT_FALSE(bill->toPlainText().contains(QStringLiteral("失败"))) << bill->toPlainText().toStdString();
    EXPECT_FALSE(bill->toPlainText().startsWith(QStringLiteral("查询账单成功")));
}
