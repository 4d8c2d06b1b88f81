// Tests of automatic trading, from the quote to the counter and back, with everything that a counter can do
// wrong.

#include <QScopeGuard>

#include "datacenter/MarketData.h"
#include "foundation/Times.h"
#include "support/LiveCenter.h"
#include "trading/auto/DataReceive.h"
#include "trading/CounterOffice.h"

using namespace trading;
using standin::TFault;

namespace {

const QString Demo = QStringLiteral("demo"), Second = QStringLiteral("0012"),
              TradeCode = QStringLiteral("CU03");

class AutoCounterTest : public TCounterOffice {
protected:
    AutoCounterTest() {
        market_.Services().Tables.SetTable(datacenter::EServerKind::Futures,
                                           Market.CodeTableFile(datacenter::EServerKind::Futures));
        Receive = std::make_unique<TDataReceive>(Session, services_);
        QObject::connect(Receive.get(), &TDataReceive::Warned,
                         [this](const QString& text) { Warnings += text; });
        for (const QString& user : {Demo, Second})
            EXPECT_TRUE(Login(user));
        Code = FindQuoteCodeOfTradeCode(services_.Codes, TradeCode);
        Quote(50000);
        // Waits for the first lists, so that changes in later ones can be recognised.
        EXPECT_TRUE(WaitFor([this] { return Requests("11|") >= 2 && !Receive->IsAsking(); }));
        WaitForPush();
    }

    void Quote(int bid, const QString& tradeCode = TradeCode) {
        const datacenter::TQuoteCode code = FindQuoteCodeOfTradeCode(services_.Codes, tradeCode);
        datacenter::TQuoteRecord& record =
            *services_.Prices.GetRecordByIndex(services_.Tables.Find(code)->GlobalIndex);
        record.State = MarketState;
        record.Volume += bid != record.Last;
        record.Bid[0] = {bid, 10};
        record.Ask[0] = {bid + 10, 10};
        record.Last = bid;
        record.LimitDown = 45000;
        record.LimitUp = 55000;
        datacenter::TDailyHQ change;
        change.Code = code;
        Receive->OnRealHQ(change);
    }
    TAutoOrderRecord Leg(const QString& account = Demo, const QString& code = TradeCode) {
        TAutoOrderRecord leg;
        leg.Account = account;
        leg.QuoteCode = FindQuoteCodeOfTradeCode(services_.Codes, code);
        leg.TradeCode = code;
        leg.BuySell = EBuySell::Buy;
        leg.Amount = 5;
        return leg;
    }
    /// Buys five lots with a stop at 49000, and waits for the counter's answer.
    TTradeAnswer Buy(const QString& account = Demo) {
        TAutoEntry entry{EAutoKind::Order, {Leg(account)}, {.IsStop = true, .StopPrice = 49000}};
        entry.Price.Price = 50010;
        std::optional<TTradeAnswer> answer;
        EXPECT_FALSE(Receive->Arm(entry, [&](const TTradeAnswer& given) { answer = given; }));
        EXPECT_TRUE(WaitFor([&] { return answer.has_value(); }, 15000));
        return answer.value_or(TTradeAnswer());
    }
    int First() const { return 10000 * (GetParam() + 1) + 1; }
    std::vector<TAutoOrderRecord> Held() {
        return Receive->Tables().GetRows(EAutoKind::Order, EAutoTable::Held, Receive->Now());
    }
    int HeldQuantity() { return Held().empty() ? 0 : Held()[0].Filled; }

    datacenter::TMarketData market_;
    TLiveCenter Center;
    datacenter::TMarketServices services_{market_.Services().Tables, market_.Services().Markets,
                                          market_.Services().Codes, market_.Services().Prices, Center};
    std::unique_ptr<TDataReceive> Receive;
    datacenter::TQuoteCode Code{2, QStringLiteral("?")};
    QStringList Warnings;
    quint8 MarketState = 1;
};

INSTANTIATE_TEST_SUITE_P(Types, AutoCounterTest, testing::Values(0, 1, 2));

}  // namespace

