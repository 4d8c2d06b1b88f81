#include "TillbrookFixture.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTabBar>
#include <QTimer>

#include "foundation/Times.h"
#include "platform/IniFile.h"
#include "platform/LocalServer.h"
#include "platform/Paths.h"
#include "support/InputMethod.h"
#include "support/ModalWindow.h"
#include "tradedialogs/ServerSettings.h"
#include "tradeprog/core/DayLog.h"
#include "tradeprog/later/AddPages.h"
#include "tradeprog/money/AddPages.h"
#include "tradeprog/windows/LogonForm.h"
#include "tradeprog/windows/NumberEdit.h"
#include "tradeprog/windows/OrderWindows.h"
#include "tradeprog/windows/QueryPages.h"

namespace tradeprog {
namespace {

TEST_F(TillbrookTest, AnOrderTakesAFewKeys) {
    Open();
    TOrderPanel& panel = Panel();
    panel.FocusCode();
    auto* code = panel.findChild<QComboBox*>();
    QTest::keyClicks(code->lineEdit(), code_);
    QTest::keyClick(code->lineEdit(), Qt::Key_Return);
    const auto key = [](int key) { QTest::keyClick(QApplication::focusWidget(), Qt::Key(key)); };
    ASSERT_TRUE(WaitFor([] { return QApplication::focusWidget() != nullptr; }));
    key(Qt::Key_Right);  // buy
    key(Qt::Key_Return);
    key(Qt::Key_1);  // open
    key(Qt::Key_Return);
    QTest::keyClicks(QApplication::focusWidget(), QStringLiteral("101"));
    key(Qt::Key_Return);
    QTest::keyClicks(QApplication::focusWidget(), QStringLiteral("3"));
    key(Qt::Key_Return);
    ASSERT_TRUE(WaitFor([this] { return FirstRow().startsWith(QStringLiteral("已报")); }))
        << messages_.join(u'/').toStdString();
    EXPECT_EQ(SentOrders(), 1);
    server_.Deal(1001, 1, 101);
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("部成 1"); }));
    server_.Deal(1001, 2, 101);
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已成 3"); }));
}

TEST_F(TillbrookTest, SendsTheConfirmedOrderOnce) {
    Open();
    Panel().Fill(Order(2));
    // The fields change, and the user presses the button again, while the question is open.
    whileAsked_ = [this] {
        Panel().Fill(Order(50));
        Panel().SendOrder();
    };
    Panel().SendOrder();
    ASSERT_TRUE(WaitFor([this] { return !FirstRow().isEmpty(); }));
    EXPECT_EQ(SentOrders(), 1);
    EXPECT_EQ(Desk().Orders().Cell(0, QStringLiteral("委托数量")), QStringLiteral("2"));

    yes_ = false;
    Panel().SendOrder();
    EXPECT_EQ(SentOrders(), 1);
}

TEST_F(TillbrookTest, EachSideAndKindGoesOutAsItWasChosen) {
    Open();
    Desk().Settings().NeedUserConfirmBeforeSendEntrust = false;
    Panel().Fill(Order(1));
    const auto boxes = Panel().findChildren<QComboBox*>();
    for (const auto& [side, sideDigit] : {std::pair(Qt::Key_1, '1'), std::pair(Qt::Key_3, '2')})
        for (const auto& [kind, kindDigit] :
             {std::pair(Qt::Key_1, '1'), std::pair(Qt::Key_3, '2'), std::pair(Qt::Key_2, '4')}) {
            server_.TradeServer().ForgetRequests();
            for (const Qt::Key typed : {Qt::Key_1, Qt::Key_3, side})  // typing errors, corrected quickly
                QTest::keyClick(boxes[1], typed);
            for (const Qt::Key typed : {Qt::Key_3, Qt::Key_2, Qt::Key_1, kind})
                QTest::keyClick(boxes[2], typed);
            Panel().SendOrder();
            ASSERT_TRUE(WaitFor([this] { return !Desk().IsSubmitting(); }));
            const QByteArray line = "1|" + code_.toLatin1() + "|1|101|" + sideDigit + '|' + kindDigit + "||";
            const QByteArrayList requests = server_.TradeServer().GetRequests();
            EXPECT_TRUE(std::any_of(requests.begin(), requests.end(), [&line](const QByteArray& request) {
                return request.startsWith(line);
            })) << line.constData();
        }
}

TEST_F(TillbrookTest, OnePressIsOneOrder) {
    Open();
    Desk().Settings().NeedUserConfirmBeforeSendEntrust = false;
    const auto settled = [this](int orders) {
        WaitFor([&] { return SentOrders() >= orders && !Desk().IsSubmitting(); });
        return SentOrders();
    };
    Panel().Fill(Order(1));
    Panel().FocusAmount();
    QTest::keyPress(QApplication::focusWidget(), Qt::Key_Return);
    for (int held = 0; held < 30; ++held) {
        QKeyEvent repeat(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, QStringLiteral("\r"), true);
        QApplication::sendEvent(QApplication::focusWidget(), &repeat);
        QTest::qWait(5);
    }
    EXPECT_EQ(settled(1), 1);

    for (QPushButton* button : Panel().findChildren<QPushButton*>()) {
        if (!button->text().contains(QStringLiteral("下单"))) continue;
        QTest::mouseClick(button, Qt::LeftButton);
        EXPECT_EQ(settled(2), 2);
        QTest::mouseDClick(button, Qt::LeftButton);
    }
    EXPECT_EQ(settled(2), 2);
    EXPECT_TRUE(messages_.isEmpty()) << messages_.join(u'/').toStdString();
}

TEST_F(TillbrookTest, WhoseOrderStaysTypesAnotherQuantityOrTheNextOrder) {
    Open();
    Panel().Fill(Order(5));
    Panel().FocusAmount();
    const auto type = [](Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); };
    yes_ = false;
    type(Qt::Key_3);
    type(Qt::Key_Return);
    type(Qt::Key_5);
    EXPECT_EQ(Panel().GetOrder().Quantity, QStringLiteral("5"));

    messages_.clear();
    Desk().Settings().NeedUserConfirmBeforeSendEntrust = false;
    Fail({EFault::Silent}, "1|" + code_.toLatin1());
    Panel().SendOrder();
    Panel().FocusAmount();
    type(Qt::Key_4);
    type(Qt::Key_Return);
    ASSERT_EQ(messages_.size(), 1);  // the first order has no answer yet
    for (const Qt::Key key : {Qt::Key_G, Qt::Key_X, Qt::Key_0, Qt::Key_2})
        type(key);
    EXPECT_EQ(Panel().GetCode().toUpper(), QStringLiteral("GX02"));
    EXPECT_EQ(Panel().GetOrder().Quantity, QStringLiteral("4"));

    TUnitAppoint closing(Desk(), Order(3), main_.get());
    closing.show();
    auto& panel = *closing.findChild<TOrderPanel*>();
    panel.FocusAmount();
    panel.SendOrder();
    EXPECT_TRUE(closing.isVisible());
    QTest::keyClick(closing.focusWidget(), Qt::Key_2);  // meant for the next order
    EXPECT_EQ(panel.GetOrder().Quantity, QStringLiteral("3"));
}

