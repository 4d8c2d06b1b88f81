// Tests of the trading window, from the login to the closing order, with a counter that may misbehave.

#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QDateEdit>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPushButton>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <QTest>
#include <QWheelEvent>

#include "controls/grid/ReportList.h"
#include "datacenter/MarketData.h"
#include "foundation/Dialogs.h"
#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "standin/counter/TradeCounter.h"
#include "support/Clicks.h"
#include "support/WaitFor.h"
#include "tradedesk/BillPage.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/ListPage.h"
#include "tradedesk/OrderButton.h"
#include "tradedesk/PasswordPage.h"
#include "tradedesk/PriceButtons.h"
#include "tradewin/ClientLogin.h"
#include "tradewin/ClientMain.h"
#include "tradewin/CounterPages.h"
#include "tradewin/UsualTrans.h"

using namespace tradewin;
using controls::TReportList;
using standin::TFault;
using trading::TOrderList;

namespace {

bool HasObstacle(const QPushButton* order) {
    return static_cast<const tradedesk::TOrderButton*>(order)->HasObstacle();
}

class TAnswers : public foundation::IDialogs {
public:
    TAnswers() { foundation::SetDialogs(this); }
    ~TAnswers() override { foundation::SetDialogs(nullptr); }

    void ShowMessage(const QString& text, const QString&) override {
        Messages += text;
        if (WhileTelling) WhileTelling();
    }
    void Tell(const QString& text, foundation::EMessageKind kind) override {
        LastKind = kind;
        ShowMessage(text, {});
    }
    bool AskYesNo(const QString& text, const QString&, const QString&, const QString&) override {
        Questions += text;
        if (WhileAsking) WhileAsking();
        return Yes;
    }
    QString AskOpenFile(const QString&, const QString&, const QString&) override { return {}; }
    QString AskSaveFile(const QString&, const QString& name, const QString&) override {
        Files += name;
        return SaveFolder.isEmpty() ? QString() : SaveFolder + u'/' + name;
    }
    bool OpenDocument(const QString&) override { return true; }

    QStringList Messages, Questions, Files;
    QString SaveFolder;
    std::function<void()> WhileAsking, WhileTelling;
    bool Yes = true;
    foundation::EMessageKind LastKind = {};
};

class TradeWindowTest : public testing::TestWithParam<int> {
protected:
    TradeWindowTest() {
        platform::SetAppFolder(folder_.path());
        EXPECT_TRUE(Counter.Listen());
        trading::TServerParam server{QStringLiteral("柜台"), QStringLiteral("127.0.0.1")};
        server.JK = GetParam();
        server.TradePort = Counter.GetTradePort();
        server.PricePort = Counter.GetPushPort();
        market_ = std::make_unique<datacenter::TMarketData>();
        auto& services = market_->Services();
        services.Tables.SetTable(datacenter::EServerKind::Futures,
                                 book_.CodeTableFile(datacenter::EServerKind::Futures));
        Client = std::make_unique<TfrmClient>(services);
        Client->resize(1100, 300);
        Client->show();
        Client->GetSession().Servers().Add(server.Name);
        Client->GetSession().Servers().WriteServer(server);
    }
    ~TradeWindowTest() override {
        Client.reset();
        platform::SetAppFolder({});
    }

    void Login(const QString& user = QStringLiteral("demo")) {
        TfrmClientLogin dialog(Client->GetSession());
        const QList<QLineEdit*> edits = dialog.findChildren<QLineEdit*>();
        edits[0]->setText(user);
        edits[1]->setText(QStringLiteral("demo"));
        QTest::keyClick(edits[1], Qt::Key_Return);
        ASSERT_EQ(dialog.result(), QDialog::Accepted) << Answers.Messages.join(u' ').toStdString();
        ASSERT_TRUE(WaitFor([this] { return Counter.PushServer().GetConnectionCount() == 1; }));
    }
    static QPushButton* FindButton(const QWidget& window, const QString& caption) {
        for (QPushButton* button : window.findChildren<QPushButton*>())
            if (button->text() == caption) return button;
        return nullptr;
    }
    TfrmUsualTrans& OpenOrderWindow() {
        for (auto* button : Client->findChildren<QAbstractButton*>())
            if (button->text() == QStringLiteral("普通交易")) button->click();
        return *Client->findChild<TfrmUsualTrans*>();
    }
    /// The window that a double click on a position has opened.
    TfrmUsualTrans* ClosingWindow() const {
        const auto windows = Client->findChildren<TfrmUsualTrans*>();
        const auto closing = std::ranges::find_if(windows, &TfrmUsualTrans::IsPreset);
        return closing == windows.end() ? nullptr : *closing;
    }
    /// Fills in the window and presses the button.
    static void Order(const TfrmUsualTrans& window, const QString& price, const QString& quantity,
                      const QString& button = QStringLiteral("买入开仓")) {
        window.findChild<tradedesk::TContractPicker*>()->Choose(QStringLiteral("CU04"));
        AmountBox(window).setEditText(quantity);
        PriceBox(window).setText(price);
        FindButton(window, button)->click();
    }
    /// Sends an order, and waits until the user is told the counter's answer.
    void OrderAndWait(const QString& price, const QString& quantity) {
        const auto told = Answers.Messages.size();
        Order(OpenOrderWindow(), price, quantity);
        ASSERT_TRUE(WaitFor([&] { return Answers.Messages.size() > told; }));
    }
    static QComboBox& AmountBox(const TfrmUsualTrans& window) {
        for (QComboBox* box : window.findChildren<QComboBox*>())
            if (box->isEditable()) return *box;
        throw std::logic_error("no quantity box");
    }
    static QLineEdit& PriceBox(const TfrmUsualTrans& window) {
        for (QLineEdit* edit : window.findChildren<QLineEdit*>())
            if (!qobject_cast<QComboBox*>(edit->parent())) return *edit;
        throw std::logic_error("no price box");
    }
    QTabWidget& Pages() { return *Client->findChild<TCounterPages*>(); }
    TReportList& List(int page) { return static_cast<tradedesk::TListPage*>(Pages().widget(page))->List(); }
    QString OrderCell(int cell, int row = 0) {
        const auto& rows = List(0).Rows();
        return row < int(rows.size()) ? rows[row].Cells.value(cell) : QString();
    }
    /// Waits until the row from the counter's list has replaced the program's own. A report may make the
    /// program ignore a list, so it is loaded again.
    void WaitForListedRow() {
        ASSERT_TRUE(WaitFor([this] {
            const bool isListed = OrderCell(11) != QStringLiteral("-");
            if (!isListed) Client->findChild<TCounterPages*>()->Refresh();
            return isListed;
        }));
    }
    QByteArray LogFiles() {
        const QDir folder(folder_.filePath(QStringLiteral("log")));
        QByteArray text;
        for (const QString& name : folder.entryList({QStringLiteral("BusinessLog*.txt")})) {
            QFile file(folder.filePath(name));
            EXPECT_TRUE(file.open(QIODevice::ReadOnly));
            text += file.readAll();
        }
        return text;
    }
    int OrderRequests() {
        return int(std::ranges::count_if(Counter.TradeServer().GetRequests(),
                                         [](const QByteArray& line) { return line.startsWith("1|"); }));
    }

