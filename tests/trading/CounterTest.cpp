// Tests of requests to a counter that does everything wrong that a counter can do.

#include <QElapsedTimer>
#include <QScopeGuard>

#include "dialogs/Application.h"
#include "platform/Gbk.h"
#include "trading/AnswerTable.h"
#include "trading/CounterOffice.h"
#include "trading/OpenMarket.h"
#include "trading/OrderLedger.h"

#include <thread>

using namespace trading;
using standin::TFault;

namespace {

const QString Code = QStringLiteral("CU03"), Price = QStringLiteral("50000"), Demo = QStringLiteral("demo");
constexpr EBuySell Buying = EBuySell::Buy;
constexpr EOpenClose Opening = EOpenClose::Open;

class CounterTest : public TCounterOffice {
protected:
    CounterTest() {
        Session.Hub().RegisterCallback(ECounterType(GetParam()), &Owner, [this](const TCounterEvent& event) {
            if (event.Cap == QStringLiteral("HB")) Reports += event.ResultStr;
        });
    }

    TCommon& Account(int index = 0) { return *Session.Accounts()[index].Common; }
    TTradeAnswer Buy(int quantity = 5) {
        return Account().PlaceOrder(Code, quantity, Price, Buying, Opening);
    }

    QObject Owner;
    QStringList Reports;
};

INSTANTIATE_TEST_SUITE_P(Types, CounterTest, testing::Values(0, 1, 2));

}  // namespace

TEST(OperationsTest, ARefusedQueryIsNoEmptyList) {
    EXPECT_FALSE(IsGoodAnswer(EOperation::QueryEntrusts, QStringLiteral("查询失败|请重新登录|")));
    for (const char* refusal :
         {"委托不成功：系统忙", "撤单未成功", "没有成功", "未能成功", "撤单失败：上一笔撤单成功后才能再撤"})
        for (const auto operation : {EOperation::Login, EOperation::PlaceOrder, EOperation::CancelOrder})
            EXPECT_FALSE(IsGoodAnswer(operation, QString::fromUtf8(refusal))) << refusal;
    EXPECT_TRUE(IsGoodAnswer(EOperation::QueryEntrusts, QStringLiteral("成功|状态;委托号|废单;失败1")));
    const std::pair<const char16_t*, bool> cases[]{
        {u"成功|状态;委托号|", true},
        {u"0|状态;委托号|废单;没有权限", true},
        {u"查询成功|", true},
        {u"没有持仓记录。", true},
        {u"暂无数据", true},
        {u"该客户没有当日委托", true},
        {u"系统忙，请稍候再试", false},
        {u"系统忙，没有查询数据", false},
        {u"没有权限", false},
        {u"没有权限|请联系客服|", false},
        {u"查询成功|2|GP01;买入|GP02;卖出|", true},
        {u"0|0|", true},
        {u"无法查询持仓", false},
        {u"错误|状态;委托号|", false},
        {u"请重新登录", false},
        {u"", false},
    };
    for (const auto& [answer, isList] : cases)
        EXPECT_EQ(IsList(QString::fromUtf16(answer)), isList) << QString::fromUtf16(answer).toStdString();
    const TAnswerTable counted = ParseAnswerTable(QStringLiteral("查询成功|2|GP01;买入|GP02;卖出|"));
    EXPECT_TRUE(counted.Titles.isEmpty());
    EXPECT_EQ(counted.Rows.size(), 2u);
}

