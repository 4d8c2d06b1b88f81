#include "TillbrookFixture.h"

#include <QComboBox>
#include <QDir>
#include <QElapsedTimer>
#include <QLineEdit>
#include <QPushButton>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QWheelEvent>

#include <sys/resource.h>
#include <csignal>
#include <tuple>

#include "platform/Clock.h"
#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "tradeprog/later/AddPages.h"
#include "tradeprog/later/ConditionList.h"
#include "tradeprog/later/ConditionPage.h"
#include "tradeprog/later/PreOrdersPage.h"
#include "tradeprog/later/WaitingFiles.h"
#include "trading/PreOrders.h"

namespace tradeprog::later {
namespace {

using L = TConditionList;
const QString Here = QStringLiteral("127.0.0.1:1");

/// A quote with this last price. Bid and ask are one below and one above.
TClientQuote Quote(const QString& code, const QString& last) {
    const double price = last.toDouble();
    const auto beside = [&](int step) { return price > 0 ? QString::number(price + step) : QString(); };
    return TClientQuote(QStringList{code, {}, {}, last, beside(-1), {}, {}, beside(1)}.join(u','));
}

/// While an object exists, no file can grow beyond `room` bytes, as on a full disk.
class TFullDisk {
public:
    explicit TFullDisk(qint64 room) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before_);
        const rlimit limit{rlim_t(room), before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~TFullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }

private:
    rlimit before_;
};

class LaterTest : public TillbrookTest {
protected:
    void Open() {
        TillbrookTest::Open();
        AddPages(*main_);
    }
    void TearDown() override {
        foundation::SetPcClock({});
        TillbrookTest::TearDown();
        std::tie(TConditionPage::FirstPause, TConditionPage::LongestPause) = pauses_;
    }
    bool AskBeforeDestroying(const QString& text) override {
        presetNo_.append(text);
        return TillbrookTest::AskBeforeDestroying(text);
    }
    static void LetDaysPass(int days) {
        foundation::SetPcClock(
            [now = foundation::PcNow() + days * foundation::SecondsPerDay] { return now; });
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
    /// Adds a conditional order that buys when the ask has risen to 103.
    void Watch(int quantity) {
        auto* page = main_->findChild<TConditionPage*>();
        main_->ShowPage(page);
        Panel().Fill(Order(quantity));
        for (QLineEdit* edit : page->findChildren<QLineEdit*>() + Panel().findChildren<QLineEdit*>())
            if (edit->objectName() == QStringLiteral("Edit1")) edit->setText(QStringLiteral("103"));
        Press(u"加入自动单");
    }
    void MoveTo(int ask) {
        server_.SetPrices(code_, ask - 1, ask);
        ASSERT_TRUE(
            WaitFor([&] { return Desk().CounterPrice(code_, EBuySell::Buy) == QString::number(ask); }));
    }

    /// Pushes an ask of 103 until the condition holds.
    bool QuoteUntil(const std::function<bool()>& isDone) {
        return WaitFor([&] {
            server_.SetPrices(code_, 102, 103);
            return isDone();
        });
    }

    QStringList presetNo_;  // questions in which Enter means no

private:
    const std::pair<int, int> pauses_{TConditionPage::FirstPause, TConditionPage::LongestPause};
};

TEST_F(LaterTest, AfterAMistakeTheNextOrderBegins) {
    Open();
    const auto* const code = Panel().findChild<QComboBox*>();
    const QSignalSpy answers(&Desk(), &TOrderDesk::Answered);  // shown in the status line
    const auto isTold = [this](const char16_t* reason) {
        return messages_.value(messages_.size() - 1).contains(QString::fromUtf16(reason));
    };
    Prepare(0);
    EXPECT_TRUE(isTold(u"没有保存：数量没有指定"));
    EXPECT_EQ(main_->focusWidget(), code);
    Watch(0);
    EXPECT_EQ(messages_.size(), 2);
    EXPECT_EQ(main_->focusWidget(), code);
    Panel().Fill(Order(1));
    Panel().findChild<QLineEdit*>(QStringLiteral("Edit1"))->clear();
    Press(u"加入自动单");
    EXPECT_TRUE(isTold(u"触发价格没有指定"));
    EXPECT_EQ(main_->focusWidget(), code);
    EXPECT_EQ(answers.last()[0].toString(), messages_.last());
    Prepare(1);
    EXPECT_EQ(answers.last()[0].toString(), QString()) << "this order was saved";
}

TEST_F(LaterTest, APriceOutsideTheLimitsIsConfirmedTwice) {
    Open();
    Watch(1);  // fills in the trigger
    for (const auto& [key, caption, list] : {std::tuple(Qt::Key_F9, u"预埋单委托", "ListViewPreOrder"),
                                             std::tuple(Qt::Key_unknown, u"加入自动单", "ListView5")}) {
        if (key == Qt::Key_F9)
            QTest::keyClick(main_.get(), key);
        else
            main_->ShowPage(main_->findChild<TConditionPage*>());
        const size_t before = List(list).Rows().size();
        for (const int quantity : {1, 2}) {
            Panel().Fill(Order(quantity, 9000));
            Press(caption);
        }
        EXPECT_EQ(List(list).Rows().size(), before) << "another order";
        EXPECT_TRUE(messages_.last().contains(QString::fromUtf16(caption))) << "the button to press again";
        Press(caption);
        EXPECT_EQ(List(list).Rows().size(), before + 1);
        Press(caption);
        EXPECT_EQ(List(list).Rows().size(), before + 1) << "each order is confirmed twice";
    }
    EXPECT_EQ(messages_.size(), 6);
}

TEST_F(LaterTest, CountsCrossingsIntoTheCondition) {
    const struct {
        const char *Way, *Trigger, *Times, *Prices, *Due;  // after each price: whether the order is due
    } tests[] = {
        {">=", "10", "1", "11 12 9 10 11", "...!!"},  // a condition that holds from the start doesn't count
        {"<=", "10", "1", "11 0 x 10", "...!"},       // without a price, nothing changes
        {">=", "10", "2", "9 10 9 10", "...!"},
        {">=", "10", "02", "9 10 11 9 10", "....!"},
        {">=", "x", "1", "9 10", ".."},
    };
    for (const auto& test : tests) {
        L list(QStringLiteral("u"), Here);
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

TEST_F(LaterTest, AtAPriceLimitTheOtherSideTellsThePrice) {
    const struct {
        EBuySell Side;
        const char *Way, *Quotes, *Due;  // bid and ask; after each: whether the order is due
    } tests[] = {
        {EBuySell::Sell, "<=", "11/12 0/12 0/9", "..!"},
        {EBuySell::Buy, ">=", "8/9 8/0 11/0", "..!"},
        {EBuySell::Sell, ">=", "8/9 0/11 0/0 10/11", "...!"},
        {EBuySell::Buy, "<=", "11/12 9/0 9/10", "..!"},
    };
    for (const auto& test : tests) {
        L list(QStringLiteral("u"), Here);
        list.Add({code_, test.Side, EOpenClose::Open, QStringLiteral("9"), QStringLiteral("1")},
                 {false, QString::fromLatin1(test.Way), QStringLiteral("10"), QStringLiteral("1")});
        QString due;
        for (const QString& prices : QString::fromLatin1(test.Quotes).split(u' ')) {
            const TClientQuote quote(
                QStringList{code_, {}, {}, {}, prices.section(u'/', 0, 0), {}, {}, prices.section(u'/', 1)}
                    .join(u','));
            due += list.TakeQuote(quote).isEmpty() ? u'.' : u'!';
        }
        EXPECT_EQ(due, QString::fromLatin1(test.Due)) << test.Quotes;
        list.Remove({list.Rows()[0][L::Id].toInt()});
    }
}

TEST_F(LaterTest, KeepsConditionsInAFile) {
    const QString user = QStringLiteral("1/2"), today = ConditionFile(user);
    L list(user, Here);
    list.Add({QStringLiteral("RB05"), EBuySell::Sell, EOpenClose::CloseToday, QStringLiteral("9"),
              QStringLiteral("3")},
             {false, QStringLiteral(">="), QStringLiteral("10"), QStringLiteral("1")});
    const int id = list.Rows()[0][L::Id].toInt();
    list.Change(id, {{L::Reason, QStringLiteral("资金 不足|x;y")}});
    EXPECT_EQ(platform::FromGbk(platform::ReadWholeFile(today)),
              QStringLiteral("未报;RB05;转今订;卖;9;3;买价;>=;10;1;1;false;资金_不足┇x┇y;1/2;%1;%2;%1;|\r\n")
                  .arg(Today(), Here));
    EXPECT_EQ(list.GetOrder(id)->OpenClose, EOpenClose::CloseToday);

    // The file of an earlier day is deleted; another user's file stays.
    const QDir folder = QFileInfo(today).dir();
    const QString name = QFileInfo(today).fileName();
    const QString old = name.section(u'.', 0, 0) + QStringLiteral(".20200101.conditionList.dat");
    for (const QString& file : {old, u'0' + old})
        platform::WriteFileSafely(folder.filePath(file), "x");
    list.Change(id, {{L::State, QStringLiteral("正报")}});  // as if the program ended here
    L next(user, Here);
    EXPECT_EQ(folder.entryList(QDir::Files), QStringList({u'0' + old, name}));
    ASSERT_EQ(next.Rows().size(), 1u);
    EXPECT_EQ(next.Rows()[0][L::Reason], QStringLiteral("结果未知，请核对委托"));
    EXPECT_EQ(next.GetWaiting().size(), 0);
}

TEST_F(LaterTest, SendsAConditionalOrderOnce) {
    Open();
    const auto cross = [this] {
        MoveTo(101);
        MoveTo(103);
        MoveTo(104);
        MoveTo(105);
    };
    Watch(2);
    EXPECT_EQ(Cell("ListView5", 0, L::Counted), QStringLiteral("0"));
    whileAsked_ = cross;  // conditional orders don't wait for open questions
    Desk().Submit(Order(1, 99), {});
    ASSERT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));
    ASSERT_TRUE(WaitFor([&] { return !Desk().IsSubmitting(); }));
    EXPECT_EQ(SentOrders(), 2);
    server_.Deal(Cell("ListView5", 0, L::OrderNo).toInt(), 1, 101);
    EXPECT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("部成"); }));

    Watch(3);
    Fail({EFault::Cut, 3}, "1|" + code_.toLatin1() + "|3");
    cross();
    ASSERT_TRUE(
        WaitFor([&] { return Cell("ListView5", 0, L::Reason).startsWith(QStringLiteral("结果未知")); }));
    cross();
    EXPECT_EQ(SentOrders(), 3);
}