TEST_P(AutoCounterTest, AStopClosesThePositionOnceOnItsOwnAccount) {
    Counter.SetDealFirst(true);  // the deal is reported before the order is answered
    ASSERT_TRUE(Buy().Ok);
    ASSERT_TRUE(WaitFor([&] { return HeldQuantity() == 5; }));
    EXPECT_TRUE(Receive->GetEndWarning().contains(QStringLiteral("1笔")));
    Center.Live = false;
    Quote(48000);
    Center.Live = true;
    for (const quint8 closed : {2, 3}) {
        MarketState = closed;
        Quote(48000);
    }
    MarketState = 1;
    Quote(48000);  // the first quote of the session still has the price from before the break
    Quote(0);
    Quote(49001);
    ASSERT_TRUE(WaitFor([&] { return Receive->GetPrices(Code).IsLive(); }));
    EXPECT_EQ(Counter.GetOrderCount(), 1);

    // If the price doesn't change, the one from the break counts after a while.
    MarketState = 3;
    Quote(48990);
    MarketState = 1;
    Quote(48990);
    EXPECT_FALSE(Receive->GetPrices(Code).IsLive());
    const auto endClock = qScopeGuard([] { platform::SetClockAhead(0); });
    platform::SetClockAhead(5000);
    Receive->OnQuotesUpdated();
    Quote(48980);
    ASSERT_TRUE(WaitFor([&] { return Held().empty(); }));
    ASSERT_EQ(Counter.GetOrderCount(), 2);
    const auto closing = Counter.FindOrder(First() + 1);
    EXPECT_EQ(closing->User, Demo);  // not the account that has logged in last
    EXPECT_EQ(closing->Price, 48990);
    EXPECT_EQ(closing->Dealt, 5);
    ASSERT_TRUE(WaitFor([&] { return !Warnings.isEmpty(); }));
    EXPECT_TRUE(Warnings.size() == 1 && Warnings[0].contains(QStringLiteral("到达止损价")));
    EXPECT_EQ(Receive->GetEndWarning(), QString());
}

TEST_P(AutoCounterTest, WhatHasPiledUpInAHoldUpOrdersNothing) {
    Counter.SetDealFirst(true);
    const QString other = QStringLiteral("CU04");
    Quote(50000, other);
    ASSERT_TRUE(Buy().Ok);
    ASSERT_TRUE(WaitFor([&] { return HeldQuantity() == 5; }));
    TAutoEntry trigger{EAutoKind::Trigger, {Leg(Second)}};
    trigger.Trigger.Kind = ETriggerKind::BuyLow;
    trigger.Trigger.TriggerPrice = 49000;
    TAutoEntry spread{EAutoKind::Spread, {Leg(Demo, other), Leg()}};
    spread.Spread = {ESpreadKind::Bull, 1500, 3000, 0, 0};
    EXPECT_FALSE(Receive->Arm(trigger));
    EXPECT_FALSE(Receive->Arm(spread));
    EXPECT_EQ(Receive->Rules().Add({Demo}, {}, Code, TradeCode, ERuleKind::BuyBelow, QStringLiteral("49000")),
              QString());

    Center.Current = false;
    Quote(48000);
    Receive->OnQuotesUpdated();
    Quote(49500);
    Center.Current = true;
    Receive->OnQuotesUpdated();
    EXPECT_EQ(Requests("1|"), 1);
    Quote(48000);
    EXPECT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 6; })) << Counter.GetOrderCount();
}

TEST_P(AutoCounterTest, AnOpeningWithoutAnAnswerIsFoundAndWatched) {
    Counter.TradeServer().SetFault({TFault::EKind::Cut, 3}, "1|CU03", 1);
    EXPECT_EQ(Buy().Fate, EFate::Unknown);
    ASSERT_TRUE(Counter.Deal(First(), 5, 50000));
    ASSERT_TRUE(WaitFor([&] { return HeldQuantity() == 5; }));
    Quote(48990);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 2; }));
}