TEST_P(CounterTest, EveryOperationIsUnderstood) {
    EXPECT_FALSE(Login(Demo, QStringLiteral("wrong")));
    ASSERT_TRUE(Login(Demo));
    EXPECT_TRUE(Session.TradeCodes().contains(Code));
    const int group = FindProductGroup(Session.CodeGroups(), Code);
    ASSERT_GE(group, 0);
    EXPECT_TRUE(GetGroupCodes(Session.CodeGroups()[group], Session.TradeCodes()).contains(Code));

    TCommon& account = Account();
    const QString orderNo = ExtractOrderNo(account.GetType(), Buy().Text);
    ASSERT_TRUE(Counter.Deal(orderNo.toInt(), 2, 49990));
    const std::optional<standin::TCounterOrder> order = Counter.FindOrder(orderNo.toInt());
    ASSERT_TRUE(order);
    EXPECT_EQ(order->Code, Code);
    EXPECT_EQ(order->Quantity, 5);
    EXPECT_EQ(order->Price, 50000);
    EXPECT_EQ(ParseAnswerTable(account.QueryEntrusts().Text).Rows.size(), 1u);
    EXPECT_EQ(ParseAnswerTable(account.QueryHoldings().Text).Rows.at(0).at(4), QStringLiteral("2"));
    EXPECT_TRUE(account.CancelOrder(QStringLiteral("A"), Buying, Opening, orderNo).Ok);
    EXPECT_EQ(Counter.FindOrder(orderNo.toInt())->State, 'b');
    EXPECT_TRUE(account.QueryMaxAmount(Code, Price, EBuySell::Sell, EOpenClose::Close)
                    .Text.startsWith(QStringLiteral("2;")));
    EXPECT_GT(account.QueryMaxAmount(Code, Price, Buying, Opening).Text.toInt(), 2);
    for (const TTradeAnswer& answer :
         {account.QueryTodayDeals(), account.QueryFunds(),
          account.QueryHistoryDeals(20200101, 20991231, 100, {}), account.GetBill(20200101, 20991231)}) {
        EXPECT_TRUE(answer.Ok) << answer.Text.toStdString();
        EXPECT_FALSE(answer.Text.contains(QStringLiteral("失败"))) << answer.Text.toStdString();
    }
    EXPECT_TRUE(account.ChangePassword(QStringLiteral("new")).Ok);
    EXPECT_FALSE(Buy().Ok && GetParam() != 1);  // still uses the old password
}

TEST_P(CounterTest, AFailedLoginLeavesNoConnectionForReports) {
    Counter.SetAnswer(16, QStringLiteral("失败"));
    EXPECT_FALSE(Login(Demo));
    EXPECT_FALSE(WaitFor([this] { return Counter.PushServer().GetConnectionCount() > 0; }, 200));
    EXPECT_TRUE(Login(Demo));
    WaitForPush();
}

TEST_P(CounterTest, AnOrderGoesOutOnceAndItsFateIsTold) {
    ASSERT_TRUE(Login(Demo));
    const struct {
        TFault Fault;
        EFate Fate;
    } cases[] = {
        {{TFault::EKind::Close}, EFate::Unknown},
        {{TFault::EKind::Cut, 12}, EFate::Unknown},
        {{TFault::EKind::OneByOne, 1}, EFate::Answered},
    };
    int orders = 0;
    for (const auto& [fault, fate] : cases) {
        Counter.TradeServer().SetFault(fault, "1|CU03", 1);
        const TTradeAnswer answer = Buy();
        EXPECT_EQ(answer.Fate, fate);
        EXPECT_EQ(answer.Ok, fate == EFate::Answered);
        EXPECT_EQ(Requests("1|"), ++orders);
    }
    Counter.TradeServer().Refuse(true);
    EXPECT_EQ(Buy().Fate, EFate::NotSent);
    Counter.TradeServer().Refuse(false);

    // Orders that can't be written as a request line aren't sent at all.
    EXPECT_EQ(Buy(65537).Fate, EFate::NotSent);
    EXPECT_EQ(Buy(-1).Fate, EFate::NotSent);
    EXPECT_EQ(Account().PlaceOrder(QStringLiteral("CU03|9"), 1, Price, Buying, Opening).Fate, EFate::NotSent);
    EXPECT_EQ(Account().PlaceOrder(Code, 1, QStringLiteral("1\r\n1|CU04"), Buying, Opening).Fate,
              EFate::NotSent);
    EXPECT_EQ(Requests("1|"), orders);
}

TEST_P(CounterTest, APasswordChangeWithoutAnAnswerDoesNotLockTheAccountOut) {
    ASSERT_TRUE(Login(Demo));
    Counter.TradeServer().SetFault({TFault::EKind::Close}, "5|2|", 1);
    EXPECT_TRUE(Session.ChangePassword(0, Demo, QStringLiteral("new")).Ok);
    EXPECT_TRUE(Buy().Ok);
    EXPECT_TRUE(Account().QueryHoldings().Ok);
}