TEST_F(LaterTest, ARefusedConditionIsToldOnceAndTriedEverLater) {
    TConditionPage::FirstPause = 100;
    TConditionPage::LongestPause = 200;
    Open();
    Watch(9999999);  // costs more money than there is
    MoveTo(101);
    QElapsedTimer time;
    time.start();
    ASSERT_TRUE(QuoteUntil([&] { return SentOrders() == 4; }));
    EXPECT_GE(time.elapsed(), 100 + 200 + 200);
    const QStringList told = messages_.filter(QStringLiteral("没有发出"));
    ASSERT_EQ(told.size(), 1);
    EXPECT_TRUE(told[0].contains(code_ + QStringLiteral(" 买 订货 101 × 9999999"))) << told[0].toStdString();

    // The order is deleted between two attempts, even if the question was asked while it was being sent.
    const auto isUnderWay = [&] { return Cell("ListView5", 0, L::State) == QStringLiteral("正报"); };
    Fail({EFault::Delay, 200}, "1|" + code_.toLatin1());
    ASSERT_TRUE(QuoteUntil(isUnderWay));
    List("ListView5").Select(0);
    Press(u"选择删除");
    EXPECT_TRUE(messages_.last().contains(QStringLiteral("正在发出"))) << messages_.last().toStdString();
    ASSERT_TRUE(WaitFor([&] { return !isUnderWay(); }));
    ASSERT_TRUE(QuoteUntil(isUnderWay));
    whileAsked_ = [&] { WaitFor([&] { return !isUnderWay(); }); };
    Press(u"选择删除");
    EXPECT_TRUE(List("ListView5").Rows().empty());
}

