// Tests of the windows and pages of automatic trading, from the user's click to the closing order. The
// counter may misbehave.

#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QScrollArea>
#include <QStackedWidget>
#include <QTabWidget>
#include <QTest>
#include <QTimeEdit>
#include <QToolButton>
#include <QTreeWidget>

#include "autotrade/ArbitrageForm.h"
#include "autotrade/AutoPages.h"
#include "autotrade/BankerForm.h"
#include "autotrade/Register.h"
#include "autotrade/TraderForm.h"
#include "datacenter/MarketData.h"
#include "datacenter/QuotePrices.h"
#include "dialogs/MessageBox.h"
#include "dialogs/ReadingTime.h"
#include "dialogs/WindowDialogs.h"
#include "foundation/ArmedFile.h"
#include "foundation/Times.h"
#include "platform/Paths.h"
#include "standin/counter/TradeCounter.h"
#include "support/InputMethod.h"
#include "support/LiveCenter.h"
#include "support/NotingDialogs.h"
#include "support/WaitFor.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/NumberBox.h"
#include "tradedesk/OrderButton.h"
#include "tradedesk/PriceButtons.h"
#include "tradedesk/PriceEdit.h"
#include "tradewin/ClientMain.h"
#include "tradewin/CounterPages.h"
#include "tradewin/UsualTrans.h"
#include "trading/CodeGroups.h"

using namespace autotrade;
using standin::TFault;

namespace {

const QString Cu = QStringLiteral("CU03"), Cu4 = QStringLiteral("CU04");

const QString Order = QStringLiteral("使用买/卖价"), Trigger = QStringLiteral("追踪类型"),
              Spread = QStringLiteral("套利方式");

/// The number boxes of the window 交易师, in their order.
enum EBox { StopPrice, StopOffset, ProfitPrice, ProfitOffset, Price, PriceOffset, TriggerPrice };

class AutoWindowsTest : public testing::TestWithParam<int> {
protected:
    AutoWindowsTest() {
        platform::SetAppFolder(folder_.path());
        EXPECT_TRUE(Counter.Listen());
        services_.Tables.SetTable(datacenter::EServerKind::Futures,
                                  book_.CodeTableFile(datacenter::EServerKind::Futures));
        StartClient();
        trading::TServerParam server{QStringLiteral("柜台"), QStringLiteral("127.0.0.1")};
        server.JK = GetParam();
        server.TradePort = Counter.GetTradePort();
        server.PricePort = Counter.GetPushPort();
        Client->GetSession().Servers().WriteServer(server);
        Client->GetSession().Hub().SetRetryWait(20);
        Quote(Cu, 50000);
        Quote(Cu4, 20000);
    }
    ~AutoWindowsTest() override {
        Client.reset();
        platform::SetAppFolder({});
    }