TEST_P(CounterTest, APasswordChangedElsewhereIsToldAndRenewedByALogin) {
    ASSERT_TRUE(Login(Demo));
    QStringList lost, renewed;
    QObject::connect(&Session, &TTradeSession::LoginLost, [&](const QString& name) { lost += name; });
    QObject::connect(&Session, &TTradeSession::AccountRenewed, [&](const QString& name) { renewed += name; });
    const std::shared_ptr<TCommon> held = Session.Accounts()[0].Common;
    TCommon elsewhere(*held);
    ASSERT_TRUE(elsewhere.ChangePassword(QStringLiteral("new")).Ok);

    EXPECT_FALSE(Buy().Ok);
    EXPECT_FALSE(Buy().Ok);
    ASSERT_TRUE(WaitFor([&] { return !lost.isEmpty(); }));
    const auto sent = Counter.TradeServer().GetRequests().size();
    for (const TTradeAnswer& answer :
         {held->QueryEntrusts(), held->QueryHoldings(), held->GetBill(20200101, 20991231),
          held->QueryMaxAmount(Code, Price, Buying, Opening)})
        EXPECT_TRUE(IsPasswordRefused(answer.Text)) << answer.Text.toStdString();
    EXPECT_EQ(Counter.TradeServer().GetRequests().size(), sent) << "counters lock accounts for that";
    EXPECT_FALSE(Login(Demo, QStringLiteral("wrong")));
    EXPECT_TRUE(renewed.isEmpty());
    ASSERT_TRUE(Login(Demo, QStringLiteral("new")));
    EXPECT_EQ(renewed, QStringList{Demo});
    EXPECT_EQ(Session.Accounts().size(), 1u);
    EXPECT_TRUE(held->PlaceOrder(Code, 5, Price, Buying, Opening).Ok);
    EXPECT_TRUE(held->QueryHoldings().Ok);
    EXPECT_EQ(lost, QStringList{Demo});
}

TEST_P(CounterTest, ACounterThatForgotTheLoginGetsAnotherOneByItself) {
    ASSERT_TRUE(Login(Demo));
    int lost = 0, renewed = 0;
    QObject::connect(&Session, &TTradeSession::LoginLost, [&] { ++lost; });
    QObject::connect(&Session, &TTradeSession::AccountRenewed, [&] { ++renewed; });
    Counter.SetAnswer(1, QStringLiteral("失败：请先登录"));
    EXPECT_FALSE(Buy().Ok);
    ASSERT_TRUE(WaitFor([&] { return renewed == 1; }));
    EXPECT_EQ(lost, 0);  // the user doesn't need to know
    EXPECT_FALSE(Session.Accounts()[0].IsLost);

    // The next time, the counter isn't ready yet.
    platform::SetClockAhead(3600 * 1000);
    const auto endClock = qScopeGuard([] { platform::SetClockAhead(0); });
    Counter.SetAnswer(0, QStringLiteral("登录失败：系统正在初始化"));
    Counter.SetAnswer(1, QStringLiteral("失败：请先登录"));
    EXPECT_FALSE(Buy().Ok);
    ASSERT_TRUE(WaitFor([&] { return renewed == 2; }));
    EXPECT_EQ(lost, 1);
}

TEST(OperationsTest, ALostLoginIsNoOtherRefusal) {
    for (const char16_t* const answer : {u"下单失败：非交易时间", u"失败：尚未开盘", u"下单失败,现在休市"})
        EXPECT_TRUE(IsRefusedForTime(QString::fromUtf16(answer)));
    EXPECT_FALSE(IsRefusedForTime(QStringLiteral("下单失败：可开仓数量不足")));
    const std::pair<const char16_t*, bool> cases[]{
        {u"失败：帐户或密码错误", true},     {u"请重新登录|", true},
        {u"下单失败：该用户没有登陆", true}, {u"转账失败：资金密码错误", false},
        {u"失败：银行密码不正确", false},    {u"转帐密码错误", false},
        {u"下单成功，委托号为7", false},     {u"成功|状态;备注|废单;没有登录", false},
    };
    for (const auto& [answer, isLost] : cases)
        EXPECT_EQ(IsLoginRefused(QString::fromUtf16(answer)), isLost)
            << QString::fromUtf16(answer).toStdString();
}