TEST_F(LaterTest, TheFirstDealOfASessionEndsTheRestOfARefusedCondition) {
    TConditionPage::FirstPause = TConditionPage::LongestPause = 1000000;
    Open();
    Watch(1);
    MoveTo(101);
    const auto quote = [this](int ask, int volume) {
        QStringList body{code_, {}, {}, {}, {}, {}, {}, QString::number(ask)};
        body.resize(TClientQuote::Volume);
        server_.Push(u'0', (body << QString::number(volume)).join(u','));
        ASSERT_TRUE(
            WaitFor([&] { return Desk().CounterPrice(code_, EBuySell::Buy) == QString::number(ask); }));
    };
    const auto refuse = [&](const QString& reason, int ask, int volume) {
        server_.SetAnswer(OpOrder, reason);
        quote(ask, volume);
        EXPECT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::Reason) == reason; }));
    };
    constexpr int Yesterday = 3400;  // the volume that the stand-in server reports
    refuse(QStringLiteral("委托失败：未开市"), 103, Yesterday);
    quote(104, Yesterday);
    quote(102, 0);  // the server resets the volume, perhaps just before the opening
    EXPECT_EQ(SentOrders(), 1);
    refuse(QStringLiteral("委托失败：资金不足"), 105, 1);
    for (int volume = 2; volume < 5; ++volume)
        quote(105 + volume, volume);
    EXPECT_EQ(SentOrders(), 2);
}

TEST_F(LaterTest, ARefusedConditionThatGoesOutTakesTheWarningBack) {
    TConditionPage::FirstPause = 1;
    Open();
    Watch(1);
    MoveTo(101);
    server_.SetAnswer(OpOrder, QStringLiteral("委托失败：未开市"));
    ASSERT_TRUE(QuoteUntil([this] { return !messages_.isEmpty(); }));
    server_.SetAnswer(OpOrder, QStringLiteral("委托成功,委托号为1001"));
    ASSERT_TRUE(QuoteUntil([this] { return messages_.size() == 2; }));
    EXPECT_TRUE(messages_[1].contains(QStringLiteral("已经发出，前面的提醒不用再处理")));
}

