#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>

#include "TillbrookFixture.h"
#include "tradeprog/money/AddPages.h"
#include "tradeprog/money/PasswordForm.h"
#include "tradeprog/money/TransferPage.h"

namespace tradeprog {
namespace {

class TransferTest : public TillbrookTest {
protected:
    int Sent(const QByteArray& operation) {
        int count = 0;
        for (const QByteArray& request : server_.TradeServer().GetRequests())
            count += request.startsWith(operation + '|');
        return count;
    }
    template <typename TWidget>
    static TWidget* WithText(QWidget& parent, const QString& text) {
        for (TWidget* widget : parent.findChildren<TWidget*>())
            if (widget->text() == text) return widget;
        return nullptr;
    }
};

TEST_F(TransferTest, MoneyMovesOnceAndAnUnknownFateIsSaid) {
    Open();
    auto* page = new money::TTransferPage(Desk());
    main_->AddPage(QStringLiteral("资金转帐"), page, {}, false);
    main_->ShowPage(page);
    const QList<QLineEdit*> edits = page->findChildren<QLineEdit*>();
    const auto fill = [&](const QString& amount) {
        for (QLineEdit* edit : edits) {
            if (edit->objectName() == QStringLiteral("EditBankMoney")) edit->setText(amount);
            if (edit->isReadOnly() && edit->echoMode() == QLineEdit::Password)
                edit->setText(QStringLiteral("123456"));
        }
    };
    auto* send = WithText<QPushButton>(*page, QStringLiteral("发出转帐申请"));
    for (const char* refused : {"", "1e5", "0.009", "10000000.01", "100000000"}) {
        fill(QString::fromLatin1(refused));
        send->click();
    }
    EXPECT_EQ(Sent("25"), 0);

    fill(QStringLiteral("123456.789"));
    send->click();
    send->click();  // disabled until the answer arrives
    auto* const amount = page->findChild<QLineEdit*>(QStringLiteral("EditBankMoney"));
    // The next amount, which has to stay when the other fields are cleared.
    QTest::keyClicks(amount, QStringLiteral("12500"));
    ASSERT_TRUE(WaitFor([&] { return send->isEnabled(); }));
    QStringList texts;
    for (const QLineEdit* edit : edits)
        if (edit->parent() == amount->parent()) texts += edit->text();
    EXPECT_EQ(texts.join(QString()), QStringLiteral("12500"));
    EXPECT_EQ(Sent("25"), 1);
    EXPECT_TRUE(server_.TradeServer().GetRequests().back().contains("|12345678|1|1|"));
    EXPECT_TRUE(messages_.join(u'/').contains(QStringLiteral("金额: 123456.78元")));
    EXPECT_TRUE(messages_.last().contains(QStringLiteral("成功"))) << messages_.last().toStdString();

    Fail({EFault::Close}, "25");
    fill(QStringLiteral("5"));
    send->click();
    ASSERT_TRUE(WaitFor([&] { return send->isEnabled(); }));
    EXPECT_TRUE(messages_.last().contains(QStringLiteral("不知道是否已经转帐")));

    // The list of transfers, in which the user would look next, doesn't load either.
    server_.TradeServer().ClearFaults();
    server_.TradeServer().SetFault({EFault::Silent}, "24|demo", 1);
    page->findChild<QTabWidget*>()->setCurrentIndex(1);
    const auto* history = page->findChild<TReportList*>();
    ASSERT_TRUE(WaitFor([&] { return !Desk().IsCurrent(OpTransfers); }));
    EXPECT_TRUE(history->Rows().empty());
    WithText<QPushButton>(*page, QStringLiteral("查询"))->click();
    EXPECT_TRUE(WaitFor([&] { return !history->Rows().empty(); }, 2000));
}

TEST_F(TransferTest, ANewPasswordThatWouldChangeOnItsWayIsRefused) {
    Open();
    money::TFormModifyPassword form(Desk(), main_.get());
    const QList<QLineEdit*> edits = form.findChildren<QLineEdit*>();
    auto* change = WithText<QPushButton>(form, QStringLiteral("确认"));
    const auto type = [&](const QString& password) {
        edits[0]->setText(QStringLiteral("demo"));
        edits[1]->setText(password);
        edits[2]->setText(password);
        change->click();
    };
    type(QStringLiteral("a;b"));
    EXPECT_EQ(Sent("5"), 0);
    auto* ofFunds = WithText<QRadioButton>(form, QStringLiteral("资金调拨密码"));
    ofFunds->setChecked(true);
    // Not allowed, since this password is typed on a keyboard with digits only.
    type(QStringLiteral("letters1"));
    EXPECT_EQ(Sent("5"), 0);
    WithText<QRadioButton>(form, QStringLiteral("操盘指令密码"))->setChecked(true);
    type(QStringLiteral("newone"));
    ASSERT_TRUE(WaitFor([&] { return change->isEnabled(); }));
    EXPECT_EQ(Desk().Logon().Password, QStringLiteral("newone"));

    Fail({EFault::Close}, "5");  // the password is changed, but the answer is lost
    edits[0]->setText(QStringLiteral("newone"));
    edits[1]->setText(QStringLiteral("again"));
    edits[2]->setText(QStringLiteral("again"));
    change->click();
    ASSERT_TRUE(WaitFor([&] { return change->isEnabled(); }));
    EXPECT_EQ(Desk().Logon().Password, QStringLiteral("again"));
    for (const auto& [answer, isKnown] : {std::pair(QStringLiteral("系统忙，请稍候再试"), false),
                                          std::pair(QStringLiteral("错误：帐户或密码错误"), true)}) {
        server_.SetAnswer(OpFunds, answer);
        change->click();
        ASSERT_TRUE(WaitFor([&] { return change->isEnabled(); }));
        EXPECT_EQ(messages_.last().startsWith(QStringLiteral("密码没有修改")), isKnown) << isKnown;
    }
}

}  // namespace
}  // namespace tradeprog