TEST_P(CounterTest, TwoAccountsHearEachReportOnceAlsoAfterABreak) {
    ASSERT_TRUE(Login(Demo));
    ASSERT_TRUE(Login(QStringLiteral("0012")));
    WaitForPush();
    Counter.PushText(QStringLiteral("100000a|1|first"));
    ASSERT_TRUE(WaitFor([&] { return !Reports.isEmpty(); }));
    Counter.PushServer().Send(platform::ToGbk(QStringLiteral("1半")));
    Counter.PushServer().DropConnections();
    bool back = false;
    QObject::connect(&Session.Hub(), &TCounterHub::Reconnected, [&] { back = true; });
    ASSERT_TRUE(WaitFor([&] { return back; }));
    WaitForPush();
    Counter.PushText(QStringLiteral("100000a|1|last"));
    ASSERT_TRUE(WaitFor([&] { return Reports.size() > 1; }));
    EXPECT_EQ(Reports, (QStringList{QStringLiteral("100000a|1|first"), QStringLiteral("100000a|1|last")}));
}

TEST_P(CounterTest, ADealBeforeTheAnswerWaitsForIt) {
    ASSERT_TRUE(Login(Demo));
    WaitForPush();
    Counter.SetDealFirst(true);
    Counter.SetScramble(true);
    const TTradeAnswer answer = Buy();
    EXPECT_TRUE(answer.Ok);
    EXPECT_TRUE(Reports.isEmpty());
    const TOpenMarket hours;
    TOrderLedger book(hours, [](TLedgerId, int) {});
    book.SetAccounts({Demo});
    const QDateTime now = QDateTime::currentDateTime();
    const TLedgerId order =
        book.Claim({ExtractOrderNo(Account().GetType(), answer.Text), Demo, Code, Buying, Opening, Price, 5},
                   0, TCounterHub::Now(), now);
    ASSERT_TRUE(WaitFor([&] { return Reports.size() == 2; }));
    for (const QString& line : Reports)
        for (const TOrderReport& report : ParseOrderReports(Account().GetType(), line))
            book.TakeReport(report, TCounterHub::Now(), now);
    EXPECT_EQ(book.Get(order).GetCells().value(TOrderList::State), QStringLiteral("已成"));
    EXPECT_EQ(book.Get(order).Dealt, 5);
}

TEST_P(CounterTest, AReportWaitsForTheOrdersUnderWayAndForNoOthers) {
    ASSERT_TRUE(Login(Demo));
    WaitForPush();
    Counter.SetDealFirst(true);
    const auto post = [&](std::function<void(const TTradeAnswer&)> done) {
        Session.Hub().Post(
            Account().GetType(),
            [account = Account()] { return account.PlaceOrder(Code, 5, Price, Buying, Opening); },
            std::move(done));
    };
    QStringList events;
    Session.Hub().RegisterCallback(Account().GetType(), &Owner, [&](const TCounterEvent& event) {
        for (const TOrderReport& report : ParseOrderReports(Account().GetType(), event.ResultStr))
            if (event.Cap == QStringLiteral("HB") && !events.contains(report.OrderNo))
                events += report.OrderNo;
    });
    QString known;
    post([&](const TTradeAnswer& answer) { known = answer.OrderNos.value(0); });
    ASSERT_TRUE(WaitFor([&] { return events.size() == 1; }));
    EXPECT_EQ(events[0], known);

    // The answer to the second order is delayed. Quotes and reports on the first order still arrive, but a
    // report on an unknown order has to wait.
    events.clear();
    Counter.SetDealFirst(false);
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 1500}, "1|CU03", 1);
    bool answered = false;
    std::thread([&] { post([&](const TTradeAnswer&) { answered = true; }); }).join();
    ASSERT_TRUE(WaitFor([&] { return Session.Hub().RequestsUnderWay() == 1 && Requests("1|") == 2; }));
    const QString report = GetParam() == 0 ? QStringLiteral("100000a|%1|demo|CU03|1|1|1|5|0|0|1|||0|")
                                           : QStringLiteral("1WTH:%1,[下单成功],CU03,买入,开仓,KHH:demo,|");
    Counter.PushText(report.arg(9999));
    Counter.PushText(report.arg(known));
    ASSERT_TRUE(WaitFor([&] { return events.contains(known); }));
    EXPECT_EQ(events.size(), 1);
    post({});  // a later request delays nothing
    ASSERT_TRUE(WaitFor([&] { return events.contains(QStringLiteral("9999")); }));
    EXPECT_TRUE(answered);
}