TEST_F(LaterTest, WhatHasPiledUpInAHoldUpSendsNothing) {
    Open();
    Watch(1);
    MoveTo(101);
    const auto endClock = qScopeGuard([] { platform::SetClockAhead(0); });
    server_.TradeServer().ForgetRequests();
    server_.SetAnswer(OpQuote, QStringList{code_, {}, {}, {}, {}, {}, {}, QStringLiteral("103")}.join(u','));
    Fail({EFault::Delay, 100}, "17|");
    Desk().QueryQuote(code_);  // the answer will arrive after the stall
    ASSERT_TRUE(WaitFor([this] { return !server_.TradeServer().GetRequests().isEmpty(); }));
    platform::SetClockAhead(30000);
    for (const int ask : {103, 100})
        server_.SetPrices(code_, ask - 1, ask);
    ASSERT_TRUE(
        WaitFor([this] { return Desk().CounterPrice(code_, EBuySell::Buy) == QStringLiteral("100"); }));
    EXPECT_EQ(Cell("ListView5", 0, L::State), L::WaitingText);
    ASSERT_TRUE(QuoteUntil([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));
    EXPECT_TRUE(messages_.isEmpty()) << messages_.join(u'/').toStdString();
}

TEST_F(LaterTest, WhatAStalledLineBringsSendsNothingThatIsOver) {
    Open();
    const auto watch = [this](int quantity) {
        MoveTo(101);
        Watch(quantity);
        ASSERT_TRUE(WaitFor([this] { return !client_.IsBusy(OpQuote); }));
    };
    watch(1);
    QTest::qWait(3200);
    server_.Push(u'0', QStringList{code_, {}, {}, {}, {}, {}, {}, QStringLiteral("103")}.join(u','));
    EXPECT_FALSE(WaitFor([this] { return SentOrders() > 0; }, 1000));  // the line is also slow
    MoveTo(103);
    EXPECT_TRUE(WaitFor([this] { return SentOrders() == 1; }, 500));

    // If the server can't be asked, a late order is better than none.
    watch(2);
    server_.SetAnswer(OpQuote, QStringLiteral("错误：没有该操作"));
    MoveTo(103);
    EXPECT_TRUE(WaitFor([this] { return SentOrders() == 2; }, 500));
    // Old prices arrive faster than the server answers. There must be only one query at a time.
    for (const int quantity : {3, 4, 5})
        watch(quantity);
    Fail({EFault::Delay, 50}, "17|");
    int answers = 0;
    QObject::connect(&Desk(), &TOrderDesk::QuoteAnswered, [&] { ++answers; });
    for (int pushed = 0; pushed < 40; ++pushed) {
        server_.Push(u'0', QStringList{code_, {}, {}, {}, {}, {}, {}, QStringLiteral("103")}.join(u','));
        QTest::qWait(10);
    }
    EXPECT_LT(answers, 20);
    EXPECT_EQ(SentOrders(), 2);
    server_.TradeServer().ClearFaults();
    Fail({EFault::Silent}, "17|");
    MoveTo(103);
    EXPECT_TRUE(WaitFor([this] { return SentOrders() == 5; }));
    EXPECT_TRUE(messages_.isEmpty()) << messages_.join(u'/').toStdString();
}

TEST_F(LaterTest, AConditionThatHadToWaitIsLookedAtAgain) {
    Open();
    Watch(1);
    Watch(2);
    MoveTo(101);
    Fail({EFault::Delay, 300}, "1|" + code_.toLatin1());
    MoveTo(103);
    MoveTo(102);
    ASSERT_TRUE(WaitFor([this] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));
    EXPECT_EQ(SentOrders(), 1);
    EXPECT_EQ(Cell("ListView5", 1, L::State), L::WaitingText);
    MoveTo(103);
    EXPECT_TRUE(WaitFor([this] { return Cell("ListView5", 1, L::State) == QStringLiteral("已报"); }));
    EXPECT_TRUE(messages_.isEmpty()) << messages_.join(u'/').toStdString();
}

TEST_F(LaterTest, ConditionsThatNobodyWatchesAfterAHoldUpAreTold) {
    Open();
    Watch(1);
    const auto endClock = qScopeGuard([] { platform::SetClockAhead(0); });
    server_.TradeServer().Refuse(true);
    server_.PushServer().Refuse(true);
    platform::SetClockAhead(30000);
    ASSERT_TRUE(WaitFor([this] { return !messages_.isEmpty(); }));
    EXPECT_TRUE(messages_[0].contains(QStringLiteral("1笔自动单现在没有人看着")))
        << messages_[0].toStdString();
    server_.TradeServer().Refuse(false);
    server_.PushServer().Refuse(false);
    EXPECT_TRUE(WaitFor([this] {
        server_.SetPrices(code_, 101, 102);
        return messages_.size() == 2;
    }));
    EXPECT_TRUE(messages_.last().contains(QStringLiteral("重新监视"))) << messages_.last().toStdString();

    server_.PushServer().Refuse(true);
    server_.PushServer().DropConnections();
    EXPECT_TRUE(WaitFor([this] { return messages_.size() == 3; }));

    // Only another contract has new prices after the break, and the requested ones have not come.
    server_.TradeServer().Refuse(true);
    server_.PushServer().Refuse(false);
    ASSERT_TRUE(WaitFor([this] { return server_.PushServer().GetConnectionCount() > 0; }));
    QTest::qWait(200);
    server_.TradeServer().Refuse(false);
    EXPECT_TRUE(WaitFor([this] {
        server_.SetPrices(standin::CodesOf(market_)[1].Code, 101, 102);
        return messages_.size() == 4;
    }));
}

TEST_F(LaterTest, ConditionsWaitForTheNextPasswordWhenOneWasRefused) {
    TConditionPage::FirstPause = 1;
    Open();
    for (const int quantity : {1, 2, 3})
        Watch(quantity);
    MoveTo(101);
    server_.SetAnswer(OpOrder, QStringLiteral("错误：帐户或密码错误"));
    ASSERT_TRUE(QuoteUntil([this] { return !messages_.filter(QStringLiteral("密码错误")).isEmpty(); }));
    for (int ask = 102; ask < 112; ++ask)
        MoveTo(ask);
    EXPECT_EQ(SentOrders(), 1);
    Desk().SetPassword(Desk().Logon().Password);  // it was changed elsewhere, and is changed back here
    EXPECT_TRUE(QuoteUntil([this] { return SentOrders() == 4; }));
}

TEST_F(LaterTest, ARefusedConditionIsntShownAsTheAnswerToTheUsersOrder) {
    Open();
    QString shown;
    QObject::connect(&Desk(), &TOrderDesk::Answered, [&](const QString& text) { shown = text; });
    Watch(1);
    MoveTo(102);
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([&] { return shown.contains(QStringLiteral("成功")); }));
    EXPECT_TRUE(shown.contains(Describe(Order(2)))) << shown.toStdString();
    server_.SetAnswer(OpOrder, QStringLiteral("委托失败：资金不足"));
    ASSERT_TRUE(QuoteUntil([this] { return !messages_.filter(QStringLiteral("资金不足")).isEmpty(); }));
    EXPECT_TRUE(shown.contains(QStringLiteral("成功"))) << shown.toStdString();
}

TEST_F(LaterTest, AConditionWithoutAWholeOrderIsTold) {
    platform::WriteFileSafely(
        ConditionFile(QStringLiteral("demo")),
        platform::ToGbk(QStringLiteral("未报;%1;订货;买;0;1;卖价;>=;103;1;1;true;;demo;%2;%3;|\r\n")
                            .arg(code_, Today(), client_.GetServerId())));
    Open();
    MoveTo(103);
    EXPECT_TRUE(WaitFor([this] { return messages_.join(u'/').contains(QStringLiteral("内容不完整")); }));
}

TEST_F(LaterTest, EachConditionThatIsNotSavedIsTold) {
    Open();
    const TFullDisk disk(0);
    for (const QString& quantity : {QStringLiteral("3"), QStringLiteral("4")}) {
        Watch(quantity.toInt());
        const QStringList told = messages_.filter(QStringLiteral("× ") + quantity);
        ASSERT_EQ(told.size(), 1);
        EXPECT_TRUE(told[0].contains(QStringLiteral("丢失")));
    }
}

TEST_F(LaterTest, AnOldConditionKeepsItsDayAndKnowsWhatAYesDoes) {
    const QString user = QStringLiteral("demo"), made = Today();
    L first(user, Here);
    first.Add(Order(1), {true, QStringLiteral(">="), QStringLiteral("10"), QStringLiteral("1")});
    first.TakeQuote(Quote(code_, QStringLiteral("9")));
    for (int day = 0; day < 2; ++day) {
        LetDaysPass(1);
        L list(user, Here);
        ASSERT_EQ(list.GetPaused().size(), 1);
        EXPECT_EQ(list.Cell(list.GetPaused()[0], L::Since), made);
        // What would happen if the user answered yes now.
        for (const QString& price : {QStringLiteral("9"), QStringLiteral("11")}) {
            const L::TLook now = list.LookAt(list.GetPaused()[0], Quote(code_, price));
            EXPECT_EQ(now.Price, price);
            EXPECT_EQ(now.IsDue, price == QStringLiteral("11"));
        }
        list.Resume(list.GetPaused());
        EXPECT_EQ(L(user, Here).GetWaiting().size(), 1);  // the question is only asked once a day
    }
}