    void StartClient() {
        tradedesk::TDeskRegistry registry;
        RegisterDesk(registry);
        Client = std::make_unique<tradewin::TfrmClient>(services_, registry);
        Client->resize(1100, 300);
        Client->show();
    }
    static QComboBox& AmountBox(const QWidget& form) {
        for (QComboBox* box : form.findChildren<QComboBox*>())
            if (box->isEditable()) return *box;
        throw std::logic_error("no quantity box");
    }
    void Login(const QString& user = QStringLiteral("demo")) {
        ASSERT_TRUE(Client->GetSession()
                        .Login(QStringLiteral("柜台"), user, QStringLiteral("demo"), [](const QString&) {})
                        .Ok);
        ASSERT_TRUE(WaitFor([this] { return Counter.PushServer().GetConnectionCount() == 1; }));
    }
    void Quote(const QString& tradeCode, int bid, quint32 volume = 10) {
        datacenter::TDailyHQ change;
        change.Code = trading::FindQuoteCodeOfTradeCode(services_.Codes, tradeCode);
        datacenter::TQuoteRecord& record =
            *services_.Prices.GetRecordByIndex(services_.Tables.Find(change.Code)->GlobalIndex);
        record.State = 1;
        record.Bid[0] = {bid, volume};
        record.Ask[0] = {bid == 0 ? 0 : bid + 10, volume};
        record.Last = bid;
        record.LimitDown = 10000;
        record.LimitUp = 60000;
        Client->OnRealHQ(change);
    }
    template <typename TForm>
    TForm& Open(const QString& tool) {
        for (auto* button : Client->findChildren<QAbstractButton*>())
            if (button->text() == tool) button->click();
        TForm* const form = Client->GetWindow()->findChild<TForm*>();
        if (!form) throw std::logic_error("no window");
        return *form;
    }
    TfrmTrader& OpenTrader(const QString& code = Cu) {
        TfrmTrader& form = Open<TfrmTrader>(QStringLiteral("交易师"));
        form.findChild<tradedesk::TContractPicker*>()->Choose(code);
        return form;
    }
    static void Set(const QWidget& form, int box, double value) {
        form.findChildren<tradedesk::TNumberBox*>()[box]->setValue(value);
    }
    static void Choose(const QWidget& form, const QString& item) {
        for (QComboBox* box : form.findChildren<QComboBox*>())
            if (const int place = box->findText(item); place >= 0) return box->setCurrentIndex(place);
        throw std::logic_error("no such choice");
    }
    /// Clicks a button or check box with this caption; `place` selects one of several.
    static void Click(const QWidget& form, const QString& caption, int place = 0) {
        for (auto* button : form.findChildren<QAbstractButton*>())
            if (button->text().trimmed() == caption && place-- == 0) return button->click();
        throw std::logic_error("no button");
    }
    /// Buys five lots with a stop at 49000 and a target at 51000, and waits until the user is told the
    /// answer.
    void Buy() {
        TfrmTrader& form = OpenTrader();
        Choose(form, QStringLiteral("5"));
        Click(form, QStringLiteral("止损"));
        Click(form, QStringLiteral("获利"));
        Set(form, StopPrice, 49000);
        Set(form, ProfitPrice, 51000);
        const auto shown = Dialogs.Shown.size();
        Click(form, QStringLiteral("买 入"));
        ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() >= shown + 2; }));
    }
    /// Shows a page and returns its rows, each with the cells under these titles. `kind` is a title that only
    /// the lists of this kind have.
    QStringList Rows(const QString& kind, int page, const QStringList& titles) {
        for (TAutoLists* lists : Client->findChildren<TAutoLists*>()) {
            if (!static_cast<controls::TReportList*>(lists->widget(0))->Titles().contains(kind)) continue;
            for (QWidget* shown = lists; shown; shown = shown->parentWidget())
                if (auto* stack = qobject_cast<QStackedWidget*>(shown->parentWidget()))
                    stack->setCurrentWidget(shown);
            lists->setCurrentIndex(page);
            const auto& list = *static_cast<controls::TReportList*>(lists->currentWidget());
            QStringList rows;
            for (const controls::TReportRow& row : list.Rows()) {
                QStringList cells;
                for (const QString& title : titles)
                    cells += list.Cell(row.Cells, title);
                rows += cells.join(u' ');
            }
            return rows;
        }
        throw std::logic_error("no lists");
    }
    int Orders() {
        return int(std::ranges::count_if(Counter.TradeServer().GetRequests(),
                                         [](const QByteArray& line) { return line.startsWith("1|"); }));
    }
    int First() const { return 10000 * (GetParam() + 1) + 1; }

    QTemporaryDir folder_;
    standin::TMarketBook book_;
    standin::TTradeCounter Counter{GetParam(), book_};
    datacenter::TMarketData market_;
    TLiveCenter Center;
    datacenter::TMarketServices services_{market_.Services().Tables, market_.Services().Markets,
                                          market_.Services().Codes, market_.Services().Prices, Center};
    TNotingDialogs Dialogs;
    std::unique_ptr<tradewin::TfrmClient> Client;
};

INSTANTIATE_TEST_SUITE_P(Types, AutoWindowsTest, testing::Values(0, 1, 2));

/// For tests that don't depend on the kind of counter.
class OneCounterTest : public AutoWindowsTest {};
INSTANTIATE_TEST_SUITE_P(Type, OneCounterTest, testing::Values(0));

}  // namespace

TEST_P(AutoWindowsTest, WhatWasConfirmedIsArmedOnceAndThePagesFollow) {
    Login();
    // The user's input and the price change while the question is open.
    Dialogs.WhileAsking = [this] {
        Set(*Client->GetWindow()->findChild<TfrmTrader*>(), StopPrice, 49990);
        Quote(Cu, 50010);
    };
    Buy();
    Dialogs.WhileAsking = {};
    EXPECT_TRUE(Dialogs.Shown[0].contains(QStringLiteral("帐户: demo\r\n代码: CU03\r\n买卖: 买入")));
    EXPECT_TRUE(Dialogs.Shown[0].contains(QStringLiteral("止损: 49000\r\n获利: 51000\r\n价格: 50010")));
    EXPECT_EQ(Counter.FindOrder(First())->Price, 50010);

    const QStringList sent{QStringLiteral("委托号"), QStringLiteral("买卖方向"), QStringLiteral("成交数量"),
                           QStringLiteral("交易状态")};
    const QStringList held{QStringLiteral("持仓数量"), QStringLiteral("持仓均价")};
    const QString no = QString::number(First()), next = QString::number(First() + 1);
    EXPECT_TRUE(
        WaitFor([&] { return Rows(Order, 1, sent) == QStringList(no + QStringLiteral(" 买入 0 已报")); }));
    Counter.Deal(First(), 2, 50010);
    EXPECT_TRUE(
        WaitFor([&] { return Rows(Order, 1, sent) == QStringList(no + QStringLiteral(" 买入 2 部成")); }));
    Counter.Deal(First(), 3, 50000);
    EXPECT_TRUE(WaitFor([&] { return Rows(Order, 2, held) == QStringList(QStringLiteral("5 50004")); }));
    EXPECT_TRUE(Client->GetEndWarning().contains(QStringLiteral("交易师委托1笔")));

    Quote(Cu, 49500);
    Quote(Cu, 49000);
    Quote(Cu, 48990);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 2; }));
    EXPECT_EQ(Counter.FindOrder(First() + 1)->Quantity, 5);
    // Still shown, as the closing order hasn't been dealt.
    EXPECT_EQ(Rows(Order, 2, held), QStringList(QStringLiteral("5 50004")));
    Counter.Deal(First() + 1, 5, 49000);
    EXPECT_TRUE(WaitFor([&] { return Rows(Order, 2, held).isEmpty(); }));
    EXPECT_EQ(Rows(Order, 1, sent),
              QStringList({no + QStringLiteral(" 买入 5 已成"), next + QStringLiteral(" 卖出 5 已成")}));
    EXPECT_EQ(
        Rows(Order, 3, {QStringLiteral("委托号"), QStringLiteral("平仓数量"), QStringLiteral("平仓均价")}),
        QStringList(next + QStringLiteral(" 5 49000")));
    EXPECT_EQ(Orders(), 2);
    EXPECT_EQ(Client->GetEndWarning(), QString());
}