TEST_P(AutoCounterTest, ADealMissedInABreakStillGetsItsStop) {
    ASSERT_TRUE(Buy().Ok);
    Counter.PushServer().Refuse(true);
    Counter.PushServer().DropConnections();
    ASSERT_TRUE(WaitFor([&] { return Counter.PushServer().GetConnectionCount() == 0; }));
    ASSERT_TRUE(Counter.Deal(First(), 3, 50000));
    Counter.PushServer().Refuse(false);
    ASSERT_TRUE(WaitFor([&] { return HeldQuantity() == 3; }));
    Quote(48990);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 2; }));
    EXPECT_EQ(Counter.FindOrder(First() + 1)->Quantity, 3);
}

TEST_P(AutoCounterTest, WhatIsArmedOutlivesNightsAndAWeekend) {
    // The same time of day on a Thursday and on later days.
    int days = 7 + Qt::Thursday - Receive->Now().date().dayOfWeek();
    foundation::SetPcClock([&days] {
        return foundation::ToSec1900(QDateTime::currentDateTime()) +
               quint32(days) * foundation::SecondsPerDay;
    });
    const auto endClock = qScopeGuard([] { foundation::SetPcClock({}); });
    const QString other = QStringLiteral("CU04");
    Quote(49000, other);
    Counter.SetDealFirst(true);
    ASSERT_TRUE(Buy().Ok);
    ASSERT_TRUE(WaitFor([&] { return HeldQuantity() == 5; }));
    TAutoEntry trigger{EAutoKind::Trigger, {Leg()}};
    trigger.Trigger.Kind = ETriggerKind::BuyLow;
    trigger.Trigger.TriggerPrice = 49500;
    TAutoEntry spread{EAutoKind::Spread, {Leg(), Leg(Demo, other)}};
    spread.Spread = {ESpreadKind::Bull, 2000, 3000, 0, 0};
    EXPECT_FALSE(Receive->Arm(trigger));
    EXPECT_FALSE(Receive->Arm(spread));

    // Lets nights pass: the market closes, both servers are disconnected, the order numbers start again, and
    // the first quotes follow the change of state.
    const auto sleep = [&](int nights, int bid) {
        EXPECT_TRUE(WaitFor([&] { return Session.Hub().RequestsUnderWay() == 0 && !Receive->IsAsking(); }));
        MarketState = 3;
        Quote(50000);
        Center.Live = false;
        for (standin::TFaultyServer* server : {&Counter.PushServer(), &Counter.TradeServer()}) {
            server->Refuse(true);
            server->DropConnections();
        }
        Counter.EndDay();
        days += nights;
        EXPECT_TRUE(WaitFor([this] { return Counter.PushServer().GetConnectionCount() == 0; }));
        for (standin::TFaultyServer* server : {&Counter.PushServer(), &Counter.TradeServer()})
            server->Refuse(false);
        Center.Live = true;
        Quote(50000);
        MarketState = 1;
        Quote(bid);
    };
    sleep(1, 49500);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 1; }));
    EXPECT_EQ(Counter.FindOrder(First())->OpenClose, 1);  // the trigger

    sleep(3, 51000);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 2; }));
    EXPECT_EQ(Counter.FindOrder(First() + 1)->Code, other);  // the spread

    sleep(1, 48000);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 1; }));
    EXPECT_EQ(Counter.FindOrder(First())->OpenClose, 2);  // the stop
    EXPECT_EQ(Counter.FindOrder(First())->Quantity, 5);
}

TEST_P(AutoCounterTest, ListsAreAskedForInTheLastMinuteBeforeTheOpening) {
    ASSERT_TRUE(Buy().Ok);
    // The lists are also loaded when the market opens.
    ASSERT_TRUE(WaitFor([this] { return Requests("11|") >= 4 && !Receive->IsAsking(); }));
    MarketState = 3;
    Quote(50000);
    const int before = Requests("11|");
    market_.Services().Markets.SetDocument(Market.MarketListFile());
    const QDateTime opening(QDate(2026, 1, 8), QTime(8, 59), Qt::UTC);
    foundation::SetPcClock([now = foundation::ToSec1900(opening) + foundation::PcNow() -
                                  foundation::BeijingNow()] { return now; });
    platform::SetClockAhead(30000);
    const auto endClock = qScopeGuard([] {
        foundation::SetPcClock({});
        platform::SetClockAhead(0);
    });
    EXPECT_TRUE(WaitFor([&] { return Requests("11|") > before; }));
}

