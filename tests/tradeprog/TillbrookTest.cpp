#include <gtest/gtest.h>

#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTabBar>
#include <QTemporaryDir>
#include <QTest>

#include "foundation/Dialogs.h"
#include "platform/IniFile.h"
#include "platform/LocalServer.h"
#include "platform/Paths.h"
#include "standin/counter/CounterCodes.h"
#include "standin/till/TillServer.h"
#include "support/WaitFor.h"
#include "tradeprog/core/DayLog.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/windows/LogonForm.h"
#include "tradeprog/windows/MainForm.h"
#include "tradeprog/windows/OrderPanel.h"
#include "tradeprog/windows/PriceEdit.h"

namespace tradeprog {
namespace {

using EFault = standin::TFault::EKind;

/// A client that is logged on, its server, and the user's answers.
class TillbrookTest : public testing::Test, protected foundation::IDialogs {
protected:
    void SetUp() override {
        foundation::SetDialogs(this);
        platform::SetAppFolder(folder_.path());
        ASSERT_TRUE(server_.Listen());
        code_ = FirstCode();
        server_.SetPrices(code_, 100, 101);
        trading::TServerParam entry;
        entry.Host = QStringLiteral("127.0.0.1");
        entry.TradePort = server_.GetTradePort();
        entry.PricePort = server_.GetPushPort();
        client_.Configure(entry, {});
    }
    void TearDown() override {
        main_.reset();
        foundation::SetDialogs(nullptr);
        platform::SetAppFolder({});
    }
    QString FirstCode() const { return standin::CodesOf(market_).front().Code; }
    void Open() {
        main_ =
            std::make_unique<TMainForm>(client_, TLogon{QStringLiteral("demo"), QStringLiteral("demo"), {}});
        main_->show();
        ASSERT_TRUE(WaitFor([this] {
            return !Desk().Codes().Codes().empty() && server_.PushServer().GetConnectionCount() == 1;
        }));
        server_.SetPrices(code_, 100, 101);
        ASSERT_TRUE(WaitFor([this] { return Desk().Quotes().Find(code_) != nullptr; }));
        QTest::keyClick(main_.get(), Qt::Key_F3);
        ASSERT_TRUE(WaitFor([this] { return Loaded(); }));
    }
    bool Loaded() const { return !client_.IsBusy(OpOrders); }
    TOrderDesk& Desk() { return main_->GetDesk(); }
    TOrderPanel& Panel() { return *main_->findChild<TOrderPanel*>(); }
    TOrderDraft Order(int quantity, int price = 101) const {
        return {code_, ESide::Buy, EOpenClose::Open, QString::number(price), QString::number(quantity)};
    }
    QString FirstRow() {
        const TClientOrders& orders = Desk().Orders();
        if (orders.Table().Rows.empty()) return {};
        return orders.State(0) + u' ' + orders.Cell(0, QStringLiteral("成交数量"));
    }
    int SentOrders() {
        int count = 0;
        for (const QByteArray& request : server_.TradeServer().GetRequests())
            count += request.startsWith("1|");
        return count;
    }
    void Fail(standin::TFault fault, const QByteArray& operation) {
        server_.TradeServer().SetFault(fault, operation);
    }

    void ShowMessage(const QString& text, const QString&) override { messages_.append(text); }
    bool AskYesNo(const QString& text, const QString&, const QString&, const QString&) override {
        messages_.append(text);
        if (whileAsked_) std::exchange(whileAsked_, nullptr)();
        return yes_;
    }
    QString AskOpenFile(const QString&, const QString&, const QString&) override { return {}; }
    QString AskSaveFile(const QString&, const QString&, const QString&) override { return {}; }
    bool OpenDocument(const QString&) override { return false; }