TEST_P(OneCounterTest, ASaleIsntSentIfTheStopSellsWhileItIsConfirmed) {
    Login();
    Buy();
    Counter.Deal(First(), 5, 50000);
    ASSERT_TRUE(WaitFor([&] { return Client->GetEndWarning().contains(QStringLiteral("持仓5手")); }));
    TfrmTrader& form = OpenTrader();
    Choose(form, QStringLiteral("平仓"));
    Choose(form, QStringLiteral("5"));
    // The stop has sold a second before the question, but the user is told only with the counter's answer.
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 1300}, "1|");
    Quote(Cu, 48990);
    QTest::qWait(1050);
    Dialogs.WhileAsking = [] { QTest::qWait(600); };
    Click(form, QStringLiteral("卖 出"));
    EXPECT_EQ(Dialogs.Shown.filter(QStringLiteral("自动交易刚才也在给这个持仓平仓")).size(), 1);
}

TEST_P(OneCounterTest, TheAnswerIsToldAlsoWhenTheWindowWasClosed) {
    Login();
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 300}, "1|");
    Counter.SetAnswer(1, QStringLiteral("资金不足"));
    TfrmTrader& form = OpenTrader();
    Click(form, QStringLiteral("买 入"));
    Click(form, QStringLiteral("买 入"));  // refused while the first order is being sent
    form.close();
    ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == 3; }));
    EXPECT_EQ(Dialogs.Shown[1], tradedesk::WaitingObstacle());
    EXPECT_TRUE(Dialogs.Shown[2].contains(QStringLiteral("资金不足"))) << Dialogs.Shown[2].toStdString();
    EXPECT_EQ(Orders(), 1);
}

TEST_P(OneCounterTest, AnAnswerTakesNoOtherMessageAlong) {
    Login();
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 200}, "1|");
    dialogs::TWindowDialogs windows;
    foundation::SetDialogs(&windows);
    dialogs::TReadingTime::Usual = 10;
    const QString cancel = QStringLiteral("撤单?"), yes = QStringLiteral("是"), no = QStringLiteral("否");
    QStringList read;
    QTimer user;  // plays the user, who answers the question about the cancel last
    user.callOnTimeout([&] {
        auto* const box = qobject_cast<dialogs::TfrmMessageBox*>(QApplication::activeModalWidget());
        if (!box || !box->findChild<dialogs::TReadingTime*>()->IsOver()) return;
        const QString text = static_cast<QLabel*>(box->findChild<QScrollArea*>()->widget())->text();
        if (text == cancel && read.size() < 2) return;
        read += text;
        QTest::keyClick(box, Qt::Key_Return);
    });
    user.start(10);

    QPointer<TfrmTrader> trader = &OpenTrader();
    QPointer<tradewin::TfrmUsualTrans> usual = &Open<tradewin::TfrmUsualTrans>(QStringLiteral("普通交易"));
    usual->findChild<tradedesk::TContractPicker*>()->Choose(Cu);
    for (QComboBox* box : usual->findChildren<QComboBox*>())
        if (box->isEditable()) box->setEditText(QStringLiteral("1"));
    const std::pair<QWidget*, QString> orders[] = {{trader, QStringLiteral("买 入")},
                                                   {usual, QStringLiteral("买入开仓")}};
    for (const auto& [window, button] : orders) {
        read.clear();
        window->activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(window));
        Click(*window, button);
        EXPECT_TRUE(windows.AskYesNo(cancel, QString(), yes, no));
        EXPECT_EQ(read.size(), 3) << read.join(u'\n').toStdString();
    }
    EXPECT_TRUE(WaitFor([&] { return !trader && !usual; }));
    dialogs::TReadingTime::Usual = 500;
    foundation::SetDialogs(&Dialogs);
}