TEST_F(TillbrookTest, APageKeepsItsPricesOnlyForTheirContract) {
    Open();
    int cleared = 0;
    TPanelUse use;
    use.BeginContract = [&cleared] { ++cleared; };
    const QString other = standin::CodesOf(market_)[1].Code;
    for (const auto& [code, times] : {std::pair(code_, 0), std::pair(other, 1)}) {
        Panel().SetUse(nullptr);
        Panel().Fill(Order(1));
        Panel().SetUse(&use);
        cleared = 0;
        Panel().SetUse(nullptr);  // another page is shown
        TOrderDraft order = Order(1);
        order.Code = code;
        Panel().Fill(order);
        Panel().SetUse(&use);
        EXPECT_EQ(cleared, times);
    }
    Panel().SetUse(nullptr);
}

TEST_F(TillbrookTest, AWaitingOrderPassesAnOpenQuestion) {
    Open();
    QStringList steps;
    whileAsked_ = [&] {
        Desk().Enqueue(
            Order(7), [&] { return steps.append(QStringLiteral("begin")), true; },
            [&](const TOrderResult& result) { steps.append(result.OrderNo); });
        WaitFor([&] { return steps.size() == 2; });
        // When the user answers yes, the next order is being sent. The confirmed order has to wait for it,
        // and is sent once.
        Desk().Enqueue(Order(8), [] { return true; }, {});
        Desk().Enqueue(Order(9), [] { return false; }, {});
    };
    bool accepted = false;
    Desk().Submit(Order(2), [&](const TOrderResult& result) { accepted = result.Accepted; });
    EXPECT_EQ(steps, QStringList({QStringLiteral("begin"), QStringLiteral("1001")}));
    EXPECT_TRUE(WaitFor([&] { return accepted; }));
    EXPECT_EQ(SentOrders(), 3);
}

TEST_F(TillbrookTest, CancelsAllOrdersOnce) {
    Open();
    Desk().Settings().NeedUserConfirmBeforeSendEntrust = false;
    Desk().Settings().QueryStatus = QStringLiteral("123456789ABC");  // cancelled orders stay in the list
    const auto place = [this](int count) {
        while (count-- > 0) {
            Desk().Submit(Order(1), {});
            ASSERT_TRUE(WaitFor([this] { return !Desk().IsSubmitting(); }));
        }
    };
    const auto cancelAll = [this] {
        for (QAction* action : main_->findChild<TReportList*>(QStringLiteral("ListViewOrder"))->actions())
            if (action->text() == QStringLiteral("全部撤单")) action->trigger();
    };
    const auto count = [this](const char16_t* state) {
        int rows = 0;
        for (int row = 0; row < int(Desk().Orders().Table().Rows.size()); ++row)
            rows += Desk().Orders().State(row) == QString::fromUtf16(state);
        return rows;
    };
    cancelAll();
    EXPECT_TRUE(messages_.last().contains(QStringLiteral("没有可撤的委托")));
    messages_.clear();
    place(4);
    Fail({EFault::Delay, 100}, "2|demo");
    Desk().Cancel(QStringLiteral("1002"));
    Desk().Cancel(QStringLiteral("1003"));
    cancelAll();
    EXPECT_FALSE(Panel().isEnabled());  // no new order can be entered in between
    QTest::keyClick(main_.get(), 'g');
    EXPECT_EQ(Panel().GetCode(), QString());
    EXPECT_TRUE(WaitFor([&] { return count(u"已撤") == 4 && Panel().isEnabled(); }));
    EXPECT_EQ(messages_.size(), 1) << messages_.join(u'/').toStdString();

    place(3);
    server_.TradeServer().Refuse(true);
    Desk().Cancel(QStringLiteral("1006"), [](const TServerAnswer&) {});
    cancelAll();
    ASSERT_TRUE(WaitFor([&] { return messages_.size() == 3; }));
    EXPECT_TRUE(messages_.last().startsWith(QStringLiteral("有 3 笔委托没有撤掉")))
        << messages_.last().toStdString();
}

TEST_F(TillbrookTest, ARefusedCancelNamesItsOrder) {
    Open();
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([this] { return !FirstRow().isEmpty(); }));
    QString answer;
    QObject::connect(&Desk(), &TOrderDesk::Answered, &Desk(), [&](const QString& text) { answer = text; });
    server_.SetAnswer(OpCancel, QStringLiteral("撤单失败：此单不能撤"));
    Desk().Cancel(Desk().Orders().OrderNo(0));
    ASSERT_TRUE(WaitFor([&] { return answer.contains(QStringLiteral("撤单失败")); }));
    EXPECT_TRUE(answer.contains(code_ + QStringLiteral(" 买入 订货 101 × 2"))) << answer.toStdString();
}

TEST_F(TillbrookTest, WhatCanBeClosedFollowsTheOrders) {
    Open();
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([this] { return !FirstRow().isEmpty(); }));
    server_.Deal(Desk().Orders().OrderNo(0).toInt(), 2, 101);
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已成 2"); }));
    const TOrderDraft close{code_, EBuySell::Sell, EOpenClose::Close, QStringLiteral("100"),
                            QStringLiteral("2")};
    Panel().Fill(close);
    const QLabel* available = nullptr;
    ASSERT_TRUE(WaitFor([&] {
        for (const QLabel* label : Panel().findChildren<QLabel*>())
            if (label->text() == QStringLiteral("2")) available = label;
        return available != nullptr;
    }));
    Desk().Submit(close, {});
    EXPECT_TRUE(WaitFor([&] { return available->text() == QStringLiteral("0"); }));
}

TEST_F(TillbrookTest, ALateAnswerAboutAnotherKindIsntShown) {
    Open();
    Desk().Settings().AutoGetMaxAmount = false;
    server_.SetAnswer(OpMaxAmount, QStringLiteral("675"));
    Panel().Fill(Order(1));
    const auto isShown = [this] {
        return std::ranges::any_of(Panel().findChildren<QLabel*>(), [](const QLabel* label) {
            return label->text() == QStringLiteral("675");
        });
    };
    ASSERT_TRUE(WaitFor(isShown));
    const auto boxes = Panel().findChildren<QComboBox*>();
    QTest::keyClick(boxes[1], Qt::Key_3);  // asks for the side
    QTest::keyClick(boxes[2], Qt::Key_3);
    ASSERT_TRUE(WaitFor([this] { return !client_.IsBusy(OpMaxAmount); }));
    EXPECT_FALSE(isShown());
}

TEST_F(TillbrookTest, OnlyATableReplacesTheOrders) {
    Open();
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([this] { return !FirstRow().isEmpty(); }));
    for (const char16_t* answer : {u"", u"查询失败", u"系统错误|忙", u"查询成功|;|已报;1001;x|已报;1002"}) {
        server_.SetAnswer(OpOrders, QString::fromUtf16(answer));
        Desk().QueryOrders();
        ASSERT_TRUE(WaitFor([this] { return Loaded(); }));
        EXPECT_FALSE(FirstRow().isEmpty());
    }
    server_.SetAnswer(OpOrders, QStringLiteral("查询成功|"));  // an empty list
    Desk().QueryOrders();
    ASSERT_TRUE(WaitFor([this] { return FirstRow().isEmpty(); }));
    Desk().Submit(Order(3), {});
    EXPECT_TRUE(WaitFor([this] { return !FirstRow().isEmpty(); }));
}