    QTemporaryDir folder_;
    standin::TMarketBook book_;
    standin::TTradeCounter Counter{GetParam(), book_};
    std::unique_ptr<datacenter::TMarketData> market_;
    TAnswers Answers;
    std::unique_ptr<TfrmClient> Client;
};

INSTANTIATE_TEST_SUITE_P(Types, TradeWindowTest, testing::Values(0, 1, 2));

/// For tests that don't depend on the kind of counter.
class OneCounterTest : public TradeWindowTest {};
INSTANTIATE_TEST_SUITE_P(Type, OneCounterTest, testing::Values(0));

}  // namespace

TEST_P(TradeWindowTest, OrderIsDealtInPartsAndThePositionIsClosed) {
    Login();
    Counter.SetDealFirst(false);
    TfrmUsualTrans& window = OpenOrderWindow();
    // A price change while the question is open doesn't change the order.
    Answers.WhileAsking = [&] { PriceBox(window).setText(QStringLiteral("1")); };
    Order(window, QStringLiteral("50000"), QStringLiteral("5"));
    Answers.WhileAsking = {};
    ASSERT_TRUE(WaitFor([&] { return !OrderCell(TOrderList::OrderNo).isEmpty(); }));
    EXPECT_TRUE(Answers.Questions[0].contains(QStringLiteral("帐户: demo")));
    EXPECT_TRUE(Answers.Questions[0].contains(QStringLiteral("价格: 50000\r\n数量: 5")));
    const int orderNo = OrderCell(TOrderList::OrderNo).toInt();
    const auto order = Counter.FindOrder(orderNo);
    ASSERT_TRUE(order);
    EXPECT_EQ(order->Code, QStringLiteral("CU04"));
    EXPECT_EQ(order->Price, 50000);
    EXPECT_EQ(order->Quantity, 5);

    const auto state = [this] { return OrderCell(TOrderList::State) + OrderCell(TOrderList::Dealt); };
    EXPECT_EQ(state(), QStringLiteral("已报0"));
    Counter.Deal(orderNo, 2, 49990);
    EXPECT_TRUE(WaitFor([&] { return state() == QStringLiteral("部成2"); }));
    Counter.Deal(orderNo, 3, 49980);
    EXPECT_TRUE(WaitFor([&] { return state() == QStringLiteral("已成5"); }));

    Pages().setCurrentIndex(2);
    ASSERT_TRUE(WaitFor([&] { return List(2).Rows().size() == 1; }));
    PriceBox(OpenOrderWindow()).setText(QStringLiteral("49000"));
    DoubleClickRow(List(2), 0);
    TfrmUsualTrans* const closing = ClosingWindow();
    ASSERT_TRUE(closing);
    EXPECT_TRUE(FindButton(*closing, QStringLiteral("卖出平仓"))->isEnabled());
    for (const char16_t* other : {u"买入开仓", u"买入平仓", u"卖出开仓"})
        EXPECT_FALSE(FindButton(*closing, QString::fromUtf16(other))->isEnabled());
    PriceBox(*closing).setText(QStringLiteral("50010"));
    // If a stop sells while the question is open, the user has to look at the position first.
    Answers.WhileAsking = [&] {
        Client->GetSession().Hub().SetFindClosing([](const trading::TPlacedOrder& order, qint64) {
            return order.Code == QStringLiteral("CU04") && order.BuySell == trading::EBuySell::Sell;
        });
    };
    FindButton(*closing, QStringLiteral("卖出平仓"))->click();
    EXPECT_TRUE(Answers.Messages.last().contains(QStringLiteral("自动交易刚才也在给这个持仓平仓")));
    Answers.WhileAsking = {};
    Client->GetSession().Hub().SetFindClosing({});
    FindButton(*closing, QStringLiteral("卖出平仓"))->click();
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 2; }));
    EXPECT_EQ(Counter.FindOrder(orderNo + 1)->OpenClose, 2);
    EXPECT_EQ(Counter.FindOrder(orderNo + 1)->Quantity, 5);
    EXPECT_EQ(PriceBox(OpenOrderWindow()).text(), QStringLiteral("49000")) << "a typed order isn't lost";
    // A closed position disappears from the page.
    Counter.Deal(orderNo + 1, 5, 50010);
    EXPECT_TRUE(WaitFor([&] { return List(2).Rows().empty(); }));
}