TEST_P(OneCounterTest, AWindowClosesAfterItsOrderUnlessTheNextOneWasBegun) {
    Login();
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 100}, "1|");
    const auto openUsual = [this] {
        auto& window = Open<tradewin::TfrmUsualTrans>(QStringLiteral("普通交易"));
        window.findChild<tradedesk::TContractPicker*>()->Choose(Cu);
        AmountBox(window).setEditText(QStringLiteral("1"));
        return &window;
    };
    const auto openPosition = [this] {
        Q_EMIT Client->findChild<tradewin::TCounterPages*>()->CloseWanted(
            QStringLiteral("demo"), Cu, trading::EBuySell::Buy, QStringLiteral("5"));
        return Client->findChild<tradewin::TfrmUsualTrans*>();
    };
    const struct {
        std::function<QWidget*()> Open;
        const char* Button;
    } windows[] = {
        {[this] { return &OpenTrader(); }, "买 入"}, {openUsual, "买入开仓"}, {openPosition, "卖出平仓"}};
    const auto type = [](const QString& text) { QTest::keyClicks(QApplication::focusWidget(), text); };
    const struct {
        const char* Name;
        std::function<void(QWidget&)> Begin;
    } cases[] = {
        {"with the same number",
         [&](QWidget& window) {
             type(window.focusWidget()
                      ->property(window.focusWidget()->inherits("QComboBox") ? "currentText" : "text")
                      .toString());
         }},
        {"with another number", [&](QWidget&) { type(QStringLiteral("7")); }},
        {"", [](QWidget&) {}},
    };
    for (const auto& [open, button] : windows) {
        const QPointer<QWidget> window = open();
        QApplication::setActiveWindow(window);
        for (const auto& [name, begin] : cases) {
            ASSERT_TRUE(window) << button << name;
            const auto shown = Dialogs.Shown.size();
            Click(*window, QString::fromUtf8(button));
            begin(*window);
            ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() == shown + 2; }));
            QTest::qWait(0);
            EXPECT_EQ(window && window->isVisible(), *name != 0) << button << name;
        }
    }
}

TEST_P(OneCounterTest, AfterANoTheCorrectedOrderIsTypedAndAskedFor) {
    Login();
    Dialogs.Answer = false;
    auto& usual = Open<tradewin::TfrmUsualTrans>(QStringLiteral("普通交易"));
    usual.findChild<tradedesk::TContractPicker*>()->Choose(Cu);
    const struct {
        QWidget* Window;
        QString Button;
        QStringList Fields;
    } orders[] = {{&OpenTrader(), QStringLiteral("买 入"), {QStringLiteral("5")}},
                  {&usual, QStringLiteral("买入开仓"), {QStringLiteral("50020"), QStringLiteral("5")}}};
    for (const auto& [window, caption, fields] : orders) {
        QApplication::setActiveWindow(window);
        AmountBox(*window).setEditText(QStringLiteral("53"));
        for (auto* button : window->findChildren<QPushButton*>())
            if (button->text().trimmed() == caption) button->setFocus();
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("数量: 53\r\n")));
        for (const QString& text : fields) {
            QTest::keyClicks(QApplication::focusWidget(), text);
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        }
        Click(*window, caption);
        EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("数量: 5\r\n")))
            << Dialogs.Shown.last().toStdString();
    }
}

TEST_P(OneCounterTest, NoTextThatComesMovesAnOrderButton) {
    Login();
    constexpr int MostAllowed = 200;
    const QString refusal =
        QStringLiteral("错误：该帐户的交易权限正在审核，今天不能订立新的合约，请联系客服");
    for (QWidget* window : std::initializer_list<QWidget*>{
             &OpenTrader(), &Open<tradewin::TfrmUsualTrans>(QStringLiteral("普通交易"))}) {
        window->findChild<tradedesk::TContractPicker*>()->Choose(Cu);
        QApplication::setActiveWindow(window);
        const auto places = [window] {
            QList<QRect> all{window->rect()};
            for (auto* button : window->findChildren<QPushButton*>())
                all += {button->mapTo(window, QPoint()), button->size()};
            return all;
        };
        const QList<QRect> before = places();
        Counter.SetAnswer(MostAllowed, refusal);
        AmountBox(*window).setFocus(Qt::TabFocusReason);
        EXPECT_TRUE(WaitFor([&] {
            return std::ranges::any_of(window->findChildren<QLabel*>(),
                                       [&](const QLabel* label) { return label->text() == refusal; });
        }));
        Quote(Cu, 50000, 123456789);
        QTest::qWait(20);
        EXPECT_EQ(places(), before) << window->metaObject()->className();
        Quote(Cu, 50000);
    }
}

TEST_P(OneCounterTest, AnOrderWindowThatClosesLeavesTheKeysToTheOneBefore) {
    Login();
    auto& usual = Open<tradewin::TfrmUsualTrans>(QStringLiteral("普通交易"));
    const auto hasKeys = [](const QWidget& window) {
        return WaitFor([&window] { return QApplication::activeWindow() == &window; }, 2000);
    };
    auto& spreads = Open<TfrmArbitrage>(QStringLiteral("套利宝"));
    ASSERT_TRUE(hasKeys(spreads));
    auto& banker = Open<TfrmClientBanker>(QStringLiteral("庄家控价"));
    ASSERT_TRUE(hasKeys(banker));
    banker.close();
    EXPECT_TRUE(hasKeys(spreads));
    spreads.close();
    EXPECT_TRUE(hasKeys(usual));
    for (const bool byItself : {false, true}) {
        TfrmTrader& trader = OpenTrader();
        ASSERT_TRUE(hasKeys(trader));
        if (byItself)
            Click(trader, QStringLiteral("买 入"));
        else
            trader.close();
        EXPECT_TRUE(hasKeys(usual));
    }
}

