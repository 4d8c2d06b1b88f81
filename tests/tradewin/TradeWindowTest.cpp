// The trading window from the login to the closing order, against a counter that may misbehave.

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include "controls/grid/ReportList.h"
#include "datacenter/MarketData.h"
#include "foundation/Dialogs.h"
#include "platform/Paths.h"
#include "standin/counter/TradeCounter.h"
#include "support/WaitFor.h"
#include "tradewin/ClientLogin.h"
#include "tradewin/ClientMain.h"
#include "tradewin/CounterPages.h"
#include "tradewin/UsualTrans.h"

using namespace tradewin;
using controls::TReportList;
using standin::TFault;
using trading::TOrderList;

namespace {

class TAnswers : public foundation::IDialogs {
public:
    TAnswers() { foundation::SetDialogs(this); }
    ~TAnswers() override { foundation::SetDialogs(nullptr); }

    void ShowMessage(const QString& text, const QString&) override { Messages += text; }
    bool AskYesNo(const QString& text, const QString&, const QString&, const QString&) override {
        Questions += text;
        if (WhileAsking) WhileAsking();
        return Yes;
    }
    QString AskOpenFile(const QString&, const QString&, const QString&) override { return {}; }
    QString AskSaveFile(const QString&, const QString&, const QString&) override { return {}; }
    bool OpenDocument(const QString&) override { return true; }

    QStringList Messages, Questions;
    std::function<void()> WhileAsking;
    bool Yes = true;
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
    /// Combo boxes: account, group, code, quantity.
    void Order(TfrmUsualTrans& window, const QString& price, const QString& quantity) {
        const QList<QComboBox*> boxes = window.findChildren<QComboBox*>();
        const auto& session = Client->GetSession();
        boxes[1]->setCurrentIndex(trading::FindProductGroup(session.CodeGroups(), QStringLiteral("CU04")));
        boxes[2]->setCurrentText(QStringLiteral("CU04"));
        boxes[3]->setEditText(quantity);
        PriceBox(window).setText(price);
        FindButton(window, QStringLiteral("买入开仓"))->click();
    }
    static QLineEdit& PriceBox(const TfrmUsualTrans& window) {
        for (QLineEdit* edit : window.findChildren<QLineEdit*>())
            if (!qobject_cast<QComboBox*>(edit->parent())) return *edit;
        throw std::logic_error("no price box");
    }
    QTabWidget& Pages() { return *Client->findChild<TCounterPages*>(); }
    TReportList& List(int page) { return *qobject_cast<TReportList*>(Pages().widget(page)); }
    QString OrderCell(int cell, int row = 0) {
        const auto& rows = List(0).Rows();
        return row < int(rows.size()) ? rows[row].Cells.value(cell) : QString();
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

}  // namespace

TEST_P(TradeWindowTest, OrderIsDealtInPartsAndThePositionIsClosed) {
    Login();
    Counter.SetDealFirst(false);
    TfrmUsualTrans& window = OpenOrderWindow();
    // A price that moves while the question is open changes nothing about the order.
    Answers.WhileAsking = [&] { PriceBox(window).setText(QStringLiteral("1")); };
    Order(window, QStringLiteral("50000"), QStringLiteral("5"));
    Answers.WhileAsking = {};
    ASSERT_EQ(Counter.GetOrderCount(), 1);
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
    ASSERT_EQ(List(2).Rows().size(), 1u);
    List(2).Select(0);
    QTest::keyClick(&List(2), Qt::Key_Return);
    TfrmUsualTrans* const closing = Client->findChild<TfrmUsualTrans*>();
    ASSERT_TRUE(closing);
    EXPECT_TRUE(FindButton(*closing, QStringLiteral("卖出平仓"))->isEnabled());
    for (const char16_t* other : {u"买入开仓", u"买入平仓", u"卖出开仓"})
        EXPECT_FALSE(FindButton(*closing, QString::fromUtf16(other))->isEnabled());
    PriceBox(*closing).setText(QStringLiteral("50010"));
    FindButton(*closing, QStringLiteral("卖出平仓"))->click();
    EXPECT_EQ(Counter.GetOrderCount(), 2);
    EXPECT_EQ(Counter.FindOrder(orderNo + 1)->OpenClose, 2);
    EXPECT_EQ(Counter.FindOrder(orderNo + 1)->Quantity, 5);
}

TEST_P(TradeWindowTest, AnOrderWithoutAnAnswerIsSentOnceAndSaidSo) {
    Login();
    Counter.TradeServer().SetFault({TFault::EKind::Cut, 10}, "1|CU04");
    TfrmUsualTrans& window = OpenOrderWindow();
    window.findChild<QCheckBox*>()->setChecked(true);  // stays open
    // An impatient user presses the button again while the windows stand still.
    Answers.WhileAsking = [&] {
        for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease})
            QCoreApplication::postEvent(FindButton(window, QStringLiteral("买入开仓")),
                                        new QKeyEvent(type, Qt::Key_Space, Qt::NoModifier));
    };
    Order(window, QStringLiteral("50000"), QStringLiteral("2"));
    QCoreApplication::processEvents();
    EXPECT_EQ(OrderRequests(), 1);
    ASSERT_FALSE(Answers.Messages.isEmpty());
    EXPECT_TRUE(Answers.Messages.last().contains(QStringLiteral("不知道柜台是否已经受理")));
    EXPECT_EQ(List(0).Rows().size(), 0u);  // until the counter lists it
}

TEST_P(TradeWindowTest, QuotesGoOnWhileASlowOrderIsDealt) {
    Login();
    Counter.SetDealFirst(true);
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 300}, "1|CU04");
    int ticks = 0;
    QTimer quotes;
    quotes.callOnTimeout([&] { ++ticks; });
    quotes.start(20);
    Order(OpenOrderWindow(), QStringLiteral("50000"), QStringLiteral("2"));
    EXPECT_GT(ticks, 2);
    // The deal was reported before the order's answer.
    EXPECT_TRUE(WaitFor([&] {
        return OrderCell(TOrderList::State) + OrderCell(TOrderList::Dealt) == QStringLiteral("已成2");
    }));
}

TEST_P(TradeWindowTest, TheCancelledOrderIsTheOneThatWasSelected) {
    Login(QStringLiteral("0012"));
    Order(OpenOrderWindow(), QStringLiteral("50000"), QStringLiteral("1"));
    const int orderNo = OrderCell(TOrderList::OrderNo).toInt();
    Client->findChild<TCounterPages*>()->Refresh();  // now the account stands there as the counter writes it
    List(0).Select(0);
    // Another order comes on top while the question is open.
    Answers.WhileAsking = [&] {
        Client->AddPlacedOrder({QStringLiteral("99"), QStringLiteral("0012"), QStringLiteral("CU03"), 1, 1,
                                QStringLiteral("1"), 1});
    };
    QTest::keyClick(&List(0), Qt::Key_Return);
    EXPECT_EQ(Counter.FindOrder(orderNo)->State, 'd') << Answers.Messages.join(u' ').toStdString();
    EXPECT_EQ(OrderCell(TOrderList::State, 0), QStringLiteral("已报"));
    EXPECT_EQ(OrderCell(TOrderList::State, 1), QStringLiteral("已撤"));
}