TEST_F(LaterTest, ConditionsLiveOverMidnight) {
    Open();
    const auto watch = [this](int quantity) {
        Watch(quantity);
        MoveTo(101);
    };
    watch(1);
    LetDaysPass(1);
    MoveTo(103);
    ASSERT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));

    watch(2);
    LetDaysPass(1);
    Q_EMIT Desk().DayBegun();
    EXPECT_EQ(Cell("ListView5", 0, L::State), L::WaitingText);
    EXPECT_EQ(Cell("ListView5", 1, L::State), QString()) << "the order that was sent";
    for (const bool isWanted : {false, true}) {  // the second question is asked on the same day
        main_.reset();
        if (!isWanted) LetDaysPass(1);
        server_.SetPrices(code_, 102, 103);
        messages_.clear();
        yes_ = isWanted;
        int sentMeanwhile = -1;
        whileAsked_ = [&] {
            MoveTo(104);
            sentMeanwhile = SentOrders();
        };
        Open();
        ASSERT_TRUE(WaitFor([&] { return sentMeanwhile >= 0; }));
        EXPECT_EQ(sentMeanwhile, 1);
        EXPECT_EQ(messages_.join(u'/').count(QStringLiteral("自动单 ")), 1);  // the one that waits
        EXPECT_TRUE(presetNo_.last().endsWith(QStringLiteral("现在卖价 101")))
            << presetNo_.last().toStdString();
        if (isWanted) break;
        MoveTo(105);
        EXPECT_EQ(Cell("ListView5", 0, L::State), L::PausedText);
    }
    ASSERT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));
    EXPECT_EQ(SentOrders(), 2);
}

TEST_F(LaterTest, ATakeoverAsksOnlyAboutWhatIsUnanswered) {
    L first(QStringLiteral("demo"), Here);
    const auto add = [&](int quantity) {
        first.Add(Order(quantity), {true, QStringLiteral(">="), QStringLiteral("10"), QStringLiteral("1")});
    };
    add(1);
    LetDaysPass(1);
    {
        const TFullDisk disk(QFileInfo(ConditionFile(QStringLiteral("demo"))).size() - 1);
        first.Keep(true);
    }
    EXPECT_EQ(L(QStringLiteral("demo"), Here, false).GetPaused().size(), 1);
    add(2);
    LetDaysPass(1);  // the program keeps running for a day, and is then killed
    L next(QStringLiteral("demo"), Here, false);
    next.Keep(false);
    ASSERT_EQ(next.GetPaused().size(), 1);
    EXPECT_EQ(next.Cell(next.GetPaused()[0], L::Quantity), QStringLiteral("1"));
    next.Resume(next.GetPaused());
    // After a normal start, the other order is asked about too, as nobody has watched it.
    EXPECT_EQ(L(QStringLiteral("demo"), Here).GetPaused().size(), 1);
}

TEST_F(LaterTest, WhatWaitsStaysAtAnotherServer) {
    Open();
    Prepare(1);
    Watch(2);
    MoveTo(101);
    const auto logOn = [this](const QString& host, bool yes) {
        main_.reset();
        messages_.clear();
        trading::TServerParam entry;
        entry.Host = host;
        entry.TradePort = server_.GetTradePort();
        entry.PricePort = server_.GetPushPort();
        client_.Configure(entry, {});
        yes_ = yes;
        Open();
    };
    const QString before = client_.GetServerId(), other = QStringLiteral("localhost");
    const auto wasAsked = [&] {
        return WaitFor([&] { return !messages_.isEmpty(); }) && messages_[0].contains(before) &&
               messages_[0].contains(client_.GetServerId());
    };
    logOn(other, false);
    EXPECT_TRUE(wasAsked());
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 0), QStringLiteral("未发出"));
    QTest::keyClick(main_.get(), Qt::Key_F9);
    Prepare(3);
    Desk().Settings().NeedUserConfirmBeforeSendEntrust = false;
    Press(u"全部发出");
    const QString asked = presetNo_.last();
    EXPECT_EQ(asked.count(before), 1) << asked.toStdString();
    for (const QString& part : {client_.GetServerId(), code_ + QStringLiteral(" 买入 订货 101 × 1，在"),
                                code_ + QStringLiteral(" 买入 订货 101 × 3\n")})
        EXPECT_TRUE((asked + u'\n').contains(part)) << asked.toStdString();
    QFile::remove(PreOrderFile(QStringLiteral("demo")) + QStringLiteral(".Servers"));
    messages_.clear();
    Press(u"全部发出");
    EXPECT_TRUE(messages_.last().contains(client_.GetServerId()));
    MoveTo(103);
    EXPECT_EQ(Cell("ListView5", 0, L::State), L::PausedText);
    logOn(other, true);
    EXPECT_TRUE(wasAsked());  // the new server is only stored after a yes
    MoveTo(103);
    EXPECT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));
    EXPECT_EQ(SentOrders(), 1);
}

TEST_F(LaterTest, FilesOfEarlierVersionsNameTheServerElsewhere) {
    const QString user = QStringLiteral("Demo");
    platform::WriteFileSafely(
        ConditionFile(user),
        platform::ToGbk(
            QStringLiteral("未报;RB05;订货;买;9;3;卖价;>=;9;1;1;false;;Demo;%1;|\r\n").arg(Today())));
    platform::TIniFile config(ConfigIniPath());
    config.WriteString(QStringLiteral("Waiting"), QStringLiteral("^Demo"), QStringLiteral("practice:1"));
    config.Save();
    EXPECT_EQ(L(user, QStringLiteral("practice:1")).GetWaiting().size(), 1);
    const L real(user, Here);
    ASSERT_EQ(real.GetPaused().size(), 1);
    EXPECT_EQ(real.Cell(real.GetPaused()[0], L::Server), QStringLiteral("practice:1"));
}

TEST_F(LaterTest, AYesToYesterdaysOrderSendsNothing) {
    Open();
    whileAsked_ = [] { LetDaysPass(1); };
    Desk().Submit(Order(1), {});
    EXPECT_FALSE(Desk().IsSubmitting());
    EXPECT_TRUE(messages_.last().startsWith(QStringLiteral("委托没有发出")));
}