TEST_P(OneCounterTest, TheTraderRefusesWhatCannotBeMeant) {
    const struct {
        const char* Expected;
        std::function<void(TfrmTrader&)> Change;
        bool IsTrigger = false;
    } cases[] = {
        {"买入的止损价必须低于委托价", [](auto& form) { Click(form, QStringLiteral("止损")); }},
        {"买入的获利价必须高于委托价", [](auto& form) { Click(form, QStringLiteral("获利")); }},
        {"价格超出涨跌停板限制", [](auto& form) { Set(form, Price, 60010); }},
        {"“5,05”不是这里可以填写的数字",
         [](auto& form) {
             form.template findChildren<tradedesk::TNumberBox*>()[Price]->setText(QStringLiteral("5,05"));
         }},
        {"“5,05”不是这里可以填写的数字",
         [this](auto& form) {
             Click(form, QStringLiteral("止损"));
             form.template findChildren<tradedesk::TNumberBox*>()[StopPrice]->setText(QStringLiteral("5,05"));
             Click(form, QStringLiteral("偏移点数："));  // an offset from that price
             Dialogs.Shown.clear();
         }},
        {"商品数量不正确",
         [](auto& form) {
             for (QComboBox* box : form.template findChildren<QComboBox*>())
                 if (box->isEditable()) box->setEditText(QStringLiteral("x"));
         }},
        {"现在没有可用的委托价格",
         [this](auto& form) {
             Quote(Cu, 0);
             Click(form, QStringLiteral("使用叫买/卖价"));
             for (const QString& code : {Cu4, Cu}) {
                 form.template findChild<tradedesk::TContractPicker*>()->Choose(code);
                 EXPECT_EQ(form.template findChildren<tradedesk::TNumberBox*>()[Price]->value(), 0);
             }
             Click(form, QStringLiteral("偏移点数："), 2);
             Set(form, PriceOffset, 2);
         }},
        {"请填写触发价格",
         [](auto& form) {
             Choose(form, QStringLiteral("追买"));
             Set(form, TriggerPrice, 0);
         },
         true},
        {"请选择触发类型",  // 自动 would order at once
         [](auto& form) {
             Choose(form, QStringLiteral("追买"));
             for (const char16_t* side : {u"卖出", u"买入"})
                 Choose(form, QString::fromUtf16(side));
         },
         true},
        {"买入的止损价必须低于委托价",
         [](auto& form) {
             Click(form, QStringLiteral("止损"));
             Click(form, QStringLiteral("偏移点数："));
             Set(form, StopOffset, -100);
             for (const QString& code : {Cu4, Cu})  // an offset counts for one contract only
                 form.template findChild<tradedesk::TContractPicker*>()->Choose(code);
         }},
        {"过期时间已经过去", [](auto& form) { Click(form, QStringLiteral("过期限制：")); }, true},
    };
    Click(OpenTrader(), QStringLiteral("买 入"));
    EXPECT_EQ(Dialogs.Shown, QStringList(QStringLiteral("请选择交易帐户")));
    Login();
    for (const auto& [expected, change, isTrigger] : cases) {
        Dialogs.Shown.clear();
        Quote(Cu, 50000);
        TfrmTrader& form = OpenTrader();
        if (isTrigger) Choose(form, QStringLiteral("触发单交易"));
        change(form);
        Click(form, isTrigger ? QStringLiteral("挂 单") : QStringLiteral("买 入"));
        EXPECT_EQ(Dialogs.Shown, QStringList(QString::fromUtf8(expected)));
        delete &form;
    }
    EXPECT_EQ(Orders(), 0);
}

TEST_P(OneCounterTest, NoFieldOfAnOrderTakesAnInputMethod) {
    Login();
    for (const QWidget* window : std::initializer_list<QWidget*>{
             &OpenTrader(), &Open<tradewin::TfrmUsualTrans>(QStringLiteral("普通交易")),
             &Open<TfrmClientBanker>(QStringLiteral("庄家控价")),
             &Open<TfrmArbitrage>(QStringLiteral("套利宝"))})
        EXPECT_TRUE(LinesWithInputMethod(*window).isEmpty()) << window->metaObject()->className();
}

TEST_P(OneCounterTest, TheFirstQuoteMakesNoOtherPriceOfWhatIsTyped) {
    Login();
    const std::function<std::pair<QWidget*, QWidget*>()> windows[] = {
        [&] {
            auto& form = Open<TfrmTrader>(QStringLiteral("交易师"));
            return std::pair(&form, form.findChildren<tradedesk::TNumberBox*>()[Price]);
        },
        [&] {
            auto& form = Open<tradewin::TfrmUsualTrans>(QStringLiteral("普通交易"));
            return std::pair(&form, form.findChild<tradedesk::TPriceEdit*>());
        },
        [&] {
            auto& form = Open<TfrmClientBanker>(QStringLiteral("庄家控价"));
            return std::pair(&form, form.findChild<QGroupBox*>()->findChild<QLineEdit*>());
        },
    };
    for (const auto& open : windows)
        for (const char* before : {"", "0", "4"}) {
            Center.Live = false;
            const auto [window, field] = open();
            window->findChild<tradedesk::TContractPicker*>()->Choose(Cu);
            QApplication::setActiveWindow(window);
            field->setFocus();
            QTest::keyClicks(field, QLatin1String(before));
            Center.Live = true;
            for (const int price : {50030, 50000}) {
                Quote(Cu, price);
                for (const auto* prices : window->findChildren<tradedesk::TPriceButtons*>())
                    EXPECT_TRUE(prices->btnBuyPrice->text().startsWith(QString::number(price)));
            }
            QTest::keyClicks(field, QStringLiteral("45"));
            const auto* text = qobject_cast<QLineEdit*>(field);
            if (!text) text = field->findChild<QLineEdit*>();
            EXPECT_EQ(text->text(), before + QStringLiteral("45")) << window->metaObject()->className();
            delete window;
        }
}