TEST_F(TillbrookTest, ARefusedPasswordIsToldOnceAndNotAskedWithAgain) {
    Open();
    server_.SetAnswer(OpFunds, QStringLiteral("错误：帐户或密码错误"));
    const auto ask = [this](int operation) {
        QString text;
        Desk().Query(&Desk(), operation, {QString()},
                     [&](const TServerAnswer& answer) { text = answer.Text; });
        EXPECT_TRUE(WaitFor([&] { return !text.isEmpty(); }));
        return text;
    };
    ask(OpFunds);
    const auto sent = server_.TradeServer().GetRequests().size();
    EXPECT_TRUE(ask(OpPositions).contains(QStringLiteral("不再接受现在的密码")));
    Desk().QueryOrders();
    EXPECT_EQ(messages_.filter(QStringLiteral("不再接受现在的密码")).size(), 1);
    EXPECT_EQ(server_.TradeServer().GetRequests().size(), sent);
    Desk().SetPassword(Desk().Logon().Password);  // it was changed elsewhere, and is changed back here
    EXPECT_TRUE(
        WaitFor([&] { return server_.TradeServer().GetRequests().last().startsWith("11|demo|demo|"); }));
}

TEST_F(TillbrookTest, ANewColumnOfTheServerShiftsNoOther) {
    Open();
    server_.SetAnswer(
        OpOrders, QStringLiteral("查询成功|状态;委托号;备注;合约代码;委托数量|已报;1001;价格错误;CU01;5"));
    Desk().QueryOrders();
    const auto& list = *main_->findChild<TReportList*>(QStringLiteral("ListViewOrder"));
    ASSERT_TRUE(WaitFor([&] { return !list.Rows().empty(); }));
    const QStringList& row = list.Rows()[0].Cells;
    EXPECT_EQ(list.Cell(row, QStringLiteral("合约代码")), QStringLiteral("CU01"));
    EXPECT_EQ(list.Cell(row, QStringLiteral("委托数量")), QStringLiteral("5"));
}

TEST_F(TillbrookTest, ACancelWaitsForNoOther) {
    Open();
    for (const int quantity : {1, 2}) {
        Desk().Submit(Order(quantity), {});
        ASSERT_TRUE(WaitFor([this] { return !Desk().IsSubmitting(); }));
    }
    Fail({EFault::Silent}, "2|demo|demo|1001");
    bool cancelled = false;
    Desk().Cancel(QStringLiteral("1001"));
    Desk().Cancel(QStringLiteral("1002"),
                  [&](const TServerAnswer& answer) { cancelled = answer.Says(u"成功"); });
    EXPECT_TRUE(WaitFor([&] { return cancelled; }, 2000));
}

TEST_F(TillbrookTest, ReportsThatAreSentAgainAfterABreakCountOnce) {
    Open();
    Desk().Submit(Order(5), {});
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));
    const QString deal = QStringLiteral("委托号:1001, [成交回报]a,b,c,价格:101,手数:2&x");
    server_.Push(u'1', deal);
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("部成 2"); }));
    server_.TradeServer().SetFault({EFault::Silent}, "11|");
    Desk().Renew();
    server_.Push(u'1', deal);
    server_.Push(u'2', QStringLiteral("通知|x|完"));
    ASSERT_TRUE(WaitFor([this] { return messages_.contains(QStringLiteral("完")); }));
    EXPECT_EQ(FirstRow(), QStringLiteral("部成 2"));
}

TEST_F(TillbrookTest, ADealThatIsListedBeforeItsReportCountsOnce) {
    Open();
    Desk().Submit(Order(5), {});
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));
    server_.Deal(1001, 2, 101);
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("部成 2"); }));
    QTest::qWait(3000);  // a delay of the push connection
    server_.Push(u'1', QStringLiteral("委托号:1001, [成交回报]a,b,c,价格:101,手数:2&late"));
    server_.Push(u'2', QStringLiteral("通知|x|完"));
    ASSERT_TRUE(WaitFor([this] { return messages_.contains(QStringLiteral("完")); }));
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("部成 2"); }));
}

TEST_F(TillbrookTest, CancelsOnlyTheOrderThatWasAskedAbout) {
    Open();
    Desk().Submit(Order(5), {});
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));
    auto& list = *main_->findChild<TReportList*>(QStringLiteral("ListViewOrder"));
    const auto cancel = [&](const char16_t* now) {
        whileAsked_ = [&, now] {  // order numbers start again overnight
            server_.SetAnswer(
                OpOrders, QStringLiteral("成功|状态;委托号;合约代码;买入/卖出;订货/转让;委托数量;成交数量|%1")
                              .arg(QString::fromUtf16(now).replace(QStringLiteral("%1"), code_)));
            Desk().QueryOrders();
            WaitFor([this] { return Loaded(); });
        };
        list.Select(0);
        server_.TradeServer().ForgetRequests();
        QTest::keyClick(&list, Qt::Key_Delete);
        return WaitFor(
            [this] {
                const QByteArrayList all = server_.TradeServer().GetRequests();
                return std::ranges::any_of(all, [](const QByteArray& one) { return one.startsWith("2|"); });
            },
            500);
    };
    EXPECT_FALSE(cancel(u"已报;1001;CU01;卖出;订货;30;0"));
    EXPECT_TRUE(messages_.last().contains(QStringLiteral("另一笔委托：CU01 卖 × 30")));
    Desk().QueryOrders();
    ASSERT_TRUE(WaitFor([this] { return Desk().Orders().Cell(0, QStringLiteral("合约代码")) == code_; }));
    EXPECT_TRUE(cancel(u"部成;1001;%1;买入;订货;5;3"));  // the rest of the same order
}

TEST_F(TillbrookTest, ClosesAPositionAtTheMarketsPrice) {
    Open();
    Desk().Settings().AutoGetPrice = true;
    TOrderDraft position = Order(2);
    position.Side = EBuySell::Sell;
    position.OpenClose = EOpenClose::Close;
    position.Price.clear();
    TUnitAppoint window(Desk(), position, main_.get());
    window.show();
    const auto* price = window.findChild<TNumberEdit*>();
    EXPECT_TRUE(WaitFor([&] { return price->text() == QStringLiteral("100"); }))
        << price->text().toStdString();
}