TEST_P(AutoCounterTest, AListThatHangsHoldsUpNoReport) {
    QObject owner;
    int reports = 0;
    Session.Hub().RegisterCallback(Session.Type(), &owner,
                                   [&](const TCounterEvent& event) { reports += event.Cap == u"HB"; });
    Counter.TradeServer().SetFault({TFault::EKind::Delay, 3000}, "11|", 1);
    Q_EMIT Session.Hub().Reconnected(Session.Type());
    ASSERT_TRUE(WaitFor([this] { return Receive->IsAsking(); }));
    EXPECT_EQ(Session.Hub().RequestsUnderWay(), 0) << "the end question would speak of orders";
    Counter.PushText(GetParam() == 0 ? QStringLiteral("100000a|9999|demo|CU03|1|1|1|5|0|0|1|||0|")
                                     : QStringLiteral("1WTH:9999,[下单成功],CU03,买入,开仓,KHH:demo,|"));
    ASSERT_TRUE(WaitFor([&] { return reports > 0; }));
    EXPECT_TRUE(Receive->IsAsking());
}

TEST_P(AutoCounterTest, AClosingOrderThatFailsIsToldAndNeverDoubled) {
    const struct {
        std::function<void()> Break;
        int Requests;  // the number of requests for closing orders
    } cases[] = {
        {[this] { Counter.TradeServer().SetFault({TFault::EKind::Close}, "1|CU03", 1); }, 1},
        {[this] {
             Counter.TradeServer().SetFault({TFault::EKind::Cut, 12}, "1|CU03", 1);
         },
         1},
        {[this] { Counter.SetAnswer(1, QStringLiteral("下单失败：持仓不足")); }, 1},
        {[this] { Counter.TradeServer().Refuse(true); }, 0},
    };
    for (const auto& [fail, requests] : cases) {
        Quote(50000);
        ASSERT_TRUE(Buy().Ok);
        ASSERT_TRUE(Counter.Deal(First() + Counter.GetOrderCount() - 1, 5, 50000));
        const size_t held = Held().size();
        ASSERT_TRUE(WaitFor([&] { return Held().size() == held + 1; }));
        const int before = Requests("1|CU03");
        Warnings.clear();
        fail();
        Quote(48990);
        ASSERT_TRUE(WaitFor([&] { return !Warnings.isEmpty(); }));
        for (int i = 0; i < 20; ++i)
            Quote(48980 - i);
        QCoreApplication::processEvents();
        EXPECT_EQ(Requests("1|CU03"), before + requests);
    }
    // Only an order that never left the program is sent again, after some seconds.
    const int before = Requests("1|CU03");
    Counter.TradeServer().Refuse(false);
    platform::SetClockAhead(5000);
    const auto endClock = qScopeGuard([] { platform::SetClockAhead(0); });
    ASSERT_TRUE(WaitFor([&] { return Requests("1|CU03") > before; }));  // even without a price change
    ASSERT_TRUE(WaitFor([&] { return Session.Hub().RequestsUnderWay() == 0; }));
    Quote(48800);
    EXPECT_EQ(Requests("1|CU03"), before + 1);
}

TEST_P(AutoCounterTest, AStopOutlivesRefusalsThatPass) {
    Counter.SetDealFirst(true);
    ASSERT_TRUE(Buy().Ok);
    ASSERT_TRUE(WaitFor([&] { return HeldQuantity() == 5; }));
    const auto endClock = qScopeGuard([] { platform::SetClockAhead(0); });
    Counter.SetAnswer(1, QStringLiteral("失败：非交易时间"));  // the counter's clock is slow
    Quote(48990);
    ASSERT_TRUE(WaitFor([&] { return Requests("1|CU03") == 2 && Session.Hub().RequestsUnderWay() == 0; }));
    Counter.SetAnswer(0, QStringLiteral("失败：帐户或密码错误"));
    Counter.SetAnswer(1, QStringLiteral("失败：请先登录"));
    platform::SetClockAhead(5000);
    ASSERT_TRUE(WaitFor([&] { return !Warnings.filter(QStringLiteral("登录已经失效")).isEmpty(); }));
    EXPECT_TRUE(Login(Demo));
    platform::SetClockAhead(10000);
    ASSERT_TRUE(WaitFor([&] { return Held().empty(); }));
    EXPECT_EQ(Counter.GetOrderCount(), 2);
}