TEST_P(OneCounterTest, AClickOnATimeSelectsThePartThatDigitsOverwrite) {
    const TfrmTrader& form = OpenTrader();
    Choose(form, QStringLiteral("触发单交易"));
    Click(form, QStringLiteral("过期限制："));
    QTimeEdit& edit = *form.findChildren<QTimeEdit*>()[0];
    edit.setTime(QTime(13, 45, 50));
    auto& line = *edit.findChild<QLineEdit*>();
    QTest::mouseClick(&line, Qt::LeftButton, {}, QPoint(3, line.height() / 2));
    QCoreApplication::processEvents();
    QTest::keyClicks(&edit, QStringLiteral("09"));
    EXPECT_EQ(edit.time(), QTime(9, 45, 50));
}

TEST_P(OneCounterTest, ContractsThatAreListedLaterCanBeChosen) {
    Login();
    const TfrmTrader& form = OpenTrader();
    auto& contract = *form.findChild<tradedesk::TContractPicker*>();
    int changes = 0;
    QObject::connect(&contract, &tradedesk::TContractPicker::Changed, [&changes] { ++changes; });
    constexpr int CodeList = 16;
    Counter.SetAnswer(CodeList, QStringLiteral("成功|代码;名称|CU03;铜03|CU09;铜09"));
    Counter.PushServer().DropConnections();  // as at the start of a counter's day
    ASSERT_TRUE(
        WaitFor([&] { return Client->GetSession().TradeCodes().contains(QStringLiteral("CU09")); }, 20000));
    EXPECT_EQ(contract.Code(), Cu);
    EXPECT_EQ(changes, 0);
    contract.Choose(QStringLiteral("CU09"));
    EXPECT_EQ(contract.Code(), QStringLiteral("CU09"));
}

TEST_P(OneCounterTest, ATriggerWaitsInItsList) {
    Login();
    TfrmTrader& form = OpenTrader();
    Choose(form, QStringLiteral("触发单交易"));
    Choose(form, QStringLiteral("卖出"));
    Choose(form, QStringLiteral("追卖"));
    Set(form, TriggerPrice, 49500);
    Click(form, QStringLiteral("挂 单"));
    EXPECT_TRUE(Dialogs.Shown[0].contains(
        QStringLiteral("类型: 追卖\r\n触发价格: 49500\r\n价格: 触发时的最新价（执行价格50010只作记录")))
        << Dialogs.Shown[0].toStdString();
    EXPECT_FALSE(Dialogs.Shown[0].contains(QStringLiteral("马上下单")));
    TfrmTrader& second = OpenTrader();
    Choose(second, QStringLiteral("触发单交易"));
    Choose(second, QStringLiteral("买入"));
    Choose(second, QStringLiteral("追买"));
    Set(second, TriggerPrice, 49500);
    Dialogs.Answer = false;
    Click(second, QStringLiteral("挂 单"));
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("现在的最新价是 50000，已经满足触发条件")))
        << Dialogs.Shown.last().toStdString();
    const QStringList titles{QStringLiteral("买卖方向"), QStringLiteral("交易状态"),
                             QStringLiteral("追踪类型"), QStringLiteral("触发价格")};
    EXPECT_EQ(Rows(Trigger, 0, titles), QStringList(QStringLiteral("卖出 未发出 追卖 49500")));
    EXPECT_TRUE(Client->GetEndWarning().contains(QStringLiteral("触发单1笔")));
    EXPECT_FALSE(Client->GetEndWarning().contains(QStringLiteral("已经下单")));
    for (TfrmTrader* window : Client->GetWindow()->findChildren<TfrmTrader*>())
        delete window;
    EXPECT_TRUE(WaitFor([&] { return Client->GetCodes().size() == 1; }));  // its quotes still come
    Quote(Cu, 49510);
    Center.Live = false;
    Quote(Cu, 49000);
    QTest::qWait(50);
    EXPECT_EQ(Orders(), 0);
    Center.Live = true;
    Client->OnQuotesUpdated();
    EXPECT_TRUE(WaitFor(
        [&] { return Rows(Trigger, 0, titles) == QStringList(QStringLiteral("卖出 已报 追卖 49500")); }));
    EXPECT_EQ(Orders(), 1);
}