TEST_F(TillbrookTest, ALetterBeginsTheNextOrderWhereverTheFocusIs) {
    platform::TIniFile config(ConfigIniPath());
    config.WriteString(QStringLiteral("bs"), QStringLiteral("买入"), QStringLiteral("b"));
    config.WriteString(QStringLiteral("bs"), QStringLiteral("卖出"), QStringLiteral("g"));
    ASSERT_TRUE(config.Save());
    Open();
    Desk().Settings().NeedUserConfirmBeforeSendEntrust = false;
    const auto choices = Panel().findChildren<QComboBox*>();
    QList<QWidget*> places{main_->findChild<TReportList*>(QStringLiteral("ListViewOrder")),
                           Panel().findChild<QPushButton*>(), main_.get(), choices[0], choices[2]};
    for (QWidget* number : Panel().findChildren<TNumberEdit*>())
        places += number;
    for (QWidget* place : std::as_const(places)) {
        Panel().Fill(Order(1));
        place->setFocus();
        QTest::keyClick(place, 'g');
        for (const char key : {'x', '0', '2'})
            QTest::keyClick(QApplication::focusWidget(), key);
        EXPECT_EQ(Panel().GetCode().toUpper(), QStringLiteral("GX02")) << place->metaObject()->className();
        EXPECT_EQ(Panel().GetOrder().Quantity, QStringLiteral("1"));
    }
    choices[1]->setFocus();
    QTest::keyClick(choices[1], 'g');  // selects sell
    EXPECT_EQ(Panel().GetOrder().Side, EBuySell::Sell);
    EXPECT_EQ(Panel().GetCode().toUpper(), QStringLiteral("GX02"));
    QTest::keyClick(choices[1], 'c');
    EXPECT_EQ(Panel().GetCode(), QStringLiteral("c"));
    places[0]->setFocus();
    QTest::keyClick(places[0], '2', Qt::KeypadModifier);
    EXPECT_EQ(Panel().GetCode(), ExpandCodeShortcut(u'2'));
}

TEST_F(TillbrookTest, AKeyThatChoosesNothingKeepsNoChoiceOfTheOrderBefore) {
    Open();
    const auto choices = Panel().findChildren<QComboBox*>();
    for (const auto& [choice, text] : {std::pair(choices[1], QStringLiteral("买卖方向没有指定")),
                                       std::pair(choices[2], QStringLiteral("订货转让方向没有指定"))}) {
        Panel().Fill(Order(1));
        for (const Qt::Key key : {Qt::Key_Backspace, Qt::Key_Escape})
            QTest::keyClick(choice, key);
        EXPECT_EQ(choice->currentIndex(), 0);
        QTest::keyClick(choice, Qt::Key_7);
        Panel().FocusAmount();
        Panel().SendOrder();
        EXPECT_TRUE(messages_.value(0).contains(text)) << messages_.value(0).toStdString();
        EXPECT_EQ(main_->focusWidget(), choices[0]) << "the next order begins there";
        for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_1})
            QTest::keyClick(choices[0], key);
        EXPECT_EQ(Panel().GetCode(), QStringLiteral("1")) << "meant for another field, not for the next code";
        messages_.clear();
    }
}

TEST_F(TillbrookTest, TheKeypadTypesDigitsWithoutNumLock) {
    Open();
    Panel().Fill(Order(1));
    const auto type = [](QWidget& field, std::initializer_list<Qt::Key> keys) {
        field.setFocus();
        for (const Qt::Key key : keys)
            QTest::keyClick(&field, key, Qt::KeypadModifier);
    };
    const auto boxes = Panel().findChildren<QComboBox*>();
    const auto numbers = Panel().findChildren<TNumberEdit*>();
    const QString second = boxes[0]->itemText(1);
    boxes[0]->setCurrentIndex(0);
    type(*boxes[0], {Qt::Key_End});
    type(*boxes[1], {Qt::Key_PageDown});
    type(*boxes[2], {Qt::Key_PageDown});
    type(*numbers[0], {Qt::Key_PageUp, Qt::Key_Home, Qt::Key_Clear, Qt::Key_Delete, Qt::Key_Right});
    type(*numbers[1], {Qt::Key_Down, Qt::Key_Insert, Qt::Key_Up, Qt::Key_Left});
    const TOrderDraft order = Panel().GetOrder();
    EXPECT_EQ(order.Code, second);
    EXPECT_EQ(order.Side, EBuySell::Sell);
    EXPECT_EQ(order.OpenClose, EOpenClose::Close);
    EXPECT_EQ(order.Price, QStringLiteral("975.6"));
    EXPECT_EQ(order.Quantity, QStringLiteral("2084"));
}

TEST_F(TillbrookTest, TheArrowsInTheListOfCodesStartFromTheTypedOne) {
    Open();
    QComboBox& codes = *Panel().findChild<QComboBox*>();
    const struct {
        QString Typed;
        Qt::Key Key;
        int Place;
    } cases[] = {{codes.itemText(3).toLower(), Qt::Key_Down, 4},
                 {codes.itemText(3), Qt::Key_Up, 2},
                 {codes.itemText(5).chopped(1), Qt::Key_Down,
                  codes.findText(codes.itemText(5).chopped(1), Qt::MatchStartsWith)}};
    for (const auto& one : cases) {
        codes.setCurrentIndex(0);
        codes.lineEdit()->selectAll();
        QTest::keyClicks(codes.lineEdit(), one.Typed);
        QTest::keyClick(codes.lineEdit(), one.Key);
        EXPECT_EQ(Panel().GetCode(), codes.itemText(one.Place));
    }
    codes.addItems({QStringLiteral("RB1"), QStringLiteral("RB11")});
    codes.lineEdit()->selectAll();
    QTest::keyClicks(codes.lineEdit(), QStringLiteral("rb11"));
    EXPECT_EQ(Panel().GetCode(), QStringLiteral("rb11")) << "1 moves down, but not within a code";
    codes.setEditText(QStringLiteral("RB13"));
    codes.lineEdit()->setSelection(3, 1);
    QTest::keyClick(codes.lineEdit(), '1');
    EXPECT_EQ(Panel().GetCode(), QStringLiteral("RB11")) << "nor when its last digit is corrected";
}

TEST_F(TillbrookTest, TheOrderWindowsOfTwoProgramsLieApart) {
    Open();
    TUnitEasy first(Desk()), second(Desk());
    for (TUnitEasy* window : {&first, &second})
        window->PlaceOver(*main_);
    EXPECT_NE(first.pos(), second.pos());
    EXPECT_TRUE(first.windowTitle().contains(QStringLiteral("demo")));
}

TEST_F(TillbrookTest, NoTextMovesAButtonThatOrders) {
    Open();
    TUnitEasy window(Desk());
    window.show();
    const auto button = [&window](const QString& caption) {
        for (auto* one : window.findChildren<QPushButton*>())
            if (one->text() == caption) return one;
        return static_cast<QPushButton*>(nullptr);
    };
    button(QStringLiteral("快捷下单"))->click();
    window.findChild<TOrderPanel*>()->Fill(Order(1));
    const QPushButton& buy = *button(QStringLiteral("买入订货"));
    const auto place = [&] {
        QTest::qWait(50);
        return QRect(buy.mapToGlobal(QPoint()), buy.size());
    };
    const QRect before = place();
    const QString sentence = QStringLiteral("查询可用数量时服务器没有答复，请稍候再试。").repeated(6);
    Q_EMIT Desk().Reported(sentence);
    EXPECT_EQ(place(), before);
    server_.SetAnswer(OpMaxAmount, sentence);
    QTest::keyClick(window.findChildren<TNumberEdit*>()[1], Qt::Key_Space);
    ASSERT_TRUE(WaitFor([&] {
        return std::ranges::any_of(window.findChildren<QLabel*>(),
                                   [&](const QLabel* label) { return label->text() == sentence; });
    }));
    EXPECT_EQ(place(), before);
}