TEST_P(TradeWindowTest, AnOrderWithoutAnAnswerIsSentOnceSaidSoAndFoundAgain) {
    Login();
    Counter.TradeServer().SetFault({TFault::EKind::Cut, 10}, "1|CU04");
    TfrmUsualTrans& window = OpenOrderWindow();
    window.findChild<QCheckBox*>()->setChecked(true);  // the window stays open
    Order(window, QStringLiteral("50000"), QStringLiteral("2"));
    EXPECT_TRUE(Client->GetEndWarning().contains(QStringLiteral("还有委托或撤单没有收到")));
    // The user presses the button again.
    QPushButton* const button = FindButton(window, QStringLiteral("买入开仓"));
    QTest::keyClick(button, Qt::Key_Space);
    ASSERT_EQ(Answers.Messages, QStringList(tradedesk::WaitingObstacle()));
    ASSERT_TRUE(WaitFor([&] { return Answers.Messages.size() == 2; }));
    EXPECT_EQ(OrderRequests(), 1);
    EXPECT_EQ(Client->GetEndWarning(), QString());
    const QString text = Answers.Messages.last();
    EXPECT_TRUE(text.contains(QStringLiteral("不知道柜台是否已经受理"))) << text.toStdString();
    EXPECT_TRUE(text.contains(QStringLiteral("CU04 买入开仓 价格50000 数量2"))) << text.toStdString();
    EXPECT_TRUE(WaitFor([&] { return OrderCell(TOrderList::State) == QStringLiteral("已报"); }));
    EXPECT_FALSE(HasObstacle(button));
    EXPECT_FALSE(button->hasFocus());
}

TEST_P(TradeWindowTest, ADealReportedBeforeTheAnswerOfItsOrderCounts) {
    Login();
    Counter.SetDealFirst(true);
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 300}, "1|CU04");
    Order(OpenOrderWindow(), QStringLiteral("50000"), QStringLiteral("2"));
    EXPECT_TRUE(WaitFor([&] {
        return OrderCell(TOrderList::State) + OrderCell(TOrderList::Dealt) == QStringLiteral("已成2");
    }));
}

TEST_P(TradeWindowTest, TheCancelledOrderIsTheOneThatWasSelected) {
    Login(QStringLiteral("0012"));
    // The first list sets the titles, which ends any selection.
    ASSERT_TRUE(WaitFor([this] { return List(0).HasTitles(); }));
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    const int orderNo = OrderCell(TOrderList::OrderNo).toInt();
    // The list shows the account in the counter's notation.
    Client->findChild<TCounterPages*>()->Refresh();
    const QString written = GetParam() == 0 ? QStringLiteral("0012") : QStringLiteral("12");
    ASSERT_TRUE(WaitFor([&] { return OrderCell(TOrderList::Account) == written; }));
    WaitForListedRow();
    EXPECT_FALSE(List(0).SelectedRow().isEmpty()) << "a new order stays marked";
    List(0).Select(0);
    // Another order appears at the top while the question is open.
    Answers.WhileAsking = [&] {
        Client->AddPlacedOrder({QStringLiteral("99"), QStringLiteral("0012"), QStringLiteral("CU03"),
                                trading::EBuySell::Buy, trading::EOpenClose::Open, QStringLiteral("1"), 1});
    };
    const auto asked = Answers.Questions.size();
    QTest::keyClick(&List(0), Qt::Key_Return);  // left over from entering the previous order
    EXPECT_EQ(Answers.Questions.size(), asked);
    QTest::keyClick(&List(0), Qt::Key_Delete);
    const QString question = Answers.Questions.last();
    EXPECT_TRUE(question.contains(QStringLiteral("委托号%1 CU04 买入开仓").arg(orderNo)))
        << question.toStdString();
    // The counter doesn't have the other order, so later lists may lack it.
    EXPECT_TRUE(WaitFor([&] {
        return std::ranges::any_of(List(0).Rows(), [&](const controls::TReportRow& row) {
            return row.Cells.value(TOrderList::OrderNo).toInt() == orderNo &&
                   row.Cells.value(TOrderList::State) == QStringLiteral("已撤");
        });
    }));
    EXPECT_EQ(Counter.FindOrder(orderNo)->State, 'd');
}