TEST_P(OneCounterTest, AFiredTriggersLotsStandInTheWarningBeforeTheEnd) {
    Login();
    TfrmTrader& form = OpenTrader();
    Choose(form, QStringLiteral("触发单交易"));
    Choose(form, QStringLiteral("追买"));
    Choose(form, QStringLiteral("3"));
    Set(form, TriggerPrice, 50100);
    Click(form, QStringLiteral("止损"));
    Set(form, StopPrice, 49000);
    Click(form, QStringLiteral("挂 单"));
    const QString before = Client->GetEndWarning();
    EXPECT_TRUE(before.contains(QStringLiteral("触发单1笔"))) << Dialogs.Shown.last().toStdString();
    Quote(Cu, 50110);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 1; }));
    ASSERT_TRUE(WaitFor([&] { return Counter.Deal(First(), 3, 50110); }));
    EXPECT_TRUE(WaitFor([&] {
        return Client->GetEndWarning().contains(QStringLiteral("触发单1笔（其中1个已经下单，持仓3手）"));
    }));
}

TEST_P(OneCounterTest, TheNextRunTellsWhatNobodyWatchesAnyMore) {
    Login();
    Buy();
    ASSERT_TRUE(WaitFor([&] { return Counter.Deal(First(), 5, 50000); }));
    const auto getArmed = [](qint64 process) {
        return foundation::TArmedFile::Read(platform::GetAppFolder(), {process}).size();
    };
    const qint64 own = QCoreApplication::applicationPid();
    ASSERT_TRUE(WaitFor([&] { return getArmed(own) == 1; }));
    EXPECT_EQ(getArmed(own + 1), 0);
    const QByteArray home = qgetenv("HOME");
    const auto countTold = [this] {  // without a login
        const auto shown = Dialogs.Shown.size();
        Client.reset();
        StartClient();
        QCoreApplication::processEvents();
        return Dialogs.Shown.size() - shown;
    };
    qputenv("HOME", "/home/another");
    EXPECT_EQ(countTold(), 0);
    qputenv("HOME", home);
    EXPECT_EQ(countTold(), 1);
    EXPECT_EQ(countTold(), 0);
    // A file from an earlier version of the program.
    const QString before = platform::AppPath(QStringLiteral("User/ArmedOrders.txt"));
    ASSERT_TRUE(platform::WriteFileSafely(before, "demo CU03"));
    EXPECT_EQ(countTold(), 1);
    EXPECT_EQ(countTold(), 0);
}

TEST_P(OneCounterTest, ASpreadIsNamedBeforeItIsArmed) {
    Login();
    Login(QStringLiteral("0012"));
    TfrmArbitrage& form = Open<TfrmArbitrage>(QStringLiteral("套利宝"));
    const auto legs = form.findChildren<tradedesk::TContractPicker*>();
    const auto add = [&] {
        Dialogs.Shown.clear();
        Click(form, QStringLiteral("添 加"));
        return Dialogs.Shown.value(0);
    };
    legs[0]->Choose(Cu4);
    legs[1]->Choose(Cu4);
    EXPECT_EQ(add(), QStringLiteral("商品A和商品B不能是同一个合约！"));
    legs[1]->Choose(Cu);
    Click(form, QStringLiteral("熊市"));
    const auto shows = [&](const QString& text) {
        return std::ranges::any_of(form.findChildren<QLabel*>(),
                                   [&](const QLabel* label) { return label->text() == text; });
    };
    // B - A, the value that is compared.
    EXPECT_TRUE(WaitFor([&] { return shows(QStringLiteral("30000.00")); }));
    Center.Live = false;
    EXPECT_TRUE(WaitFor([&] { return shows(QStringLiteral("N/A")); }));
    Center.Live = true;
    constexpr int ShortOpen = 2, ShortClose = 3;
    Set(form, ShortClose, -10);
    EXPECT_EQ(add(), QStringLiteral("空头开仓价差不正确！"));
    Dialogs.Answer = false;
    Set(form, ShortOpen, 0);
    EXPECT_TRUE(add().contains(QStringLiteral("达到或低于 0 时开仓")));
    Set(form, ShortOpen, 30000);
    Set(form, ShortClose, 30010);
    EXPECT_TRUE(add().contains(QStringLiteral("空头平仓价差必须小于开仓价差")));
    Set(form, ShortOpen, 30020);
    EXPECT_TRUE(add().contains(QStringLiteral("已经到达平仓价差")));
    for (const QString& code : {Cu, Cu4})
        legs[0]->Choose(code);
    EXPECT_EQ(add(), QStringLiteral("空头开仓价差不正确！"));  // those of another contract don't stay
    Set(form, ShortOpen, 30000);
    Set(form, ShortClose, 29000);
    form.findChildren<QComboBox*>()[0]->setCurrentIndex(1);  // leg A on the second account
    const QString question = add();
    EXPECT_TRUE(question.contains(QStringLiteral("A: 帐户0012 买入 CU04 10手"))) << question.toStdString();
    EXPECT_TRUE(question.contains(QStringLiteral("B: 帐户demo 卖出 CU03 10手")));
    EXPECT_TRUE(question.contains(QStringLiteral("现在的价差是 30000，已经满足开仓条件")));
    EXPECT_EQ(Rows(Spread, 0, {}).size(), 0);
    Dialogs.Answer = true;
    add();
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 2; }));
    EXPECT_EQ(Counter.FindOrder(First())->Code, Cu4);
    const QStringList titles{QStringLiteral("帐户"), QStringLiteral("合约"), QStringLiteral("买卖方向"),
                             QStringLiteral("交易状态")};
    EXPECT_TRUE(WaitFor([&] {
        return Rows(Spread, 0, titles) ==
               QStringList({QStringLiteral("0012 CU04 买入 已报"), QStringLiteral("demo CU03 卖出 已报")});
    }));
}