TEST_F(TillbrookTest, TheOrderWindowDropsMessagesThatAreOver) {
    Open();
    TUnitEasy window(Desk());
    const auto shows = [&window](const QString& text) {
        return std::ranges::any_of(window.findChildren<QLabel*>(),
                                   [&text](const QLabel* label) { return label->text().contains(text); });
    };
    const QString lost = NoServerText() + u'x', placed = QStringLiteral("委托号为17");
    for (const QString& text : {lost, placed}) {
        Q_EMIT Desk().Answered(text);
        ASSERT_TRUE(shows(text));
        Q_EMIT Desk().WentOn();
        EXPECT_EQ(shows(text), text == placed);
    }
    Q_EMIT Desk().DayBegun();
    EXPECT_FALSE(shows(placed));

    // Only the trade server was away, and not the push connection.
    Fail({EFault::Cut, 3}, QByteArray::number(OpOrders) + '|');
    Desk().QueryOrders();
    ASSERT_TRUE(WaitFor([&] { return shows(NoServerText().trimmed()); }));
    server_.TradeServer().ClearFaults();
    Desk().QueryOrders();
    EXPECT_TRUE(WaitFor([&] { return !shows(NoServerText().trimmed()); }));
}

TEST_F(TillbrookTest, TheNextOrderIsTypedBehindAClosing) {
    Open();
    Desk().Settings().NeedUserConfirmBeforeSendEntrust = false;
    TOrderDraft position = Order(1, 100);
    position.OpenClose = EOpenClose::Close;
    position.Closable = 3;
    const struct {
        const char *Typed, *Code, *Quantity;  // the order that is sent, if any
    } cases[] = {
        {"100\r2\rgx02", "GX02", "2"}, {"55gx02\r", "GX02", nullptr},  // the user changes his mind
    };
    for (const auto& one : cases) {
        server_.TradeServer().ForgetRequests();
        Panel().Fill(Order(1));
        QTimer::singleShot(0, main_.get(), [&one] {
            // The keys are already queued for the window in which they were pressed.
            QWidget& window = *QApplication::activeModalWidget();
            for (const char* key = one.Typed; *key; ++key)
                QTest::keyClick(window.focusWidget(), *key);
        });
        Q_EMIT main_->findChild<TPositionsPage*>()->PositionChosen(position);
        main_->activateWindow();
        EXPECT_TRUE(WaitFor([&] { return Panel().GetCode().toUpper() == QLatin1String(one.Code); }))
            << Panel().GetCode().toStdString();
        EXPECT_TRUE(WaitFor([this] { return !Desk().IsSubmitting(); }));
        EXPECT_EQ(SentOrders(), one.Quantity ? 1 : 0);
    }
}

TEST_F(TillbrookTest, NewContractsLeaveWhatIsBeingTyped) {
    Open();
    Panel().Fill(Order(1));
    Panel().FocusCode();
    Q_EMIT Desk().OfferedCodesChanged();
    const QLineEdit& code = *Panel().findChild<QComboBox*>()->lineEdit();
    EXPECT_EQ(code.selectedText(), code_);
}

TEST_F(TillbrookTest, KeepsADealThatIsReportedBeforeTheAnswer) {
    Open();
    server_.SetDealFirst(true);
    Desk().Submit(Order(4), {});
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已成 4"); }))
        << FirstRow().toStdString();
}

TEST_F(TillbrookTest, SaysSoWhenAnOrdersFateIsUnknown) {
    Open();
    // The server has accepted the order, but its answer was cut off.
    Fail({EFault::Cut, 3}, "1|" + code_.toLatin1());
    QStringList answers;  // shown in the status bar
    QObject::connect(&Desk(), &TOrderDesk::Answered, &Desk(),
                     [&answers](const QString& text) { answers.append(text); });
    Desk().Submit(Order(2), {});
    const auto told = [this](const char16_t* text) {
        return !messages_.isEmpty() && messages_.last().contains(QString::fromUtf16(text));
    };
    ASSERT_TRUE(WaitFor([&] { return told(u"不能确定它是否成功"); }));
    EXPECT_EQ(SentOrders(), 1);
    EXPECT_TRUE(answers.filter(NoServerText()).isEmpty()) << answers.join(u'/').toStdString();
    // Found by loading the list again.
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));

    server_.TradeServer().Refuse(true);
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([&] { return told(u"服务器地址错误或者服务器没有启动"); }));
    EXPECT_FALSE(told(u"不能确定"));
}

TEST_F(TillbrookTest, CatchesUpAfterABreak) {
    Open();
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));
    server_.PushServer().DropConnections();
    ASSERT_TRUE(WaitFor([this] { return server_.PushServer().GetConnectionCount() == 0; }));
    server_.Deal(1001, 2, 101);  // the client isn't connected
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已成 2"); }));
}

TEST_F(TillbrookTest, OnlyTheRemarkOfATransferTakesAnInputMethod) {
    Open();
    later::AddPages(*main_);
    money::AddPages(*main_);
    const QList<QLineEdit*> lines = LinesWithInputMethod(*main_);
    ASSERT_EQ(lines.size(), 1);
    QStringList labels;
    for (const auto* form : main_->findChildren<QFormLayout*>())
        if (const auto* label = qobject_cast<QLabel*>(form->labelForField(lines[0]))) labels += label->text();
    EXPECT_EQ(labels, QStringList(QStringLiteral("备注:")));
}

TEST_F(TillbrookTest, APastedNumberGoesOutAsItIsMeantOrNotAtAll) {
    Open();
    const QList<TNumberEdit*> boxes = Panel().findChildren<TNumberEdit*>();  // price and quantity
    const struct {
        const char16_t *Price, *Quantity, *Sent;
    } cases[] = {{u"１００。5 ", u"７", u"100.5 7"},
                 {u"100.5元\n", u" 1,234", u"100.5 1234"},
                 {u"100,5", u"7", u""},
                 {u"1e2", u"7", u""},
                 {u"100.5", u"3.5", u""}};
    for (const auto& [price, quantity, sent] : cases) {
        Panel().Fill(Order(1));
        const auto paste = [](QWidget& box, const char16_t* text) {
            QApplication::clipboard()->setText(QString::fromUtf16(text));
            box.setFocus();
            static_cast<QLineEdit&>(box).selectAll();
            QTest::keyClick(&box, Qt::Key_V, Qt::ControlModifier);
        };
        paste(*boxes[0], price);
        paste(*boxes[1], quantity);
        boxes[0]->setFocus();
        TOrderDraft order = Panel().GetOrder();
        const bool isRight = !Desk().Check(order);
        EXPECT_EQ(isRight ? order.Price + u' ' + order.Quantity : QString(), QString::fromUtf16(sent));
    }
}

