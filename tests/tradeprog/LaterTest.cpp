#include "TillbrookFixture.h"

#include <QComboBox>
#include <QDir>
#include <QLineEdit>
#include <QPushButton>
#include <QWheelEvent>

#include "platform/Gbk.h"
#include "tradeprog/later/AddPages.h"
#include "tradeprog/later/ConditionList.h"
#include "tradeprog/later/ConditionPage.h"
#include "tradeprog/later/PreOrdersPage.h"
#include "tradeprog/later/WaitingFiles.h"
#include "trading/PreOrders.h"

namespace tradeprog::later {
namespace {

using L = TConditionList;

/// A quote of the code with that last price; bid and ask lie one below and above.
TClientQuote Quote(const QString& code, const QString& last) {
    const double price = last.toDouble();
    const auto beside = [&](int step) { return price > 0 ? QString::number(price + step) : QString(); };
    return TClientQuote(QStringList{code, {}, {}, last, beside(-1), {}, {}, beside(1)}.join(u','));
}

class LaterTest : public TillbrookTest {
protected:
    void Open() {
        TillbrookTest::Open();
        AddPages(*main_);
    }
    TReportList& List(const char* name) { return *main_->findChild<TReportList*>(QString::fromLatin1(name)); }
    QString Cell(const char* list, int row, int column) {
        const auto& rows = List(list).Rows();
        return row < int(rows.size()) ? rows[size_t(row)].Cells.value(column) : QString();
    }
    void Press(const char16_t* caption) {
        for (QPushButton* button : main_->findChildren<QPushButton*>())
            if (button->isVisible() && button->text() == QString::fromUtf16(caption)) return button->click();
        ADD_FAILURE() << QString::fromUtf16(caption).toStdString();
    }
    void Prepare(int quantity) {
        QTest::keyClick(main_.get(), Qt::Key_F9);
        Panel().Fill(Order(quantity));
        Press(u"预埋单委托");
    }
    void MoveTo(int ask) {
        server_.SetPrices(code_, ask - 1, ask);
        ASSERT_TRUE(
            WaitFor([&] { return Desk().CounterPrice(code_, EBuySell::Buy) == QString::number(ask); }));
    }
};

TEST_F(LaterTest, CountsCrossingsIntoTheCondition) {
    const struct {
        const char *Way, *Trigger, *Times, *Prices, *Due;  // what is due after each price
    } tests[] = {
        {">=", "10", "1", "11 12 9 10 11", "...!!"},  // in the condition from the start: counts nothing
        {"<=", "10", "1", "11 0 x 10", "...!"},       // no price is neither inside nor outside
        {">=", "10", "2", "9 10 9 10", "...!"},
        {">=", "10", "02", "9 10 11 9 10", "....!"},
        {">=", "x", "1", "9 10", ".."},
    };
    for (const auto& test : tests) {
        L list(QStringLiteral("u"));
        list.Add({QStringLiteral("RB05"), EBuySell::Buy, EOpenClose::Open, QStringLiteral("9"),
                  QStringLiteral("1")},
                 {true, QString::fromLatin1(test.Way), QString::fromLatin1(test.Trigger),
                  QString::fromLatin1(test.Times)});
        QString due;
        for (const QString& price : QString::fromLatin1(test.Prices).split(u' ')) {
            EXPECT_TRUE(list.TakeQuote(Quote(QStringLiteral("RB06"), price)).isEmpty());
            due += list.TakeQuote(Quote(QStringLiteral("RB05"), price)).isEmpty() ? u'.' : u'!';
        }
        EXPECT_EQ(due, QString::fromLatin1(test.Due)) << test.Prices;
        list.Remove({list.Rows()[0][L::Id].toInt()});
    }
}

TEST_F(LaterTest, KeepsConditionsForTheDay) {
    const QString user = QStringLiteral("1/2"), today = ConditionFile(user);
    L list(user);
    list.Add({QStringLiteral("RB05"), EBuySell::Sell, EOpenClose::CloseToday, QStringLiteral("9"),
              QStringLiteral("3")},
             {false, QStringLiteral(">="), QStringLiteral("10"), QStringLiteral("1")});
    const int id = list.Rows()[0][L::Id].toInt();
    list.Change(id, {{L::Reason, QStringLiteral("资金 不足|x;y")}});
    EXPECT_EQ(platform::FromGbk(platform::ReadWholeFile(today)),
              QStringLiteral("未报;RB05;转今订;卖;9;3;买价;>=;10;1;1;false;资金_不足┇x┇y;|\r\n"));
    EXPECT_EQ(list.GetOrder(id)->OpenClose, EOpenClose::CloseToday);

    // Another day's goes, another user's stays.
    const QDir folder = QFileInfo(today).dir();
    const QString name = QFileInfo(today).fileName();
    const QString old = name.section(u'.', 0, 0) + QStringLiteral(".20200101.conditionList.dat");
    for (const QString& file : {old, u'0' + old})
        platform::WriteFileSafely(folder.filePath(file), "x");
    list.Change(id, {{L::State, QStringLiteral("正报")}});  // and the program ends
    L next(user);
    EXPECT_EQ(folder.entryList(QDir::Files), QStringList({u'0' + old, name}));
    ASSERT_EQ(next.Rows().size(), 1u);
    EXPECT_EQ(next.Rows()[0][L::Reason], QStringLiteral("结果未知，请核对委托"));
    EXPECT_EQ(next.CountWaiting(), 0);
}

TEST_F(LaterTest, SendsAConditionalOrderOnce) {
    Open();
    Desk().Settings().HiddenPages = true;
    auto* page = main_->findChild<TConditionPage*>();
    main_->ShowPage(page);
    const auto add = [&](const QString& quantity) {
        TOrderDraft order = Order(1);
        order.Quantity = quantity;
        Panel().Fill(order);
        auto edits = page->findChildren<QLineEdit*>() + Panel().findChildren<QLineEdit*>();
        for (QLineEdit* edit : edits)
            if (edit->objectName() == QStringLiteral("Edit1")) edit->setText(QStringLiteral("103"));
        Press(u"加入自动单");
    };
    const auto cross = [this] {
        MoveTo(101);
        MoveTo(103);
        MoveTo(104);
        MoveTo(105);
    };
    add(QStringLiteral("2"));
    whileAsked_ = cross;  // an open question holds no waiting order up
    Desk().Submit(Order(1, 99), {});
    ASSERT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));
    ASSERT_TRUE(WaitFor([&] { return !Desk().IsSubmitting(); }));
    EXPECT_EQ(SentOrders(), 2);
    server_.Deal(Cell("ListView5", 0, L::OrderNo).toInt(), 1, 101);
    EXPECT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("部成"); }));

    add(QStringLiteral("3"));
    Fail({EFault::Cut, 3}, "1|" + code_.toLatin1() + "|3");
    cross();
    ASSERT_TRUE(
        WaitFor([&] { return Cell("ListView5", 0, L::Reason).startsWith(QStringLiteral("结果未知")); }));
    cross();
    EXPECT_EQ(SentOrders(), 3);

    add(QStringLiteral("9999999"));  // refused: again after a while, not with each quote
    cross();
    ASSERT_TRUE(WaitFor([&] { return !Cell("ListView5", 0, L::Reason).isEmpty(); }));
    cross();
    EXPECT_EQ(SentOrders(), 4);
    EXPECT_EQ(Cell("ListView5", 0, L::State), QStringLiteral("未报"));
}