TEST_P(CounterTest, AnOrderThatFailsInHereIsToldAndHoldsNothingUp) {
    ASSERT_TRUE(Login(Demo));
    TTradeAnswer answer;
    Session.Hub().Post(
        Account().GetType(), []() -> TTradeAnswer { throw std::bad_alloc(); },
        [&](const TTradeAnswer& given) {
            answer = given;
            throw std::runtime_error("the receiver fails too");
        });
    EXPECT_TRUE(WaitFor([&] { return Session.Hub().RequestsUnderWay() == 0; }));
    EXPECT_EQ(answer.Fate, EFate::Unknown);
    EXPECT_FALSE(answer.Ok);
    static_cast<dialogs::TApplication*>(qApp)->Errors = {};
}

TEST_P(CounterTest, AQuestionCanBeGivenUpAndAnOrderNever) {
    ASSERT_TRUE(Login(Demo));
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 1500});
    const auto timeOf = [&](auto request) {
        std::atomic<bool> hasEnded = false;
        QElapsedTimer time;
        time.start();
        const auto before = Counter.TradeServer().GetRequests().size();
        platform::TBackgroundTask task = platform::RunInBackground(
            &Owner,
            [&, account = Account()](const platform::TCancelFlag&) {
                request(account);
                hasEnded = true;
                return 0;
            },
            [](int) {});
        EXPECT_TRUE(WaitFor([&] { return Counter.TradeServer().GetRequests().size() > before; }));
        task.Cancel();
        EXPECT_TRUE(WaitFor([&] { return hasEnded.load(); }));
        return time.elapsed();
    };
    EXPECT_GE(timeOf([](const TCommon& account) { account.PlaceOrder(Code, 5, Price, Buying, Opening); }),
              1500);
    EXPECT_LT(timeOf([](const TCommon& account) { account.QueryFunds(); }), 1500);
}

TEST(PushLineSplitterTest, CutsPlainAndScrambledLines) {
    const auto split = PushLineSplitter(ECounterType::Two);
    // The scrambled text of 卖出 contains a line feed.
    const QByteArray scrambled = ScrambleWireText(platform::ToGbk(QStringLiteral("1卖出")));
    ASSERT_TRUE(scrambled.contains('\n'));
    QByteArray received = "0a\n0b\r\n" + scrambled + "\r\n1half";
    QByteArrayList lines;
    EXPECT_TRUE(split(received, 0, lines));
    EXPECT_EQ(lines, (QByteArrayList{"0a", "0b", scrambled}));
    EXPECT_EQ(ReadPushLine(ECounterType::Two, scrambled)->ResultStr, QStringLiteral("1卖出"));
    EXPECT_TRUE(split(received, 250, lines));
    EXPECT_EQ(lines.last(), "1half");

    received = "1half";
    lines.clear();
    EXPECT_TRUE(PushLineSplitter(ECounterType::One)(received, 250, lines));
    EXPECT_FALSE(PushLineSplitter(ECounterType::One)(received, 5000, lines));
    EXPECT_TRUE(lines.isEmpty());
    EXPECT_FALSE(ReadPushLine(ECounterType::One, " 1234 "));
    EXPECT_TRUE(ReadPushLine(ECounterType::One, " 12345 "));
}