TEST_F(TillbrookTest, APriceMovesByItsLastDecimal) {
    Open();
    auto* price = Panel().findChild<TNumberEdit*>();
    Panel().Fill(Order(1));
    const auto step = [&](const QString& last) {
        Desk().TakePushLine(QStringLiteral("000000%1,,,%2").arg(code_, last));
        price->setText(last.section(u',', 0, 0));
        price->StepBy(1);
        return price->text();
    };
    EXPECT_EQ(step(QStringLiteral("11")), QStringLiteral("12"));
    EXPECT_EQ(step(QStringLiteral("11,,,,11.2")), QStringLiteral("11.1"));  // only the ask has a decimal
    EXPECT_EQ(step(QStringLiteral("11.49")), QStringLiteral("11.5"));
    platform::TIniFile steps(platform::AppPath(QStringLiteral("Codes.INI")));
    steps.WriteString(QStringLiteral("Config"), code_, QStringLiteral("0.05"));
    ASSERT_TRUE(steps.Save());
    EXPECT_EQ(step(QStringLiteral("11.45")), QStringLiteral("11.5"));
    EXPECT_EQ(step(QStringLiteral("11")), QStringLiteral("12"));
}

TEST_F(TillbrookTest, AsksForTheLargestQuantityAtALimitBeforeTheFirstDeal) {
    Open();
    const auto price = [this](const QString& last) {
        Desk().TakePushLine(QStringLiteral("000000%1,,,%2").arg(code_, last) + QString(14, u',') +
                            QStringLiteral("110,90"));
        server_.TradeServer().ForgetRequests();
        bool isAnswered = false;
        Desk().QueryMaxAmount(main_.get(), Order(1), [&](const QString&) { isAnswered = true; });
        WaitFor([&] { return isAnswered; });
        for (const QByteArray& request : server_.TradeServer().GetRequests())
            if (request.startsWith("200|")) return request.split('|').value(6);
        return QByteArray();
    };
    EXPECT_EQ(price(QStringLiteral("101")), "101");
    EXPECT_EQ(price(QStringLiteral("0")), "110");
}

TEST_F(TillbrookTest, OrdersAtNoOldPrice) {
    Open();
    main_->TakeBoardCode(code_, 16);
    EXPECT_EQ(Panel().GetOrder().Price, QStringLiteral("101"));
    ASSERT_TRUE(WaitFor([this] { return !client_.IsBusy(OpQuote); }));
    Desk().BeginQuotes();
    Desk().DropOldQuotes();
    EXPECT_EQ(Desk().CounterPrice(code_, EBuySell::Buy), QString());
    main_->TakeBoardCode(code_, 16);
    EXPECT_EQ(Panel().GetOrder().Price, QStringLiteral("0"));
    // The price is requested from the server.
    EXPECT_TRUE(WaitFor([this] { return Panel().GetOrder().Price == QStringLiteral("101"); }));
}

TEST_F(TillbrookTest, APriceThatComesLateIsAskedForAgain) {
    Open();
    ASSERT_TRUE(WaitFor([this] { return !client_.IsBusy(OpQuote); }));
    server_.SetAnswer(OpQuote, QStringList{code_, {}, {}, {}, {}, {}, {}, QStringLiteral("150")}.join(u','));
    server_.TradeServer().SetFault({EFault::Delay, 3000}, "17|", 1);
    Desk().QueryQuote(code_);
    ASSERT_TRUE(WaitFor([this] { return !client_.IsBusy(OpQuote); }));
    EXPECT_EQ(Desk().CounterPrice(code_, EBuySell::Buy), QStringLiteral("101"));
}

TEST_F(TillbrookTest, AHangingPushConnectionGivesNoPrice) {
    times_ = {300, 100};
    Open();
    const auto price = [this] { return Desk().CounterPrice(code_, EBuySell::Buy); };
    EXPECT_TRUE(WaitFor([&] { return price().isEmpty(); }));  // nothing arrives, even after reconnecting
    EXPECT_EQ(server_.PushServer().GetConnectionCount(), 1);
    server_.SetPrices(code_, 104, 105);
    EXPECT_TRUE(WaitFor([&] { return price() == QStringLiteral("105"); }));
}

TEST_F(TillbrookTest, AHangingListIsAskedForAnew) {
    Open();
    const auto notice = [this] {
        for (const QLabel* label : main_->findChildren<QLabel*>())
            if (label->isVisible() && label->text().contains(QStringLiteral("不是最新的"))) return true;
        return false;
    };
    Fail({EFault::Cut, 3}, "1|" + code_.toLatin1());
    server_.TradeServer().SetFault({EFault::Silent}, "11|", 1);
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([&] { return notice(); }));  // the server has the order, but its list doesn't arrive
    EXPECT_EQ(FirstRow(), QString());
    QTest::keyClick(main_.get(), Qt::Key_F5);
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }, 2000));
    EXPECT_FALSE(notice());
    for (const auto& [key, operation] :
         {std::pair(Qt::Key_F3, OpOrders), std::pair(Qt::Key_F6, OpPositions)}) {
        server_.SetAnswer(operation, QStringLiteral("系统忙，请稍候再试"));
        QTest::keyClick(main_.get(), key);
        EXPECT_TRUE(WaitFor([&] { return notice(); })) << operation;
    }
}

TEST_F(TillbrookTest, AHangingCodeTableIsAskedForAnew) {
    server_.TradeServer().SetFault({EFault::Silent}, "16|", 1);
    main_ = std::make_unique<TMainForm>(client_, TLogon{QStringLiteral("demo"), QStringLiteral("demo"), {}});
    main_->show();
    TOrderDraft order = Order(1);
    EXPECT_TRUE(Desk().Check(order)->Text.contains(QStringLiteral("还没有收到")));
    Panel().Fill(order);
    EXPECT_TRUE(WaitFor([&] { return !Desk().Check(order); }));
    EXPECT_EQ(Panel().GetOrder().Price, order.Price);  // entered in the meantime
}

TEST_F(TillbrookTest, ANewDayBringsNewContractsAndKeepsNoPrice) {
    Open();
    server_.SetAnswer(OpCodes, QStringLiteral("查询成功|t|0;%1;x;200;10;1;x|1;NEW01;y;9;1;1;x").arg(code_));
    // This code has a quote, but wasn't in the code table at the login.
    server_.Push(u'0', QStringLiteral("NEW01,5,5,5,4,1,,6,1"));
    EXPECT_TRUE(WaitFor([this] { return Desk().Codes().Find(QStringLiteral("NEW01")) != nullptr; }));
    server_.SetAnswer(OpCodes, QStringLiteral("系统错误"));
    Desk().Renew();
    ASSERT_TRUE(WaitFor([this] { return !client_.IsBusy(OpCodes); }));
    // The old table stays if the new one can't be loaded.
    EXPECT_NE(Desk().Codes().Find(QStringLiteral("NEW01")), nullptr);
    Panel().FocusPrice();
    Panel().Fill(Order(1));
    Desk().Renew();     // as after a lost connection
    Desk().BeginDay();  // while the user types
    EXPECT_EQ(Panel().GetOrder().Price, QStringLiteral("101"));
    const auto endClock = qScopeGuard([] { foundation::SetPcClock({}); });
    foundation::SetPcClock([now = foundation::PcNow() + 3600] { return now; });
    Desk().BeginDay();
    EXPECT_EQ(Panel().GetOrder().Price, QStringLiteral("0"));
}