TEST_F(LaterTest, AWheelThatPassesChangesNoCondition) {
    Open();
    main_->ShowPage(main_->findChild<TConditionPage*>());
    main_->setFocus();
    for (QComboBox* box : Panel().findChildren<QComboBox*>()) {
        const int before = box->currentIndex();
        QWheelEvent turn({5, 5}, box->mapToGlobal(QPointF(5, 5)), {}, {0, -120}, Qt::NoButton, Qt::NoModifier,
                         Qt::NoScrollPhase, false);
        QApplication::sendEvent(box, &turn);
        EXPECT_EQ(box->currentIndex(), before);
    }
}

TEST_F(LaterTest, SendsPreparedOrdersOnce) {
    Open();
    Prepare(1);
    Prepare(2);
    Prepare(3);
    EXPECT_EQ(SentOrders(), 0);
    EXPECT_FALSE(platform::ReadWholeFile(PreOrderFile(QStringLiteral("demo"))).contains("demo|demo"));
    Fail({EFault::Cut, 3}, "1|" + code_.toLatin1() + "|2");
    Press(u"全部发出");
    Press(u"全部发出");  // off meanwhile
    ASSERT_TRUE(WaitFor(
        [&] { return !messages_.isEmpty() && messages_.last().contains(QStringLiteral("结果未知")); }));
    EXPECT_EQ(SentOrders(), 2);  // it stops where nobody knows
    const auto states = [&] {
        return QStringList({Cell("ListViewPreOrder", 0, 0), Cell("ListViewPreOrder", 1, 0),
                            Cell("ListViewPreOrder", 2, 0)})
            .join(u' ');
    };
    EXPECT_EQ(states(), QStringLiteral("未发出 已提交 已提交"));
    server_.TradeServer().Refuse(true);
    Press(u"全部发出");
    ASSERT_TRUE(WaitFor([&] { return messages_.last().contains(QStringLiteral("没有发出")); }));
    EXPECT_EQ(states(), QStringLiteral("未发出 已提交 已提交"));
    server_.TradeServer().Refuse(false);

    // The same day at another server: nothing that waits may go out there.
    client_.Configure({QStringLiteral("x"), QStringLiteral("localhost")}, {});
    main_ = std::make_unique<TMainForm>(client_, TLogon{QStringLiteral("demo"), QStringLiteral("demo"), {}});
    AddPages(*main_);
    EXPECT_EQ(states(), QStringLiteral("已删除 已提交 已提交"));
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 9), QStringLiteral("另一服务器"));
}