TEST_P(OneCounterTest, OnlyTheMessageThatARequestHasWorkedClosesByItself) {
    using foundation::EMessageKind;
    Login();
    Counter.SetDealFirst(false);
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    EXPECT_EQ(Answers.LastKind, EMessageKind::Passing);
    WaitForListedRow();
    const auto cancel = [this] {
        const auto told = Answers.Messages.size();
        List(0).Select(0);
        QTest::keyClick(&List(0), Qt::Key_Delete);
        EXPECT_TRUE(WaitFor([&] { return Answers.Messages.size() > told; }));
        return Answers.LastKind;
    };
    Counter.SetAnswer(2, QStringLiteral("系统忙，请稍候再试"));
    EXPECT_EQ(cancel(), EMessageKind::Urgent);
    EXPECT_EQ(cancel(), EMessageKind::Passing);
    Counter.SetAnswer(1, QStringLiteral("错误：资金不足"));
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    EXPECT_EQ(Answers.LastKind, EMessageKind::Urgent);
}

TEST_P(TradeWindowTest, AnOpenQuestionCancelsOnlyTheOrderThatItNames) {
    Login();
    const int orderNo = 10000 * (GetParam() + 1) + 1;
    const auto cancel = [&](const std::function<void()>& meanwhile) {
        List(0).Select(0);
        Answers.WhileAsking = meanwhile;
        QTest::keyClick(&List(0), Qt::Key_Delete);
        Answers.WhileAsking = {};
    };
    const auto refresh = [&] { Client->findChild<TCounterPages*>()->Refresh(); };
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("5"));
    cancel([&] {
        // Order numbers start again overnight, and somebody else places the first order in the morning.
        Counter.EndDay();
        const trading::TCommon& elsewhere = *Client->GetSession().Accounts()[0].Common;
        ASSERT_TRUE(elsewhere
                        .PlaceOrder(QStringLiteral("CU03"), 40, QStringLiteral("50000"),
                                    trading::EBuySell::Sell, trading::EOpenClose::Open)
                        .Ok);
        refresh();
        ASSERT_TRUE(WaitFor([&] { return OrderCell(TOrderList::Quantity) == QStringLiteral("40"); }));
    });
    EXPECT_EQ(Counter.FindOrder(orderNo)->State, 'a');
    EXPECT_TRUE(Answers.Messages.last().contains(QStringLiteral("现在是另一笔委托")));
    EXPECT_TRUE(Answers.Messages.last().contains(QStringLiteral("CU03 卖出开仓")));

    // A deal doesn't make it another order: the rest is cancelled.
    cancel([&] {
        Counter.Deal(orderNo, 15, 50000);
        refresh();
        ASSERT_TRUE(WaitFor([&] { return OrderCell(TOrderList::Dealt) == QStringLiteral("15"); }));
    });
    EXPECT_TRUE(WaitFor([&] { return Counter.FindOrder(orderNo)->State == 'b'; }));
}

TEST_P(TradeWindowTest, LiveOrdersStayThroughAFailedRefreshAndCanBeCancelled) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    Counter.TradeServer().SetFault({TFault::EKind::Cut, 3}, "11|");
    const auto isOld = [this] { return List(0).Rows()[0].Color.isValid(); };
    const auto places = [this] {  // of the list and the tabs, which must not move under the mouse
        QApplication::processEvents();
        return std::array{QRect(List(0).mapTo(Client.get(), QPoint()), List(0).size()), Pages().geometry()};
    };
    const auto before = places();
    Client->findChild<TCounterPages*>()->Refresh();
    ASSERT_TRUE(WaitFor(isOld));
    EXPECT_EQ(places(), before);
    EXPECT_EQ(OrderCell(TOrderList::State), QStringLiteral("已报"));
    EXPECT_TRUE(LogFiles().contains(platform::ToGbk(QStringLiteral("demo-委托查询-"))));
    List(0).Select(0);
    QTest::keyClick(&List(0), Qt::Key_Delete);
    EXPECT_TRUE(WaitFor([&] { return OrderCell(TOrderList::State) == QStringLiteral("已撤"); }));
    Counter.TradeServer().ClearFaults();
    Client->hide();
    Client->show();  // the list is loaded again when it is shown
    EXPECT_TRUE(WaitFor([&] { return !isOld(); }));
}

TEST_P(TradeWindowTest, APriceIsTypedWholeWhileASilentCounterIsAskedForAList) {
    Login();
    TfrmUsualTrans& window = OpenOrderWindow();
    Counter.TradeServer().SetFault({TFault::EKind::Silent}, "11|");
    Client->findChild<TCounterPages*>()->Refresh();
    PriceBox(window).clear();
    for (const char key : {'5', '0', '0', '1', '0'}) {
        QTest::keyClick(&PriceBox(window), key);
        QTest::qWait(20);
    }
    EXPECT_EQ(PriceBox(window).text(), QStringLiteral("50010"));
}