TEST_F(TillbrookTest, ACodeInLowerCaseFindsItsPositions) {
    Open();
    QTest::keyClick(main_.get(), Qt::Key_F6);
    main_->findChild<TPositionsPage*>()->findChild<QComboBox*>()->setEditText(code_.toLower());
    QTest::keyClick(main_.get(), Qt::Key_F5);
    EXPECT_TRUE(WaitFor([this] {
        return server_.TradeServer().GetRequests().join().contains("|1|" + code_.toLatin1() + '|');
    }));
}

TEST_F(TillbrookTest, QueriesDontWaitForEachOther) {
    Open();
    Fail({EFault::Delay, 1500}, "14|");
    QTest::keyClick(main_.get(), Qt::Key_F7);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_A);
    EXPECT_FALSE(Panel().isAncestorOf(QApplication::focusWidget()));  // the order panel is hidden here
    QTest::keyClick(main_.get(), Qt::Key_F6);
    EXPECT_TRUE(WaitFor([this] { return !client_.IsBusy(OpPositions); }));
    EXPECT_TRUE(client_.IsBusy(OpFunds));
    bool ended = false;
    QObject::connect(main_.get(), &TMainForm::Ended, main_.get(), [&ended] { ended = true; });
    main_->close();  // while the funds are still being loaded
    EXPECT_TRUE(ended);
}

TEST_F(TillbrookTest, CancelsFromEveryListOfOrders) {
    Open();
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));
    const auto list = [this](const char* name) {
        return main_->findChild<TReportList*>(QString::fromLatin1(name));
    };
    TReportList& today = *list("ListView1");
    main_->findChild<QTabBar*>()->setCurrentIndex(7);
    ASSERT_TRUE(WaitFor([&] { return today.Rows().size() == 1; }));
    today.Select(0);
    for (QLineEdit* field : Panel().findChildren<QLineEdit*>())
        QTest::keyClick(field, Qt::Key_Delete, Qt::ControlModifier);  // deletes text
    EXPECT_FALSE(WaitFor([&] { return today.Rows()[0].Cells[0] != QStringLiteral("已报"); }, 300));
    QTest::keyClick(&today, Qt::Key_Delete);
    ASSERT_TRUE(WaitFor([&] { return today.Rows()[0].Cells[0] == QStringLiteral("已撤"); }));

    // Both pages request the orders. The second one has to wait for its answer, and must not stay empty.
    Fail({EFault::Delay, 300}, "11|");
    QTest::keyClick(main_.get(), Qt::Key_F3);
    QTest::keyClick(main_.get(), Qt::Key_F8);
    EXPECT_TRUE(WaitFor([&] { return list("ListViewWDOrder")->Rows().size() == 1; }));
}

TEST_F(TillbrookTest, SpaceTakesTheMarketsPriceAndThenFollowsIt) {
    Open();
    Panel().Fill(Order(1, 50));
    Panel().FocusPrice();
    auto* price = Panel().findChild<TNumberEdit*>();
    const auto move = [&](int ask) {
        server_.SetPrices(code_, ask - 1, ask);
        ASSERT_TRUE(
            WaitFor([&] { return Desk().CounterPrice(code_, EBuySell::Buy) == QString::number(ask); }));
    };
    QTest::keyClick(price, Qt::Key_Space);
    EXPECT_EQ(price->text(), QStringLiteral("101"));
    move(103);
    EXPECT_EQ(price->text(), QStringLiteral("101"));
    QTest::keyClick(price, Qt::Key_Space);
    QTest::keyClick(price, Qt::Key_Space);
    move(105);
    EXPECT_EQ(price->text(), QStringLiteral("105"));
    QTest::keyClicks(price, QStringLiteral("0.5"));  // replaces the price digit by digit
    move(107);
    EXPECT_EQ(price->text(), QStringLiteral("0.5"));
}

TEST_F(TillbrookTest, WhatIsHalfTypedGoesOn) {
    Open();
    Panel().Fill(Order(1));
    const auto type = [](const char* keys) {
        QTest::keyClicks(QApplication::focusWidget(), QString::fromLatin1(keys));
    };
    Panel().FocusPrice();
    type("0.");
    for (const QEvent::Type part : {QEvent::FocusOut, QEvent::FocusIn}) {
        QFocusEvent event(part, Qt::ActiveWindowFocusReason);
        QApplication::sendEvent(QApplication::focusWidget(), &event);
    }
    type("5");
    EXPECT_EQ(Panel().GetOrder().Price, QStringLiteral("0.5"));

    Panel().FocusCode();
    type("6\r");  // only the beginning of a code
    type("01");
    EXPECT_EQ(Panel().GetCode(), QStringLiteral("WT01"));
    type("\r");  // an unknown code; a question would take the keys of the order
    type("3");
    EXPECT_EQ(Panel().GetOrder().Side, EBuySell::Sell);

    Panel().FocusCode();
    type("6\r");  // meant for another field
    type("al01");
    EXPECT_EQ(Panel().GetCode(), QStringLiteral("al01"));
}

TEST_F(TillbrookTest, EnterGoesDownwardsInEitherInputOrder) {
    Open();
    const QList<TNumberEdit*> boxes = Panel().findChildren<TNumberEdit*>();  // price and quantity
    for (const bool priceFirst : {false, true}) {
        Desk().Settings().NewOrderInputFirstPrice = priceFirst;
        Panel().ApplyInputOrder();
        TNumberEdit &first = *boxes[priceFirst ? 0 : 1], &second = *boxes[priceFirst ? 1 : 0];
        EXPECT_TRUE(WaitFor([&] { return first.y() < second.y(); }));
        first.setFocus();
        QTest::keyClick(&first, Qt::Key_Return);
        EXPECT_TRUE(second.hasFocus());
    }
}

TEST_F(TillbrookTest, EndsWhenTheUserLogsOnElsewhere) {
    Open();
    bool ended = false;
    QObject::connect(main_.get(), &TMainForm::Ended, main_.get(), [&ended] { ended = true; });
    server_.Push(u'2', QStringLiteral("登录成功|somebody"));
    server_.Push(u'2', QStringLiteral("通知|x|休市"));
    ASSERT_TRUE(WaitFor([this] { return messages_ == QStringList(QStringLiteral("休市")); }));
    server_.Push(u'2', QStringLiteral("登录成功|demo"));
    EXPECT_TRUE(WaitFor([&] { return ended; }));
}