TEST_F(LaterTest, SaysWhatBecameOfPreparedOrders) {
    // The program ended while the first one was under way.
    trading::TPreOrderList before(QStringLiteral("未发出"), PreOrderFile(QStringLiteral("demo")));
    before.MarkSubmitted(before.Add(OrderLine(Order(1), QStringLiteral("demo"), {})));
    Open();
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 9), QStringLiteral("结果未知，请核对委托"));
    Prepare(2);
    server_.SetAnswer(OpOrder, QStringLiteral("资金不足"));
    Press(u"全部发出");
    ASSERT_TRUE(WaitFor([&] { return messages_.last().contains(QStringLiteral("有 1 笔预备单被拒绝")); }));
    EXPECT_EQ(SentOrders(), 1);
}

TEST_F(LaterTest, AnOrderSentWhileTheFileCantBeWrittenIsWrittenLater) {
    Open();
    Prepare(1);
    const QString path = PreOrderFile(QStringLiteral("demo"));
    QFile::remove(path);
    QDir().mkdir(path);
    Press(u"全部发出");
    ASSERT_TRUE(WaitFor([&] { return messages_.last().contains(QStringLiteral("不要再发")); }));
    Press(u"全部发出");
    EXPECT_EQ(SentOrders(), 1);
    QDir().rmdir(path);
    EXPECT_EQ(main_->findChild<TPreOrdersPage*>()->GetEndWarning(), QString());
    EXPECT_TRUE(platform::FromGbk(platform::ReadWholeFile(path)).contains(QStringLiteral("已提交")));
}

}  // namespace
}  // namespace tradeprog::later