TEST_P(AutoCounterTest, AStopOutlivesAChangeOfPassword) {
    Counter.SetDealFirst(true);
    ASSERT_TRUE(Buy().Ok);
    ASSERT_TRUE(WaitFor([&] { return HeldQuantity() == 5; }));
    // Another request uses the old password, both before the answer and after it.
    const TCommon old(*Session.Accounts()[0].Common);
    Session.Hub().SetWait([this](const TTradeRequest& request) {
        const TTradeAnswer answer = request();
        Q_EMIT Session.Hub().Reconnected(Session.Type());
        EXPECT_TRUE(WaitFor([this] { return Session.Accounts()[0].IsLost; }));
        return answer;
    });
    EXPECT_TRUE(Session.ChangePassword(0, Demo, QStringLiteral("new")).Ok);
    Session.Hub().SetWait({});
    EXPECT_FALSE(old.GetCodeList().Ok);
    QCoreApplication::processEvents();
    Quote(48990);
    ASSERT_TRUE(WaitFor([&] { return Held().empty(); }));
    EXPECT_EQ(Counter.GetOrderCount(), 2);
}

TEST_P(AutoCounterTest, WhatTheUserClosesByHandIsTakenOff) {
    ASSERT_TRUE(Buy().Ok);
    ASSERT_TRUE(Buy(Second).Ok);
    for (const int order : {First(), First() + 1})
        ASSERT_TRUE(Counter.Deal(order, 5, 50000));
    ASSERT_TRUE(WaitFor([&] { return Held().size() == 2; }));
    const TTradeAnswer answer = Session.Accounts()[0].Common->PlaceOrder(
        TradeCode, 5, QStringLiteral("50000"), EBuySell::Sell, EOpenClose::Close);
    ASSERT_TRUE(Counter.Deal(answer.OrderNos.value(0).toInt(), 5, 50000));
    ASSERT_TRUE(WaitFor([&] { return Held().size() == 1; }));
    EXPECT_EQ(Held()[0].Account, Second);
}

TEST_P(AutoCounterTest, TriggersSpreadsAndRulesSendTheirOrders) {
    Counter.SetDealFirst(true);
    const QString other = QStringLiteral("CU04");
    TAutoEntry trigger{EAutoKind::Trigger, {Leg(Second)}};
    trigger.Trigger.Kind = ETriggerKind::BuyLow;
    trigger.Trigger.TriggerPrice = 49500;
    TAutoEntry spread{EAutoKind::Spread, {Leg(), Leg(Second, other)}};
    spread.Spread = {ESpreadKind::Bull, 100, 200, 0, 0};
    EXPECT_FALSE(Receive->Arm(trigger));
    EXPECT_FALSE(Receive->Arm(spread));
    EXPECT_EQ(Receive->Rules().Add({Demo}, {}, FindQuoteCodeOfTradeCode(services_.Codes, other), other,
                                   ERuleKind::BuyBelow, QStringLiteral("49000")),
              QString());
    Quote(50000);
    ASSERT_TRUE(WaitFor([&] { return Receive->GetCodes().size() == 2; }));
    EXPECT_TRUE(Receive->GetEndWarning().contains(QStringLiteral("触发单1笔、套利1组")));

    Quote(49500);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 1; }));
    EXPECT_EQ(Counter.FindOrder(First())->User, Second);
    Quote(49400, other);  // the spread's value is 100 now
    ASSERT_TRUE(WaitFor([&] {
        return Receive->Tables().GetRows(EAutoKind::Spread, EAutoTable::Held, Receive->Now()).size() == 2;
    }));
    Quote(49600);
    ASSERT_TRUE(WaitFor([&] {
        return Receive->Tables().GetRows(EAutoKind::Spread, EAutoTable::Closed, Receive->Now()).size() == 2;
    }));
    EXPECT_EQ(Counter.GetOrderCount(), 5);
    EXPECT_EQ(Counter.FindOrder(First() + 2)->User, Second);
    EXPECT_EQ(Counter.FindOrder(First() + 2)->BuySell, 2);
    Quote(48900, other);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() >= 6; }));
    ASSERT_TRUE(
        WaitFor([&] { return Warnings.size() >= 5; }));  // a note for each order, but none for the rule's
    EXPECT_TRUE(Warnings[0].startsWith(QStringLiteral("触发单：帐户%1 CU03 买入开仓5手").arg(Second)));
    EXPECT_EQ(Warnings.filter(QStringLiteral("套利宝：")).size(), 4);
}