TEST_P(OneCounterTest, TheWheelOverAnotherFieldLeavesTheOrderAlone) {
    Login();
    Login(QStringLiteral("u2"));
    TfrmUsualTrans& window = OpenOrderWindow();
    window.findChild<tradedesk::TContractPicker*>()->Choose(QStringLiteral("CU04"));
    AmountBox(window).setCurrentIndex(4);
    const auto boxes = window.findChildren<QComboBox*>();
    const auto state = [&] {
        QStringList texts;
        for (const QComboBox* box : boxes)
            texts += box->currentText();
        return texts;
    };
    const QStringList before = state();
    PriceBox(window).setFocus();
    for (QComboBox* box : boxes) {
        QWheelEvent wheel(QPointF(5, 5), box->mapToGlobal(QPointF(5, 5)), {}, QPoint(0, -120), Qt::NoButton,
                          Qt::NoModifier, Qt::NoScrollPhase, false);
        // The window system may give the box the focus before the wheel event.
        QTest::qWait(0);
        qApp->notify(box, &wheel);
        EXPECT_FALSE(box->hasFocus());
    }
    EXPECT_EQ(state(), before);
}

TEST_P(OneCounterTest, KeysLeadFromTheContractToTheOrder) {
    Login();
    TfrmUsualTrans& window = OpenOrderWindow();
    QApplication::setActiveWindow(&window);
    auto* const contract = window.findChild<tradedesk::TContractPicker*>();
    contract->Choose(QStringLiteral("CU04"));
    contract->setFocus();
    const auto press = [](int key) { QTest::keyClick(QApplication::focusWidget(), Qt::Key(key)); };
    press(Qt::Key_Tab);
    press(Qt::Key_Tab);
    EXPECT_EQ(QApplication::focusWidget(), &PriceBox(window));
    PriceBox(window).setText(QStringLiteral("50000"));
    press(Qt::Key_Enter);
    QTest::keyClicks(QApplication::focusWidget(), QStringLiteral("3"));
    press(Qt::Key_Enter);
    press(Qt::Key_Enter);
    EXPECT_TRUE(Answers.Questions.value(0).contains(QStringLiteral("数量: 3")));
    // Enter as if to close a message: the next price must not get into the quantity.
    for (int time = 0; time < 2; ++time)
        press(Qt::Key_Enter);
    EXPECT_EQ(QApplication::focusWidget(), &PriceBox(window));
    QTest::keyClicks(QApplication::focusWidget(), QStringLiteral("50010"));
    press(Qt::Key_Enter);
    EXPECT_EQ(QApplication::focusWidget(), &AmountBox(window));
    // A click into the quantity and a digit replace it, and don't add to it.
    QTest::mouseClick(AmountBox(window).lineEdit(), Qt::LeftButton);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_5);
    EXPECT_EQ(AmountBox(window).currentText(), QStringLiteral("5"));
    // After a click on a price, the next keys go to the order.
    QPushButton* const ask = window.findChild<tradedesk::TPriceButtons*>()->btnSellPrice;
    ask->setText(QStringLiteral("50020/3"));
    ask->click();
    EXPECT_EQ(QApplication::focusWidget(), &AmountBox(window));
    EXPECT_EQ(PriceBox(window).text(), QStringLiteral("50020"));
    window.findChild<QCheckBox*>()->setFocus();
    ask->click();
    press(Qt::Key_Enter);
    EXPECT_EQ(QApplication::focusWidget(), &AmountBox(window));
}

TEST_P(TradeWindowTest, OnlyTheNewestMaximumDecidesWhetherAPositionCanBeClosed) {
    Login();
    TfrmUsualTrans& window = OpenOrderWindow();
    window.PresetClose(QStringLiteral("demo"), QStringLiteral("CU04"), trading::EBuySell::Buy,
                       QStringLiteral("1"));
    QPushButton* const close = FindButton(window, QStringLiteral("卖出平仓"));
    const auto askAgain = [&] {
        PriceBox(window).setFocus();
        AmountBox(window).setFocus(Qt::TabFocusReason);
    };
    QApplication::setActiveWindow(&window);
    askAgain();  // without a position, the counter answers 0
    close->setFocus();
    EXPECT_TRUE(WaitFor([&] { return HasObstacle(close); }));
    EXPECT_TRUE(close->hasFocus()) << "else the next Enter would reach another order";
    Counter.TradeServer().SetFault({TFault::EKind::Close}, "200|");
    askAgain();
    EXPECT_TRUE(WaitFor([&] { return !HasObstacle(close); }));
    EXPECT_FALSE(FindButton(window, QStringLiteral("买入平仓"))->isEnabled());
}

TEST_P(OneCounterTest, APositionCanBeClosedAsSoonAsItsOrderIsDealt) {
    Login();
    Counter.SetDealFirst(false);
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    ASSERT_TRUE(WaitFor([this] { return !Client->findChild<TfrmUsualTrans*>(); }));
    TfrmUsualTrans& window = OpenOrderWindow();
    QApplication::setActiveWindow(&window);
    window.findChild<tradedesk::TContractPicker*>()->Choose(QStringLiteral("CU04"));
    PriceBox(window).setText(QStringLiteral("50010"));
    AmountBox(window).setFocus(Qt::TabFocusReason);
    const QPushButton* const close = FindButton(window, QStringLiteral("卖出平仓"));
    ASSERT_TRUE(WaitFor([&] { return HasObstacle(close); }));
    Counter.Deal(OrderCell(TOrderList::OrderNo).toInt(), 1, 50000);
    EXPECT_TRUE(WaitFor([&] { return !HasObstacle(close); }));
}