TEST_F(LaterTest, NoPreparedOrderGoesOutWhileItsDeletionIsAsked) {
    Open();
    Prepare(2);
    Fail({.Kind = EFault::Delay, .Amount = 500}, "1");
    Desk().Submit(Order(1), {});
    ASSERT_TRUE(WaitFor([&] { return SentOrders() == 1; }));
    QTest::keyClick(main_.get(), Qt::Key_F9);
    Press(u"全部发出");
    whileAsked_ = [this] { EXPECT_FALSE(WaitFor([&] { return SentOrders() == 2; }, 1000)); };
    Press(u"全部删除");
    EXPECT_FALSE(WaitFor([&] { return SentOrders() == 2; }, 300));
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 0), QStringLiteral("已删除"));
}

TEST_F(LaterTest, ANewConditionKnowsThePrice) {
    Open();
    MoveTo(101);
    Watch(1);
    MoveTo(103);
    EXPECT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));

    Watch(2);  // told to wait until the price has left and come back
    ASSERT_TRUE(WaitFor([&] { return !messages_.isEmpty() && messages_.last().contains(u"没有发出"); }));
    MoveTo(101);
    MoveTo(103);
    EXPECT_TRUE(WaitFor([&] { return messages_.last().contains(u"前面的提醒不用再处理"); }));
}

TEST_F(LaterTest, ALogonElsewhereNamesWhatIsNotWatchedAnyMore) {
    Open();
    Watch(7);
    server_.Push(u'2', QStringLiteral("登录成功|demo"));
    ASSERT_TRUE(WaitFor([&] { return !messages_.isEmpty(); }));
    EXPECT_TRUE(messages_[0].contains(code_) && messages_[0].contains(QStringLiteral("× 7")))
        << messages_[0].toStdString();
}

TEST_F(LaterTest, AConditionThatFiresWhileItsDeletionIsAskedStays) {
    Open();
    Watch(1);
    MoveTo(101);
    List("ListView5").Select(0);
    whileAsked_ = [this] {
        MoveTo(103);
        WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); });
    };
    Press(u"选择删除");
    EXPECT_EQ(Cell("ListView5", 0, L::State), QStringLiteral("已报"));
    EXPECT_TRUE(messages_.last().startsWith(QStringLiteral("没有删除")));
    Press(u"选择删除");
    EXPECT_TRUE(List("ListView5").Rows().empty());
}

TEST_F(LaterTest, OneOfTwoProgramsSendsWhatWaits) {
    Open();
    Prepare(5);
    Watch(1);
    MoveTo(101);
    std::unique_ptr<TMainForm> first = std::move(main_);
    Open();  // the first program has missed the condition
    EXPECT_EQ(Cell("ListView5", 0, L::State), QStringLiteral("未报"));
    QTest::keyClick(main_.get(), Qt::Key_F9);
    Press(u"全部发出");
    Watch(2);
    EXPECT_TRUE(messages_.last().contains(OnlyShownText));
    MoveTo(103);
    EXPECT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));
    EXPECT_EQ(SentOrders(), 1);
    EXPECT_TRUE(WaitFor([this] { return messages_.last() == OtherHangsText; }));

    first.reset();
    ASSERT_TRUE(WaitFor([this] { return main_->findChild<TConditionPage*>()->GetNotice().isEmpty(); }));
    Watch(3);
    MoveTo(101);
    MoveTo(103);
    ASSERT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));
    QTest::keyClick(main_.get(), Qt::Key_F9);
    Press(u"全部发出");
    EXPECT_TRUE(WaitFor([&] { return Cell("ListViewPreOrder", 0, 9).contains(QStringLiteral("成功")); }));
    EXPECT_EQ(SentOrders(), 3);
}

TEST_F(LaterTest, AConditionThatHoldsAlreadySaysThatItWaits) {
    Open();
    MoveTo(103);
    Watch(1);
    ASSERT_TRUE(WaitFor([this] { return messages_.join(u'/').contains(QStringLiteral("已经满足条件")); }));
    EXPECT_EQ(SentOrders(), 0);
    MoveTo(101);
    MoveTo(103);
    EXPECT_TRUE(WaitFor([this] { return SentOrders() == 1; }));
}

TEST_F(LaterTest, AProgramAtAnotherServerIsntCalledHung) {
    Open();
    Watch(1);
    trading::TServerParam other;
    other.Host = QStringLiteral("localhost");
    other.TradePort = server_.GetTradePort();
    other.PricePort = server_.GetPushPort();
    TTradeServer client;
    client.Configure(other, {});
    TMainForm second(client, Desk().Logon());
    AddPages(second);
    QTest::qWait(3500);
    EXPECT_FALSE(messages_.contains(OtherHangsText));
}

TEST_F(LaterTest, AFullDiskSendsNoConditionalOrderTwice) {
    Open();
    Watch(2);
    MoveTo(101);
    const QString path = ConditionFile(QStringLiteral("demo"));
    {
        const TFullDisk disk(QFileInfo(path).size() - 1);
        MoveTo(103);
        ASSERT_TRUE(WaitFor([&] { return Cell("ListView5", 0, L::State) == QStringLiteral("已报"); }));
    }
    L next(QStringLiteral("demo"), Here);  // as if the program had ended here
    EXPECT_EQ(next.GetWaiting().size(), 0);

    Watch(3);
    MoveTo(101);
    const TFullDisk disk(0);  // not even room for four more bytes
    MoveTo(103);
    ASSERT_TRUE(WaitFor([&] { return messages_.join(u'\n').contains(QStringLiteral("没有发出")); }));
    EXPECT_EQ(Cell("ListView5", 0, L::State), QStringLiteral("未报"));
    EXPECT_EQ(SentOrders(), 1);
}