TEST_P(AutoCounterTest, ASpreadsOnlyLegStandsInTheWarningBeforeTheEnd) {
    const QString other = QStringLiteral("CU04");
    TAutoEntry spread{EAutoKind::Spread, {Leg(), Leg(Second, other)}};
    spread.Spread = {ESpreadKind::Bull, 100, 200, 0, 0};
    EXPECT_FALSE(Receive->Arm(spread));
    Quote(50000);
    Quote(49900, other);
    ASSERT_TRUE(WaitFor([&] { return Counter.GetOrderCount() == 2; }));
    ASSERT_TRUE(WaitFor([&] { return Counter.Deal(First(), 1, 50000); }));
    EXPECT_TRUE(WaitFor([&] { return Receive->GetEndWarning().contains(QStringLiteral("持仓1手")); }));
}

TEST_P(AutoCounterTest, AClosingTriggersOrderStandsInTheWarningBeforeTheEnd) {
    ASSERT_TRUE(Buy().Ok);
    ASSERT_TRUE(Counter.Deal(First(), 5, 50000));
    ASSERT_TRUE(WaitFor([&] { return HeldQuantity() == 5; }));
    Session.Accounts()[0].Common->PlaceOrder(TradeCode, 2, QStringLiteral("54000"), EBuySell::Sell,
                                             EOpenClose::Close);
    const int before = Requests("11|");
    Q_EMIT Session.Hub().Reconnected(Session.Type());
    ASSERT_TRUE(WaitFor([&] { return Requests("11|") >= before + 2 && !Receive->IsAsking(); }));
    TAutoEntry trigger{EAutoKind::Trigger, {Leg()}};
    trigger.Legs[0].BuySell = EBuySell::Sell;
    trigger.Legs[0].OpenClose = EOpenClose::Close;
    trigger.Trigger.Kind = ETriggerKind::SellLow;
    trigger.Trigger.TriggerPrice = 49500;
    EXPECT_FALSE(Receive->Arm(trigger));
    Quote(49500);
    ASSERT_TRUE(WaitFor([&] { return !Warnings.filter(QStringLiteral("原来是5手")).isEmpty(); }));
    EXPECT_TRUE(Receive->GetEndWarning().contains(QStringLiteral("没有成交的委托仍然有效")));
}

TEST_P(AutoCounterTest, WhatNobodyWatchesIsToldAtOnceAndWhenItIsWatchedAgain) {
    Counter.SetDealFirst(true);
    ASSERT_TRUE(Buy().Ok);
    ASSERT_TRUE(WaitFor([&] { return HeldQuantity() == 5; }));
    const auto endClock = qScopeGuard([] { platform::SetClockAhead(0); });
    Center.Live = false;
    Receive->OnQuotesUpdated();
    platform::SetClockAhead(2000);
    Receive->OnQuotesUpdated();
    ASSERT_TRUE(WaitFor([&] { return Warnings.size() == 1; }));
    EXPECT_TRUE(Warnings[0].contains(QStringLiteral("1笔正在监控的委托现在没有人看着")));
    Center.Live = true;
    Receive->OnQuotesUpdated();
    ASSERT_TRUE(WaitFor([&] { return Warnings.size() == 2; }));
    EXPECT_TRUE(Warnings[1].contains(QStringLiteral("重新监控")));

    // Servers that are switched off over the weekend count as lost when the market opens without them.
    const auto lookAt = [&](const QDateTime& time) {
        foundation::SetPcClock({});
        const quint32 shift = foundation::ToSec1900(time) - foundation::ToSec1900(Receive->Now());
        foundation::SetPcClock(
            [now = foundation::ToSec1900(QDateTime::currentDateTime()) + shift] { return now; });
        Receive->OnQuotesUpdated();
    };
    const auto endDays = qScopeGuard([] { foundation::SetPcClock({}); });
    MarketState = 3;
    Quote(50000);
    Center.Live = false;
    Receive->OnQuotesUpdated();
    platform::SetClockAhead(10000);
    lookAt(QDateTime(QDate(2026, 1, 3), QTime(10, 0), Qt::UTC));
    QCoreApplication::processEvents();
    EXPECT_EQ(Warnings.size(), 2);
    lookAt(QDateTime(QDate(2026, 1, 5), QTime(10, 0), Qt::UTC));
    ASSERT_TRUE(WaitFor([&] { return Warnings.size() == 3; }));
}