TEST_P(OneCounterTest, TheNextOrdersMaximaAreAskedForAfterTheAnswer) {
    Login();
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 300}, "1|");
    TfrmUsualTrans& window = OpenOrderWindow();
    QApplication::setActiveWindow(&window);
    Order(window, QStringLiteral("50000"), QStringLiteral("1"));
    AmountBox(window).setFocus();
    AmountBox(window).setEditText(QStringLiteral("7"));
    const auto asked = [this] {
        return std::ranges::count_if(Counter.TradeServer().GetRequests(),
                                     [](const QByteArray& line) { return line.startsWith("200|"); });
    };
    std::optional<qsizetype> before;
    Answers.WhileTelling = [&] { before = asked(); };
    EXPECT_TRUE(WaitFor([&] { return before && asked() > *before; }));
    Answers.WhileTelling = {};
}

TEST_P(OneCounterTest, AnOrderWindowMayCloseWhileItsMessageIsOpen) {
    Login();
    const QPointer<TfrmUsualTrans> window(&OpenOrderWindow());
    window->findChild<tradedesk::TContractPicker*>()->Choose(QStringLiteral("CU04"));
    PriceBox(*window).clear();
    Answers.WhileTelling = [&] { delete window; };
    QFocusEvent focus(QEvent::FocusIn, Qt::TabFocusReason);
    QApplication::sendEvent(&AmountBox(*window), &focus);  // loads the maximum quantities, which need a price
    EXPECT_TRUE(WaitFor([&] { return !window; }));
    Answers.WhileTelling = {};
}

TEST_P(OneCounterTest, AfterHoursOfSleepNothingIsCancelledByAnOldList) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    WaitForListedRow();
    List(0).Select(0);
    Answers.WhileAsking = [] {
        foundation::SetPcClock([now = foundation::PcNow() + 2 * 3600] { return now; });
    };
    QTest::keyClick(&List(0), Qt::Key_Delete);
    EXPECT_TRUE(Answers.Messages.last().contains(QStringLiteral("列表还停在")));
    EXPECT_EQ(Client->GetSession().Hub().RequestsUnderWay(), 0);
    // The list is loaded again, and then the order can be cancelled.
    Answers.WhileAsking = {};
    EXPECT_TRUE(WaitFor([&] {
        QTest::keyClick(&List(0), Qt::Key_Delete);
        return OrderCell(TOrderList::State) == QStringLiteral("已撤");
    }));
    foundation::SetPcClock({});
}

TEST_P(OneCounterTest, ALikeOrderThatNoListHasNamedYetIsNotCancelled) {
    Login();
    const trading::TPlacedOrder like{QString::number(10001),
                                     QStringLiteral("demo"),
                                     QStringLiteral("CU04"),
                                     trading::EBuySell::Buy,
                                     trading::EOpenClose::Open,
                                     QStringLiteral("50000"),
                                     1};
    int hours = 0;
    const auto endClock = qScopeGuard([] { platform::SetClockAhead(0); });
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    ASSERT_EQ(OrderCell(TOrderList::OrderNo), like.OrderNo);
    WaitForListedRow();
    Counter.TradeServer().SetFault({TFault::EKind::Close}, "11|");
    // The first question is about the listed order, the second about the one that isn't listed.
    for (const char16_t* const refusal : {u"不能撤消", u"已经过时"}) {
        Answers.WhileAsking = [&] {
            platform::SetClockAhead(++hours * 3600 * 1000);
            Client->AddPlacedOrder(like);
        };
        List(0).Select(0);
        QTest::keyClick(&List(0), Qt::Key_Delete);
        EXPECT_TRUE(Answers.Messages.last().contains(QString::fromUtf16(refusal)))
            << Answers.Messages.last().toStdString();
    }
    EXPECT_EQ(Client->GetSession().Hub().RequestsUnderWay(), 0);
}

TEST_P(OneCounterTest, APasswordThatWasChangedElsewhereIsTheOneThatIsTyped) {
    Login();
    const trading::TTradeAccount& account = Client->GetSession().Accounts()[0];
    ASSERT_TRUE(trading::TCommon(*account.Common).ChangePassword(QStringLiteral("elsewhere")).Ok);
    Client->findChild<TCounterPages*>()->Refresh();
    ASSERT_TRUE(WaitFor([&] { return account.IsLost; }));
    const auto& page = *Client->findChild<tradedesk::TPasswordPage*>();
    const auto change = [&](const QString& from) {
        for (QLineEdit* edit : page.findChildren<QLineEdit*>())
            edit->setText(QStringLiteral("new"));
        page.findChildren<QLineEdit*>()[0]->setText(from);
        FindButton(page, QStringLiteral("修改密码"))->click();
        return Answers.Messages.last();
    };
    EXPECT_TRUE(change(QStringLiteral("demo")).contains(QStringLiteral("密码错误")));
    EXPECT_TRUE(change(QStringLiteral("elsewhere")).contains(QStringLiteral("成功")));
    EXPECT_FALSE(account.IsLost);
    EXPECT_TRUE(account.Common->QueryFunds().Ok);
}