TEST_F(LaterTest, AnOldConditionInAReadOnlyFileHoldsUpNoOther) {
    const QString user = QStringLiteral("demo");
    const L::TCondition condition{true, QStringLiteral(">="), QStringLiteral("10"), QStringLiteral("1")};
    L(user, Here).Add(Order(1), condition);
    LetDaysPass(1);
    const TFullDisk disk(0);
    L list(user, Here);
    EXPECT_FALSE(list.Add(Order(2), condition));
    ASSERT_EQ(list.GetPaused().size(), 1);
    EXPECT_TRUE(list.MarkSent(list.GetWaiting()[0]));
}

TEST_F(LaterTest, AFullDiskKeepsThatAPreparedOrderWasSent) {
    const QString path = PreOrderFile(QStringLiteral("demo")), waiting = QStringLiteral("未发出");
    trading::TPreOrderList orders(waiting, path);
    for (const int quantity : {1, 2})
        orders.Add(OrderLine(Order(quantity), QStringLiteral("demo"), {}));
    const TFullDisk disk(QFileInfo(path).size());
    EXPECT_TRUE(orders.MarkSubmitted(0));
    EXPECT_FALSE(orders.MarkSubmitted(0));
    EXPECT_TRUE(orders.MarkSubmitted(1));
    orders.SetNotSent(1);
    const trading::TPreOrderList next(waiting, path);
    EXPECT_EQ(next.Get(0)->State, QStringLiteral("已提交"));
    EXPECT_EQ(next.Get(1)->State, waiting);
}

TEST_F(LaterTest, UsersInOtherLettersKeepTheirOwnOrders) {
    const QString small = QStringLiteral("demo"), large = QStringLiteral("DEMO");
    const auto add = [this](L& list, int quantity) {
        list.Add(Order(quantity), {true, QStringLiteral(">="), QStringLiteral("10"), QStringLiteral("1")});
    };
    L first(small, Here);
    add(first, 1);
    L second(large, Here);  // both programs are running
    EXPECT_TRUE(second.Rows().empty());
    add(second, 2);
    first.MarkSent(first.Rows()[0][L::Id].toInt());
    second.Remove({second.Rows()[0][L::Id].toInt()});
    EXPECT_EQ(L(small, Here).Rows()[0][L::State], QStringLiteral("正报"));
    EXPECT_TRUE(L(large, Here).Rows().empty());
    // A file of an older version. Its name shows to which user it belongs.
    platform::WriteFileSafely(
        ConditionFile(small),
        platform::ToGbk(QStringLiteral("未报;RB05;订货;买;9;3;卖价;>=;9;1;1;false;;|\r\n")));
    EXPECT_TRUE(L(large, Here).Rows().empty());
    EXPECT_EQ(L(small, Here).GetWaiting().size(), 1);

    trading::TPreOrderList others(QStringLiteral("未发出"), PreOrderFile(large));
    others.Add(OrderLine(Order(5), large, {}));
    Open();
    Prepare(1);
    others.Add(OrderLine(Order(6), large, {}));
    Press(u"全部发出");
    ASSERT_TRUE(WaitFor([&] { return Cell("ListViewPreOrder", 0, 9).contains(QStringLiteral("成功")); }));
    Press(u"全部删除");
    EXPECT_EQ(SentOrders(), 1);
    const trading::TPreOrderList kept(QStringLiteral("未发出"), PreOrderFile(large));
    EXPECT_EQ(kept.Get(0)->State + kept.Get(2)->State, QStringLiteral("未发出未发出"));
}

TEST_F(LaterTest, ADamagedFileIsKeptAndSaid) {
    const QString user = QStringLiteral("demo"), conditions = ConditionFile(user),
                  prepared = PreOrderFile(user);
    L list(user, Here);
    for (const int quantity : {1, 2})
        list.Add(Order(quantity), {true, QStringLiteral(">="), QStringLiteral("10"), QStringLiteral("1")});
    trading::TPreOrderList orders(QStringLiteral("未发出"), prepared);
    for (const int quantity : {1, 2})
        orders.Add(OrderLine(Order(quantity), user, {}));
    for (const QString& path : {conditions, prepared})
        // Cut within the last order.
        platform::WriteFileSafely(path, platform::ReadWholeFile(path).chopped(9));
    EXPECT_EQ(L(user, Here).Rows().size(), 1u);
    EXPECT_EQ(trading::TPreOrderList(QStringLiteral("未发出"), prepared).Lines().size(), 1);
    for (const QString& path : {conditions, prepared})
        platform::WriteFileSafely(path, QByteArray(200, '\0'));
    EXPECT_TRUE(L(user, Here).Rows().empty());
    EXPECT_TRUE(trading::TPreOrderList(QStringLiteral("未发出"), prepared).Lines().isEmpty());
    ASSERT_TRUE(WaitFor([this] { return !messages_.isEmpty(); }));
    EXPECT_EQ(messages_.join(u'\n').count(QStringLiteral("已损坏")), 4) << messages_.join(u'/').toStdString();
    for (const QString& path : {conditions, prepared})
        EXPECT_EQ(platform::ReadWholeFile(path + QStringLiteral(".1.bak")), QByteArray(200, '\0'));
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
    Press(u"全部发出");  // ignored while the first ones are being sent
    ASSERT_TRUE(WaitFor(
        [&] { return !messages_.isEmpty() && messages_.last().contains(QStringLiteral("结果未知")); }));
    EXPECT_EQ(SentOrders(), 2);  // stops after an order whose fate is unknown
    const auto states = [&] {
        return QStringList({Cell("ListViewPreOrder", 0, 0), Cell("ListViewPreOrder", 1, 0),
                            Cell("ListViewPreOrder", 2, 0)})
            .join(u' ');
    };
    EXPECT_EQ(states(), QStringLiteral("未发出 已提交 已提交"));
    EXPECT_TRUE(Cell("ListViewPreOrder", 1, 9).startsWith(QStringLiteral("结果未知")));
    server_.TradeServer().Refuse(true);
    Press(u"全部发出");
    ASSERT_TRUE(WaitFor([&] { return messages_.last().contains(QStringLiteral("没有发出")); }));
    EXPECT_EQ(states(), QStringLiteral("未发出 已提交 已提交"));
    server_.TradeServer().Refuse(false);

    Prepare(4);
    Desk().SetPassword(QStringLiteral("changed elsewhere"));
    Press(u"全部发出");
    ASSERT_TRUE(WaitFor([&] { return messages_.last().contains(QStringLiteral("× 4\r\n没有发出")); }));
    EXPECT_EQ(SentOrders(), 3);  // stops, since each further attempt could lock the account
    EXPECT_EQ(states(), QStringLiteral("未发出 未发出 已提交"));
}