TEST_F(TillbrookTest, LogsOnToTheChosenServerAndWritesNoPassword) {
    platform::TIniFile config(ConfigIniPath());
    config.WriteString(QStringLiteral("ServerList"), QStringLiteral("Names"), QStringLiteral("A,B"));
    config.WriteString(QStringLiteral("Last"), QStringLiteral("Index"), QStringLiteral("A"));
    for (const char* name : {"A", "B"}) {
        const QString section = QString::fromLatin1(name);
        config.WriteString(section, QStringLiteral("Host"), QStringLiteral("127.0.0.1"));
        config.WriteInteger(section, QStringLiteral("TradePort"),
                            section == u'A' ? 1 : server_.GetTradePort());
    }
    ASSERT_TRUE(config.Save());
    TLogonForm form(client_);
    form.show();
    const auto edits = form.findChildren<QLineEdit*>();
    const auto logOn = [&](const QString& password) {
        QString code;
        for (const QLabel* label : form.findChildren<QLabel*>())
            if (label->text().trimmed().toInt() >= 1000) code = label->text().trimmed();
        edits[0]->setText(QStringLiteral("demo"));
        edits[1]->setText(password);
        edits[2]->setText(code);
        messages_.clear();
        QTest::keyClick(edits[2], Qt::Key_Return);
        WaitFor([this, &form] { return !messages_.isEmpty() || form.result() == QDialog::Accepted; });
    };
    logOn(QStringLiteral("demo"));
    EXPECT_TRUE(messages_.value(0).startsWith(QStringLiteral("服务器地址错误或者服务器没有启动")));
    form.findChild<QComboBox*>()->setCurrentText(QStringLiteral("B"));
    logOn(QStringLiteral("secret7"));
    EXPECT_TRUE(messages_.value(0).contains(QStringLiteral("密码错误")));
    logOn(QStringLiteral("de|mo"));
    EXPECT_EQ(messages_.value(0), QStringLiteral("密码含有不能使用的字符"));
    // The server's welcome stays open until the user closes it. Conditional orders have to be watched by
    // then.
    QObject::connect(&form, &QDialog::finished, &form,
                     [this] { messages_ += QStringLiteral("main window"); });
    logOn(QStringLiteral("demo"));
    ASSERT_EQ(messages_.size(), 2);
    EXPECT_EQ(messages_[0], QStringLiteral("main window"));
    EXPECT_EQ(form.result(), int(QDialog::Accepted));
    EXPECT_EQ(form.GetLogon().DisplayName, QStringLiteral("模拟客户demo"));

    const QString file = TQvVerySimpleLog::DayFile(QStringLiteral("demo"), foundation::BeijingTime().date());
    const QByteArray log = platform::ReadWholeFile(file);
    EXPECT_TRUE(log.contains("]: "));
    EXPECT_FALSE(log.contains("secret7"));
    EXPECT_FALSE(platform::ReadWholeFile(ConfigIniPath()).contains("secret7"));

    // The disk is full.
    ASSERT_TRUE(QFile::remove(file) && QFile::link(QStringLiteral("/dev/full"), file));
    AppLog().SetUser(QStringLiteral("demo"));
    AppLog().Write(QStringLiteral("order"));
    EXPECT_TRUE(WaitFor([&] { return messages_.last().contains(file); }));
    AppLog().SetUser({});
}

TEST_F(TillbrookTest, EachProgramSavesOnlyItsOwnChanges) {
    Open();
    const auto setElsewhere = [](const char* key, int value) {
        platform::TIniFile config(ConfigIniPath());
        config.WriteInteger(QStringLiteral("Config"), QString::fromLatin1(key), value);
        ASSERT_TRUE(config.Save());
    };
    main_->Store();
    setElsewhere("NeedUserConfirmBeforeSendEntrust", 0);
    Desk().Settings().AutoGetPrice = true;
    main_->Store();
    setElsewhere("AutoGetPrice", 0);
    main_->Store();
    const TClientSettings saved = LoadLocalParams();
    EXPECT_FALSE(saved.NeedUserConfirmBeforeSendEntrust);
    EXPECT_FALSE(saved.AutoGetPrice);
}

TEST_F(TillbrookTest, AnotherEnterDeletesNoOtherServer) {
    trading::TServerList servers = ServerList();
    for (const QString& name : {QStringLiteral("A"), QStringLiteral("B")})
        servers.Add(name);
    QString chosen = QStringLiteral("A");
    for (const bool isMeant : {false, true}) {
        yes_ = isMeant;
        WhenModal([](QWidget& window) {
            for (QPushButton* button : window.findChildren<QPushButton*>())
                if (button->text() == QStringLiteral("删除")) button->setFocus();
            for (int press = 0; press < 2; ++press)
                QTest::keyClick(window.focusWidget(), Qt::Key_Return);
        });
        tradedialogs::ShowServerSettings(servers, chosen, nullptr);
        EXPECT_EQ(servers.GetNames().size(), isMeant ? 1 : 2);
        EXPECT_EQ(chosen, isMeant ? QString() : QStringLiteral("A"));
    }
}

TEST_F(TillbrookTest, AServerHasRealPortsAndAChosenKind) {
    const struct {
        const char *Trade, *Push;
        int Kind;
        int Port;  // that is saved; 0 if the entry is refused
    } cases[] = {
        {"38o8", "2002", 0, 0},  {"3808", "69534", 0, 0},   {"0", "2002", 0, 0},
        {"3808", "2002", -1, 0}, {"3808", "2002", 2, 3808}, {"", "", 0, trading::DefaultTradePort},
    };
    for (const auto& one : cases) {
        WhenModal([&one](QWidget& window) {
            const QList<QLineEdit*> edits = window.findChildren<QLineEdit*>();  // name, address, ports
            edits[0]->setText(QStringLiteral("C"));
            edits[2]->setText(QString::fromLatin1(one.Trade));
            edits[3]->setText(QString::fromLatin1(one.Push));
            if (one.Kind >= 0) window.findChild<QComboBox*>()->setCurrentIndex(one.Kind);
            QTest::keyClick(edits[3], Qt::Key_Return);
        });
        trading::TServerParam server;
        EXPECT_EQ(tradedialogs::EditServerEntry(server, true, nullptr), one.Port != 0) << one.Trade;
        if (one.Port == 0) continue;
        EXPECT_EQ(server.TradePort, one.Port);
        EXPECT_EQ(server.JK, one.Kind);
    }
}

TEST_F(TillbrookTest, TalksTlsOnlyToItsOwnServer) {
    const platform_test::TCertificate certificate = platform_test::MakeCertificate();
    platform_test::TLocalServer tls(
        [](QSslSocket& socket) {
            if (platform_test::ReadTextLine(socket).isEmpty()) return;
            platform_test::Answer(socket, "ok\r\n");
            platform_test::WaitForEnd(socket);
        },
        2, certificate);
    trading::TServerParam entry;
    entry.Host = QStringLiteral("127.0.0.1");
    entry.TradePort = tls.Port;
    entry.Encrypt = true;
    const auto ask = [&](const QByteArray& root) {
        platform::WriteFileSafely(platform::AppPath(QStringLiteral("Tillbrook.PEM")), root);
        client_.Configure(entry, {});
        std::optional<TServerAnswer> answer;
        client_.Request(&client_, QStringLiteral("14|u|p|"), [&](const TServerAnswer& got) { answer = got; });
        WaitFor([&] { return answer.has_value(); });
        return answer.value_or(TServerAnswer());
    };
    const TServerAnswer refused = ask(platform_test::MakeCertificate().CertPem);
    EXPECT_EQ(refused.Fate, trading::EFate::NotSent);
    EXPECT_TRUE(refused.Text.startsWith(QStringLiteral("服务器地址错误或者服务器没有启动: ")));
    EXPECT_EQ(ask(certificate.CertPem).Text, QStringLiteral("ok"));
}

}  // namespace
}  // namespace tradeprog