TEST_P(OneCounterTest, AnOrderIsConfirmedOnItsDayAndInItsWindow) {
    Login();
    Answers.WhileAsking = [] {
        foundation::SetPcClock([now = foundation::PcNow() + foundation::SecondsPerDay] { return now; });
    };
    Order(OpenOrderWindow(), QStringLiteral("50000"), QStringLiteral("1"));
    foundation::SetPcClock({});
    EXPECT_TRUE(Answers.Messages.value(0).contains(QStringLiteral("已经过时")));
    Answers.WhileAsking = [&] { delete Client->findChild<TfrmUsualTrans*>(); };
    Order(OpenOrderWindow(), QStringLiteral("50000"), QStringLiteral("1"));
    EXPECT_EQ(Answers.Questions.size(), 2);
    EXPECT_EQ(Client->GetSession().Hub().RequestsUnderWay(), 0);
}

TEST_P(OneCounterTest, WhatCantBeOrderedIsRefusedBeforeTheQuestion) {
    Login();
    const char16_t* const cases[][3] = {{u"50000", u"65536", u"商品数量不正确"},
                                        {u"50000", u"0", u"商品数量不正确"},
                                        {u"0", u"1", u"请填写价格"},
                                        {u"5O000", u"1", u"价格“5O000”不是正确的数字"}};
    for (const auto& [price, quantity, message] : cases) {
        Order(OpenOrderWindow(), QString::fromUtf16(price), QString::fromUtf16(quantity));
        EXPECT_EQ(Answers.Messages.last(), QString::fromUtf16(message));
    }
    EXPECT_TRUE(Answers.Questions.isEmpty());
}

TEST_P(OneCounterTest, EachLogLineIsInTheDaysFileAtOnceAndOnlyThere) {
    const auto count = [this] { return LogFiles().count("one line"); };
    Client->AddLog(QStringLiteral("one line"));
    EXPECT_EQ(count(), 1);
    Client.reset();
    EXPECT_EQ(count(), 1);
}

TEST_P(OneCounterTest, WithoutReportsTheShownListIsAskedForAnew) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    Counter.PushServer().Refuse(true);
    Counter.PushServer().DropConnections();
    ASSERT_TRUE(WaitFor([&] { return !Client->GetSession().Hub().HearsReports(); }));
    Counter.Deal(OrderCell(TOrderList::OrderNo).toInt(), 1, 50000);
    EXPECT_TRUE(WaitFor([&] { return OrderCell(TOrderList::State) == QStringLiteral("已成"); }));
}

TEST_P(OneCounterTest, WhatJoinsTheWindowEndsBeforeItAndItsWarningIsLogged) {
    struct TService : QObject {
        explicit TService(tradedesk::ITradeDesk& desk) : Desk(desk) {}
        ~TService() override {
            Desk.AddLog(QStringLiteral("%1 accounts").arg(Desk.GetSession().Accounts().size()));
        }
        tradedesk::ITradeDesk& Desk;
    };
    Login();
    QAction tool(QStringLiteral("程序化"));
    tool.setCheckable(true);
    auto* const box = qobject_cast<QCheckBox*>(Client->AddTool(&tool));
    ASSERT_TRUE(box);
    EXPECT_TRUE(WaitFor([&] { return box->isVisible(); }));
    box->click();
    EXPECT_TRUE(tool.isChecked() && box->isChecked());
    tool.setChecked(false);
    EXPECT_FALSE(box->isChecked());

    auto service = std::make_unique<TService>(*Client);
    Client->AddEndWarning(service.get(), [] { return QStringLiteral("two armed orders"); });
    Client->AddService(std::move(service));
    Client.reset();
    const QByteArray log = LogFiles();
    EXPECT_TRUE(log.contains("two armed orders"));
    EXPECT_TRUE(log.contains("1 accounts"));
}

TEST_P(OneCounterTest, APositionIsGoneWhenTheCounterSaysItHasNone) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("2"));
    Counter.Deal(OrderCell(TOrderList::OrderNo).toInt(), 2, 50000);
    Pages().setCurrentIndex(2);
    ASSERT_TRUE(WaitFor([&] { return List(2).Rows().size() == 1; }));
    const auto refresh = [&](const QString& answer) {
        Counter.SetAnswer(13, answer);
        static_cast<tradedesk::TListPage*>(Pages().widget(2))->Refresh();
    };
    for (const char16_t* const refusal : {u"错误：系统忙", u"没有权限|请联系客服|"}) {
        refresh(QString::fromUtf16(refusal));
        ASSERT_TRUE(WaitFor([&] { return List(2).Rows().at(0).Color.isValid(); }));
        refresh(QStringLiteral("成功|序号;客户号;合约;买卖;数量|1;demo;CU04;买入;2"));
        ASSERT_TRUE(WaitFor([&] { return !List(2).Rows().at(0).Color.isValid(); }));
    }
    refresh(QStringLiteral("没有持仓记录"));
    EXPECT_TRUE(WaitFor([&] { return List(2).Rows().empty(); }));
}