TEST_P(AutoCounterTest, WhatCannotWorkIsRefusedBeforeAnythingIsSent) {
    const TAutoOrderRecord leg = Leg();
    TAutoEntry good{EAutoKind::Order, {leg}, {.IsStop = true, .StopPrice = 49000}};
    good.Price.Price = 50010;
    EXPECT_FALSE(Receive->GetRefusal(good));
    TAutoEntry trigger = good;
    trigger.Kind = EAutoKind::Trigger;
    trigger.Trigger.Kind = ETriggerKind::BuyLow;
    trigger.Trigger.TriggerPrice = 49500;
    EXPECT_FALSE(Receive->GetRefusal(trigger));
    TAutoEntry spread{EAutoKind::Spread, {leg, leg}};
    spread.Spread = {ESpreadKind::Bull, 10, 20, 0, 0};
    EXPECT_FALSE(Receive->GetRefusal(spread));
    const struct {
        const TAutoEntry& From;
        std::function<void(TAutoEntry&)> Spoil;
    } cases[] = {
        {good, [](TAutoEntry& entry) { entry.Stop.StopPrice = 50005; }},  // above the best bid
        {good, [](TAutoEntry& entry) { entry.Stop.StopOffset = 1000; }},
        {good, [](TAutoEntry& entry) { entry.Stop = {false, true, 0, 50010, 0, 0}; }},
        {good, [](TAutoEntry& entry) { entry.Legs[0].OpenClose = EOpenClose::Close; }},
        {good, [](TAutoEntry& entry) { entry.Legs[0].Amount = 65536; }},
        {good, [](TAutoEntry& entry) { entry.Legs[0].Account = QStringLiteral("?"); }},
        {good, [](TAutoEntry& entry) { entry.Legs[0].QuoteCode = {}; }},
        {good, [](TAutoEntry& entry) { entry.Price = {}; }},
        {good,
         [](TAutoEntry& entry) {
             entry.Price = {true, true, 0, 60000};
         }},  // an offset without a price
        {good, [](TAutoEntry& entry) { entry.Price.Price = 55001; }},
        {trigger, [](TAutoEntry& entry) { entry.Trigger.Kind = ETriggerKind::SellLow; }},
        {trigger, [](TAutoEntry& entry) { entry.Trigger.TriggerPrice = 48999; }},  // below the stop
        {trigger,
         [this](TAutoEntry& entry) {
             entry.Trigger.HasExpiry = true;
             entry.Trigger.Expiry = Receive->Now().addSecs(-1);
         }},
        {spread, [](TAutoEntry& entry) { entry.Spread.LongClose = 10; }},
        {spread,
         [](TAutoEntry& entry) {
             entry.Spread = {ESpreadKind::Bear, 0, 0, 10, 20};
         }},
        {spread, [](TAutoEntry& entry) { entry.Legs[1].Amount = 4; }},
        {spread,
         [](TAutoEntry& entry) {
             // The value is 0 now, so it would be closed immediately.
             entry.Spread = {ESpreadKind::Bull, -20, -10, 0, 0};
         }},
    };
    for (const quint8 state : {1, 2, 3}) {  // also in a break and after the close
        MarketState = state;
        Quote(50000);
        int number = 0;
        for (const auto& [from, spoil] : cases) {
            TAutoEntry entry = from;
            spoil(entry);
            EXPECT_TRUE(Receive->Arm(entry)) << number;
            ++number;
        }
    }
    EXPECT_EQ(Requests("1|"), 0);
}