    QTemporaryDir folder_;
    standin::TMarketBook market_;
    standin::TTillServer server_{market_};
    QString code_;
    TTradeServer client_;
    std::unique_ptr<TMainForm> main_;
    QStringList messages_;
    bool yes_ = true;
    std::function<void()> whileAsked_;
};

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
    key(Qt::Key_Right);  // open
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
    whileAsked_ = [this] {  // the box changes, and the user presses again, while the question stands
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

TEST_F(TillbrookTest, KeepsADealThatIsReportedBeforeTheAnswer) {
    Open();
    server_.SetDealFirst(true);
    Desk().Submit(Order(4), {});
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已成 4"); }))
        << FirstRow().toStdString();
}

TEST_F(TillbrookTest, SaysSoWhenAnOrdersFateIsUnknown) {
    Open();
    // The server took the order, and its answer was cut off.
    Fail({EFault::Cut, 3}, "1|" + code_.toLatin1());
    Desk().Submit(Order(2), {});
    const auto told = [this](const char16_t* text) {
        return !messages_.isEmpty() && messages_.last().contains(QString::fromUtf16(text));
    };
    ASSERT_TRUE(WaitFor([&] { return told(u"不能确定它是否成功"); }));
    EXPECT_EQ(SentOrders(), 1);
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));  // found by asking again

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
    server_.Deal(1001, 2, 101);  // nobody hears of it
    EXPECT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已成 2"); }));
}

TEST_F(TillbrookTest, QueriesDontWaitForEachOther) {
    Open();
    Fail({EFault::Delay, 1500}, "14|");
    QTest::keyClick(main_.get(), Qt::Key_F7);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_A);
    EXPECT_FALSE(Panel().isAncestorOf(QApplication::focusWidget()));  // it is hidden here
    QTest::keyClick(main_.get(), Qt::Key_F6);
    EXPECT_TRUE(WaitFor([this] { return !client_.IsBusy(OpPositions); }));
    EXPECT_TRUE(client_.IsBusy(OpFunds));
    bool ended = false;
    QObject::connect(main_.get(), &TMainForm::Ended, main_.get(), [&ended] { ended = true; });
    main_->close();  // while the funds are still on their way
    EXPECT_TRUE(ended);
}

TEST_F(TillbrookTest, CancelsFromEveryListOfOrders) {
    Open();
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));
    const auto list = [this](const char* name) {
        return main_->findChild<TClientList*>(QString::fromLatin1(name));
    };
    TClientList& today = *list("ListView1");
    main_->findChild<QTabBar*>()->setCurrentIndex(7);
    ASSERT_TRUE(WaitFor([&] { return today.topLevelItemCount() == 1; }));
    today.setCurrentItem(today.topLevelItem(0));
    QTest::keyClick(&today, Qt::Key_Delete);
    ASSERT_TRUE(WaitFor([&] { return today.topLevelItem(0)->text(0) == QStringLiteral("已撤"); }));

    // Both pages ask for orders; the later one waits and is not left empty.
    Fail({EFault::Delay, 300}, "11|");
    QTest::keyClick(main_.get(), Qt::Key_F3);
    QTest::keyClick(main_.get(), Qt::Key_F8);
    EXPECT_TRUE(WaitFor([&] { return list("ListViewWDOrder")->topLevelItemCount() == 1; }));
}

TEST_F(TillbrookTest, SpaceTakesTheMarketsPriceAndThenFollowsIt) {
    Open();
    Panel().Fill(Order(1, 50));
    Panel().FocusPrice();
    auto* price = Panel().findChild<TNumberEdit*>();
    const auto move = [&](int ask) {
        server_.SetPrices(code_, ask - 1, ask);
        ASSERT_TRUE(WaitFor([&] { return Desk().CounterPrice(code_, ESide::Buy) == QString::number(ask); }));
    };
    QTest::keyClick(price, Qt::Key_Space);
    EXPECT_EQ(price->text(), QStringLiteral("101"));
    move(103);
    EXPECT_EQ(price->text(), QStringLiteral("101"));
    QTest::keyClick(price, Qt::Key_Space);
    QTest::keyClick(price, Qt::Key_Space);
    move(105);
    EXPECT_EQ(price->text(), QStringLiteral("105"));
    QTest::keyClicks(price, QStringLiteral("0.5"));  // typed over it, digit by digit
    move(107);
    EXPECT_EQ(price->text(), QStringLiteral("0.5"));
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
    logOn(QStringLiteral("demo"));
    EXPECT_EQ(form.result(), int(QDialog::Accepted));
    EXPECT_EQ(form.GetLogon().DisplayName, QStringLiteral("模拟客户demo"));

    const QByteArray log =
        platform::ReadWholeFile(TQvVerySimpleLog::DayFile(QStringLiteral("demo"), QDate::currentDate()));
    EXPECT_TRUE(log.contains("]: "));
    EXPECT_FALSE(log.contains("secret7"));
    EXPECT_FALSE(platform::ReadWholeFile(ConfigIniPath()).contains("secret7"));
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