TEST_F(LaterTest, PreparedOrdersOfAnEarlierDayAreNamed) {
    Open();
    Prepare(1);
    yes_ = false;
    Press(u"全部发出");
    EXPECT_FALSE(messages_.last().contains(QStringLiteral("以前")));
    yes_ = true;
    whileAsked_ = [this] { LetDaysPass(1); };
    Press(u"全部发出");
    EXPECT_TRUE(messages_.last().contains(QStringLiteral("日期已经变了")));
    yes_ = false;
    Press(u"全部发出");
    EXPECT_TRUE(messages_.last().contains(QStringLiteral("其中 1 笔是以前准备的")));
    EXPECT_EQ(SentOrders(), 0);

    main_.reset();  // the orders are kept until none is waiting
    Open();
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 0), QStringLiteral("未发出"));
    yes_ = true;
    QTest::keyClick(main_.get(), Qt::Key_F9);
    Press(u"全部删除");
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 0), QStringLiteral("已删除"));
    main_.reset();
    Open();
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 0), QString());
}

TEST_F(LaterTest, OnANewDayOrdersAreInTheFilesThatAllProgramsShow) {
    const QString user = QStringLiteral("demo"), waiting = QStringLiteral("未发出");
    Open();
    LetDaysPass(1);
    // As if another program had been started.
    trading::TPreOrderList(waiting, PreOrderFile(user));
    L other(user, Here, false);
    Prepare(1);
    Watch(1);
    other.ReadAgain();
    EXPECT_EQ(other.Rows().size(), 1u);
    EXPECT_TRUE(trading::TPreOrderList::HasOpen(PreOrderFile(user)));
    LetDaysPass(1);
    Q_EMIT Desk().DayBegun();
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 0), waiting);
    QTest::keyClick(main_.get(), Qt::Key_F9);
    server_.SetAnswer(OpOrder, QStringLiteral("资金不足"));
    Press(u"全部发出");
    ASSERT_TRUE(WaitFor([&] { return Cell("ListViewPreOrder", 0, 9) == QStringLiteral("资金不足"); }));
    Prepare(1);  // doesn't hide the refused order
    EXPECT_EQ(List("ListViewPreOrder").Rows().size(), 2u);
    server_.SetAnswer(OpOrder, QStringLiteral("资金不足"));
    Press(u"全部发出");
    ASSERT_TRUE(WaitFor([&] { return Cell("ListViewPreOrder", 0, 9) == QStringLiteral("资金不足"); }));
    LetDaysPass(1);
    trading::TPreOrderList(waiting, PreOrderFile(user));  // another program again
    Prepare(1);
    EXPECT_TRUE(trading::TPreOrderList::HasOpen(PreOrderFile(user)));
    Press(u"全部删除");
    LetDaysPass(1);
    Q_EMIT Desk().DayBegun();
    EXPECT_TRUE(List("ListViewPreOrder").Rows().empty());
}

TEST_F(LaterTest, OneEnterTooManyAfterSendingDeletesNothing) {
    Open();
    Prepare(1);
    QTest::keyClick(main_.get(), Qt::Key_F9);
    server_.SetAnswer(OpOrder, QStringLiteral("资金不足"));
    for (QPushButton* button : main_->findChildren<QPushButton*>())
        if (button->text() == QStringLiteral("选择发出")) button->setFocus();
    List("ListViewPreOrder").Select(0);
    QTest::keyClick(main_->focusWidget(), Qt::Key_Return);
    ASSERT_TRUE(WaitFor([&] { return Cell("ListViewPreOrder", 0, 9) == QStringLiteral("资金不足"); }));
    QTest::keyClick(main_->focusWidget(), Qt::Key_Return);
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 0), QStringLiteral("已提交"));
}

TEST_F(LaterTest, WhoTakesOverFindsTheOrdersOfANewDay) {
    const QString user = QStringLiteral("demo"), waiting = QStringLiteral("未发出");
    Open();
    Prepare(5);
    std::unique_ptr<TMainForm> first = std::move(main_);
    Open();
    // What the first program does meanwhile.
    trading::TPreOrderList(waiting, PreOrderFile(user)).MarkDeleted(0);
    LetDaysPass(1);
    trading::TPreOrderList today(waiting, PreOrderFile(user));
    today.MarkSubmitted(today.Add(OrderLine(Order(7), user, {})));
    first.reset();
    EXPECT_TRUE(
        WaitFor([&] { return Cell("ListViewPreOrder", 0, 9).startsWith(QStringLiteral("结果未知")); }));
}

TEST_F(LaterTest, SaysWhatBecameOfPreparedOrders) {
    // The program had ended while the first order was being sent.
    trading::TPreOrderList before(QStringLiteral("未发出"), PreOrderFile(QStringLiteral("demo")));
    before.MarkSubmitted(before.Add(OrderLine(Order(1), QStringLiteral("demo"), {})));
    Open();
    EXPECT_EQ(Cell("ListViewPreOrder", 0, 9), QStringLiteral("结果未知，请核对委托"));
    EXPECT_EQ(SentOrders(), 0);
    EXPECT_TRUE(WaitFor([&] { return !messages_.isEmpty(); }));
    EXPECT_TRUE(messages_[0].contains(QStringLiteral("预备单 0")));
    Prepare(2);
    server_.SetAnswer(OpOrder, QStringLiteral("资金不足"));
    Press(u"全部发出");
    ASSERT_TRUE(WaitFor([&] { return messages_.last().contains(QStringLiteral("有1张预埋单没有成功")); }));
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