TEST_P(OneCounterTest, APriceRuleIsArmedOnlyAsItWasConfirmed) {
    Login();
    TfrmClientBanker& form = Open<TfrmClientBanker>(QStringLiteral("庄家控价"));
    form.findChild<tradedesk::TContractPicker*>()->Choose(Cu);
    form.findChild<QTreeWidget*>()->topLevelItem(0)->setCheckState(0, Qt::Checked);
    Click(form, QStringLiteral("我要做多，限制卖价高于"));
    const auto add = [&](const std::function<void()>& meanwhile) {
        Dialogs.WhileAsking = meanwhile;
        Click(form, QStringLiteral("添加设置"));
        return Dialogs.Shown.last();
    };
    auto* const accounts = form.findChild<QTreeWidget*>();
    Q_EMIT accounts->itemDoubleClicked(accounts->topLevelItem(0), 0);
    auto* const share = form.findChild<tradedesk::TNumberBox*>();
    share->setValue(10);
    // Otherwise the rule would buy the whole offer, not 10 %.
    EXPECT_TRUE(add({}).contains(QStringLiteral("请先按“修改”")));
    share->setValue(100);
    // The question stays open over a weekend. The rule would then be valid for another day than the question
    // says.
    const QString day = add([] {
        foundation::SetPcClock([now = foundation::PcNow() + 3 * foundation::SecondsPerDay] { return now; });
    });
    foundation::SetPcClock({});
    EXPECT_TRUE(day.contains(QStringLiteral("不再是"))) << day.toStdString();
    // The price arrives while the question is open. The rule would buy at once, which the question doesn't
    // say.
    EXPECT_TRUE(add([this] { Quote(Cu, 49980); }).contains(QStringLiteral("现在会马上下单10手")));
    QTest::qWait(50);
    EXPECT_EQ(Orders(), 0);
    // Now the question says it. A larger offer doesn't matter, as quantities change all the time.
    EXPECT_EQ(add([this] { Quote(Cu, 49980, 30); }), QStringLiteral("添加成功"));
}

TEST_P(OneCounterTest, APriceRuleTradesOnTheAccountsThatWereTicked) {
    Login();
    Login(QStringLiteral("0012"));
    TfrmClientBanker& form = Open<TfrmClientBanker>(QStringLiteral("庄家控价"));
    form.findChild<tradedesk::TContractPicker*>()->Choose(Cu);
    form.findChild<QTreeWidget*>()->topLevelItem(1)->setCheckState(0, Qt::Checked);
    Click(form, QStringLiteral("添加设置"));
    EXPECT_EQ(Dialogs.Shown, QStringList(QStringLiteral("请选择做多或做空")));
    Click(form, QStringLiteral("我要做空，限制买价低于"));
    Click(form, QStringLiteral("我要做多，限制卖价高于"));  // replaces the other choice
    Click(form, QStringLiteral("添加设置"));
    EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("添加成功"));
    const QString& question = Dialogs.Shown[1];
    EXPECT_TRUE(question.contains(QStringLiteral("有人低于 50010 卖出时，自动买入开仓")))
        << question.toStdString();
    EXPECT_TRUE(question.contains(QStringLiteral("现在的卖价: 50010，10手")));
    EXPECT_TRUE(question.contains(QStringLiteral("帐户: 0012（盘口的100%）")));
    EXPECT_FALSE(question.contains(QStringLiteral("马上下单")));
    Quote(Cu, 50000);  // exactly the price of the rule
    QTest::qWait(50);
    EXPECT_EQ(Orders(), 0);
    ASSERT_TRUE(WaitFor([&] {
        Quote(Cu, 49980);
        return Counter.GetOrderCount() == 1;
    }));
    const auto order = Counter.FindOrder(First());
    EXPECT_EQ(order->Price, 49990);
    EXPECT_EQ(order->Quantity, 10);
    EXPECT_EQ(order->User, QStringLiteral("0012"));

    // A rule for the opposite side, at a price that is reached already. The two rules would trade with each
    // other.
    TfrmClientBanker& second = Open<TfrmClientBanker>(QStringLiteral("庄家控价"));
    second.findChild<tradedesk::TContractPicker*>()->Choose(Cu);
    second.findChild<QTreeWidget*>()->topLevelItem(0)->setCheckState(0, Qt::Checked);
    Click(second, QStringLiteral("我要做空，限制买价低于"));
    for (auto* edit : second.findChildren<QLineEdit*>())
        if (edit->text() == QStringLiteral("49990")) edit->setText(QStringLiteral("49900"));
    Dialogs.Answer = false;
    Click(second, QStringLiteral("添加设置"));
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("对着交易")))
        << Dialogs.Shown.last().toStdString();
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("确定后会马上下单")));
}