TEST_P(OneCounterTest, ContractsOutsideTheCounterListsCanBeTraded) {
    Counter.SetAnswer(1717, QStringLiteral("[apples]|^|AP=1"));
    Login();
    auto& contract = *OpenOrderWindow().findChild<tradedesk::TContractPicker*>();
    contract.Choose(QStringLiteral("CU04"));
    EXPECT_EQ(contract.Code(), QStringLiteral("CU04"));

    // The code list lacks the contract of a position.
    Counter.SetAnswer(
        13, QStringLiteral("成功|序号;客户号;合约;买卖;数量|1;demo;CU04;买入;1|2;demo;CU99;买入;2"));
    Pages().setCurrentIndex(2);
    ASSERT_TRUE(WaitFor([&] { return List(2).Rows().size() == 2; }));
    DoubleClickRow(List(2), 1);
    const TfrmUsualTrans& closing = *ClosingWindow();
    PriceBox(closing).setText(QStringLiteral("50000"));
    FindButton(closing, QStringLiteral("卖出平仓"))->click();
    ASSERT_TRUE(WaitFor([&] { return OrderRequests() == 1; }));
    EXPECT_TRUE(Answers.Questions.last().contains(QStringLiteral("合约: CU99\r\n买卖: 卖出")));
}

TEST_P(OneCounterTest, TheFirstOfTwoAccountsIsTheFirstAgainTheNextDay) {
    trading::TServerList& servers = Client->GetSession().Servers();
    const QString server = servers.GetNames().value(0);
    servers.WriteOptions(server, {{QStringLiteral("SaveLoginInfo"), QStringLiteral("1")}});
    Login();
    Login(QStringLiteral("u2"));
    EXPECT_EQ(servers.ReadOption(server, QStringLiteral("LoginUser")), QStringLiteral("demo"));
}

TEST_P(OneCounterTest, AccountsMayHaveOrdersWithTheSameNumber) {
    Login();
    Login(QStringLiteral("0012"));
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("1"));
    const QString orderNo = OrderCell(TOrderList::OrderNo);
    Counter.TradeServer().SetFault({TFault::EKind::Silent}, "2|demo");
    List(0).Select(0);
    QTest::keyClick(&List(0), Qt::Key_Delete);
    Client->AddPlacedOrder({orderNo, QStringLiteral("0012"), QStringLiteral("CU03"), trading::EBuySell::Buy,
                            trading::EOpenClose::Open, QStringLiteral("1"), 1});
    EXPECT_EQ(List(0).SelectedRow().value(TOrderList::Account), QStringLiteral("0012"));
    QTest::keyClick(&List(0), Qt::Key_Delete);
    EXPECT_TRUE(Answers.Questions.last().contains(QStringLiteral("CU03")))
        << Answers.Messages.last().toStdString();
}

TEST_P(OneCounterTest, ABillIsSavedUnderItsOwnAccountAndDays) {
    Login();
    Login(QStringLiteral("0012"));
    Answers.SaveFolder = folder_.path();
    QWidget& page = *Client->findChild<tradedesk::TBillPage*>();
    const auto dates = page.findChildren<QDateEdit*>();
    const auto* const text = page.findChild<QPlainTextEdit*>();
    const auto save = [&] {
        FindButton(page, QStringLiteral("保存文件"))->click();
        return Answers.Files.value(Answers.Files.size() - 1);
    };
    const auto query = [&](int day) {
        for (QDateEdit* date : dates)
            date->setDate({2026, 3, day});
        const QString before = text->toPlainText();
        FindButton(page, QStringLiteral("查询"))->click();
        ASSERT_TRUE(WaitFor([&] { return text->toPlainText() != before; }));
    };
    EXPECT_EQ(save(), QString());  // there is no bill yet
    Counter.SetAnswer(20, QStringLiteral("错误：系统繁忙"));
    query(4);
    EXPECT_EQ(save(), QString());
    query(5);
    dates[0]->setDate({2026, 3, 1});
    page.findChild<QComboBox*>()->setCurrentIndex(1);
    EXPECT_EQ(save(), QStringLiteral("[帐单]demo-20260305-20260305.txt"));
    query(4);
    EXPECT_EQ(save(), QStringLiteral("[帐单]demo、0012-20260304-20260305.txt"));
    EXPECT_GT(QFileInfo(folder_.filePath(Answers.Files.last())).size(), 0);
}

TEST_P(OneCounterTest, PositionsOfTheLastVisitAreFaintUntilTheAnswer) {
    Login();
    OrderAndWait(QStringLiteral("50000"), QStringLiteral("2"));
    Counter.Deal(OrderCell(TOrderList::OrderNo).toInt(), 2, 50000);
    Pages().setCurrentIndex(2);
    ASSERT_TRUE(WaitFor([&] { return List(2).Rows().size() == 1; }));
    const auto isFaint = [&] { return List(2).Rows()[0].Color.isValid(); };
    EXPECT_FALSE(isFaint());
    Pages().setCurrentIndex(0);
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 1000}, "13|");
    Pages().setCurrentIndex(2);
    EXPECT_TRUE(WaitFor(isFaint));
    EXPECT_TRUE(WaitFor([&] { return !isFaint(); }));
}

TEST_P(OneCounterTest, ColumnsAreThoseOfTheFirstListThatComes) {
    Counter.TradeServer().SetFault({TFault::EKind::Close}, "11|");
    Login();
    ASSERT_TRUE(WaitFor([&] { return List(0).HasTitles(); }));  // the program's own
    EXPECT_FALSE(List(0).Titles().contains(QStringLiteral("费用")));
    Counter.TradeServer().ClearFaults();
    Client->findChild<TCounterPages*>()->Refresh();
    EXPECT_TRUE(WaitFor([&] { return List(0).Titles().contains(QStringLiteral("费用")); }));
}
