// Tests of what triggers automatic orders and what follows, with tables of quotes and reports.

#include "trading/auto/AutoViews.h"
#include "trading/AutoWorld.h"

using namespace trading;

namespace {

constexpr EBuySell Buy = EBuySell::Buy, Sell = EBuySell::Sell;

TAutoStopRecord Stops(double stop, double profit, int stopOffset = 0) {
    return {stop > 0, profit > 0, stop, profit, stopOffset, 0};
}

/// The first entry that a test arms, and its first order.
constexpr TEntryId First{0};
constexpr TOrderId Opening{0};

/// Arms a spread of 3 CU03 bought and 3 AL03 sold, which opens at 10 and closes at 20, and lets it open.
/// `bid` and `ask` are those of CU03.
void OpenSpread(TAutoWorld& world, double bid = 1, double ask = 1) {
    TAutoEntry entry{EAutoKind::Spread, {TAutoWorld::Leg(CU, Buy, 3), TAutoWorld::Leg(AL, Sell, 3)}};
    entry.Spread = {ESpreadKind::Bull, 10, 20, 0, 0};
    world.Tables.Add(entry);
    world.Quote(AL, 1, 1, 100);
    world.Quote(CU, bid, ask, 110);
}

/// Lists the user's closing order.
void ListClosing(TAutoWorld& world, const char* state, int quantity) {
    ++world.Ticks;
    world.ListOrders({QStringLiteral("%1;h1;demo;CU03;平仓;卖出;120;%2;0;0;10:00:00")
                          .arg(QString::fromUtf8(state))
                          .arg(quantity)});
}

/// Arms a trigger that closes 3 bought lots.
void ArmClosing(TAutoWorld& world, ETriggerKind kind, double price) {
    TAutoEntry trigger{EAutoKind::Trigger, {TAutoWorld::Leg(CU, Sell, 3)}};
    trigger.Legs[0].OpenClose = EOpenClose::Close;
    trigger.Trigger.Kind = kind;
    trigger.Trigger.TriggerPrice = price;
    world.Tables.Add(trigger);
}

}  // namespace

TEST(StopProfitTest, ClosesByTheSideThatTheMarketPays) {
    const struct {
        EBuySell Side;
        TAutoStopRecord Stop;
        double Bid, Ask;
        const char* Price;  // the price of the closing order; nullptr if there is none
    } cases[] = {
        {Buy, Stops(34.8, 0), 34.8, 35, "34.8"},
        {Buy, Stops(34.8, 0), 34.81, 34.7, nullptr},
        {Buy, Stops(3480, 0, 2), 3481, 3490, "3481"},
        {Buy, Stops(3480, 0, 2), 3483, 3490, nullptr},
        {Buy, Stops(0, 36), 36, 37, "36"},
        {Buy, Stops(0, 36), 35.99, 36, nullptr},
        {Buy, Stops(34.8, 0), 0, 35, nullptr},
        {Buy, {}, 1, 2, nullptr},
        {Sell, Stops(36, 0), 35, 36, "36"},
        {Sell, Stops(36, 0), 36, 35.99, nullptr},
        {Sell, Stops(0, 34), 33, 34, "34"},
        {Sell, Stops(0, 34), 33, 34.01, nullptr},
        {Sell, Stops(0, 34), 33, 0, nullptr},
    };
    for (const auto& [side, stop, bid, ask, price] : cases) {
        TAutoWorld world;
        world.Deal(world.Open(side, 5, stop), 5);
        world.Quote(CU, bid, ask, 1);
        world.Quote(CU, bid, ask, 1);  // must not order twice
        ASSERT_EQ(world.Sent.size(), price ? 2u : 1u) << bid << ' ' << ask;
        if (!price) continue;
        const TPlacedOrder& closing = world.Sent[1].Order;
        EXPECT_EQ(closing.Price, QString::fromLatin1(price));
        EXPECT_EQ(closing.BuySell, Opposite(side));
        EXPECT_EQ(closing.OpenClose, EOpenClose::Close);
        EXPECT_EQ(closing.Quantity, 5);
    }
}

TEST(StopProfitTest, ClosesWhatWasDealtAndWhatIsDealtLater) {
    TAutoWorld world;
    const QString opening = world.Open(Buy, 5, Stops(90, 0));
    world.Quote(CU, 89, 91, 90);
    EXPECT_EQ(world.Sent.size(), 1u);  // no lots to close yet
    world.Deal(opening, 2);
    world.Quote(CU, 89, 91, 90);
    EXPECT_EQ(world.Sent.back().Order.Quantity, 2);
    const QString first = world.Answer();
    world.Deal(first, 1, QStringLiteral("89"));
    world.Deal(opening, 3, QStringLiteral("95"));
    world.Quote(CU, 88, 91, 90);
    EXPECT_EQ(world.Sent.back().Order.Quantity, 3);
    world.Deal(world.Answer(), 3, QStringLiteral("88"));
    world.Quote(CU, 88, 91, 90);
    ASSERT_EQ(world.Sent.size(), 3u);

    const auto held = world.Tables.GetRows(EAutoKind::Order, EAutoTable::Held, world.Time);
    ASSERT_EQ(held.size(), 1u);
    EXPECT_EQ(held[0].Filled, 1);
    EXPECT_DOUBLE_EQ(held[0].AveragePrice(), 97);
    EXPECT_EQ(world.Tables.GetRows(EAutoKind::Order, EAutoTable::Closed, world.Time).size(), 2u);
    // The exchange cancels the rest of the first closing order. Nobody closes these lots now, and the user is
    // told.
    world.Report({.OrderNo = first, .State = QStringLiteral("已撤"), .IsOneDeal = true});
    world.Wait(1000);
    ASSERT_EQ(world.Warnings.size(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("有1手不再自动平仓")));
    world.Quote(CU, 87, 91, 90);
    EXPECT_EQ(world.Sent.size(), 3u);
}

TEST(StopProfitTest, WaitsUntilItIsKnownWhatTheUsersOrderLeaves) {
    // The user sells 3 of 5 lots by hand, and the price reaches their stop before the deal is known.
    const TPlacedOrder byHand{{},   QStringLiteral("demo"), QStringLiteral("CU03"),
                              Sell, EOpenClose::Close,      QStringLiteral("120"),
                              3};
    const auto answer = [&byHand](TAutoWorld& world, const TTradeAnswer& given) {
        world.Tables.OrdersByHand().TakeAnswer(byHand, given, world.Ticks, world.Time);
    };
    const auto accept = [&answer](TAutoWorld& world) {
        answer(world, {.Ok = true, .Text = QStringLiteral("成功"), .OrderNos = {QStringLiteral("h1")}});
    };
    const auto report = [](TAutoWorld& world, const char* state, int dealt) {
        world.Report({.OrderNo = QStringLiteral("h1"),
                      .Account = world.Demo,
                      .Code = QStringLiteral("CU03"),
                      .BuySell = Sell,
                      .OpenClose = EOpenClose::Close,
                      .State = QString::fromUtf8(state),
                      .Dealt = dealt,
                      .DealPrice = QStringLiteral("90"),
                      .IsOneDeal = true});
    };
    const auto list = [](TAutoWorld& world, int later, int dealt) {
        world.Ticks += later;
        world.ListOrders({QStringLiteral("%1;h1;demo;CU03;平仓;卖出;120;3;%2;0;10:00:00")
                              .arg(dealt > 0 ? QStringLiteral("已成") : QStringLiteral("已报"))
                              .arg(dealt)});
    };
    const struct {
        const char* What;
        std::function<void(TAutoWorld&)> Happens;
        int Ordered;  // by the stop; 0: it waits on
    } cases[] = {
        {"no answer yet", [&](TAutoWorld& world) { list(world, 1000, 0); }, 0},
        {"refused", [&](TAutoWorld& world) { answer(world, {.Text = QStringLiteral("失败")}); }, 5},
        {"accepted, and a list that was requested at once",
         [&](TAutoWorld& world) {
             accept(world);
             list(world, 100, 0);
         },
         0},
        {"accepted, and rests",
         [&](TAutoWorld& world) {
             accept(world);
             list(world, 1000, 0);
         },
         2},
        {"dealt",
         [&](TAutoWorld& world) {
             accept(world);
             report(world, "已成", 3);
         },
         2},
        {"cancelled",
         [&](TAutoWorld& world) {
             accept(world);
             report(world, "已撤", 0);
         },
         5},
        {"the answer is lost, and a list has the deal",
         [&](TAutoWorld& world) {
             answer(world, {.Fate = EFate::Unknown});
             list(world, 1000, 3);
         },
         2},
        {"dealt, while another one leaves",
         [&](TAutoWorld& world) {
             accept(world);
             world.Tables.OrdersByHand().NoteSending(byHand, world.Ticks);
             report(world, "已成", 3);
         },
         0},
    };
    for (const auto& [what, happens, ordered] : cases) {
        TAutoWorld world;
        world.Deal(world.Open(Buy, 5, Stops(90, 0)), 5);
        world.Tables.OrdersByHand().NoteSending(byHand, world.Ticks);
        world.Quote(CU, 90, 91, 90);
        EXPECT_EQ(world.Sent.size(), 1u) << what;
        world.Ticks += 50;
        happens(world);
        world.Quote(CU, 90, 91, 90);
        EXPECT_EQ(world.Sent.size() == 2 ? world.Sent[1].Order.Quantity : 0, ordered) << what;
        if (ordered > 0) continue;
        for (int i = 0; i < 5; ++i) {
            world.Wait(1000);
            world.Quote(CU, 90, 91, 90);
        }
        EXPECT_EQ(world.Sent.size(), 2u) << what << ": no stop waits for ever";
    }
}

TEST(StopProfitTest, WaitsForTheListThatHasADealFromElsewhere) {
    TAutoWorld world;
    world.Deal(world.Open(Buy, 5, Stops(90, 0)), 5);
    EXPECT_FALSE(world.DealElsewhere(QStringLiteral("e1"), Sell, EOpenClose::Close, 3));
    world.Quote(CU, 90, 91, 90);
    EXPECT_EQ(world.Sent.size(), 1u);
    world.Ticks += 1000;
    world.ListOrders({QStringLiteral("已成;e1;demo;CU03;平仓;卖出;90;3;3;0;10:00:00")});
    world.Quote(CU, 90, 91, 90);
    ASSERT_EQ(world.Sent.size(), 2u);
    EXPECT_EQ(world.Sent[1].Order.Quantity, 2);
}

TEST(StopProfitTest, WaitsForAnImmediateOrderToo) {
    TAutoWorld world;
    for (const double stop : {90, 80})
        world.Deal(world.Open(Buy, 5, Stops(stop, 0)), 5);
    TAutoEntry closing{EAutoKind::Order, {TAutoWorld::Leg(CU, Sell, 5)}};
    closing.Legs[0].OpenClose = EOpenClose::Close;
    world.Sender.Open(world.Tables.Add(closing), U(90), {});
    world.Quote(CU, 90, 91, 90);
    EXPECT_EQ(world.Sent.size(), 3u);
    world.Deal(world.Answer(), 5);
    world.Quote(CU, 90, 91, 90);
    EXPECT_EQ(world.Sent.size(), 3u) << "the user has sold these lots";
    world.Quote(CU, 80, 81, 80);
    EXPECT_EQ(world.Sent.size(), 4u);
}

TEST(StopProfitTest, OnlyAnOrderThatNeverLeftGoesAgain) {
    const struct {
        QString Answer;
        EFate Fate;
        bool Again, IsOver;
    } cases[] = {{QStringLiteral("网络连接失败"), EFate::NotSent, true, false},
                 {QStringLiteral("失败：请重新登录"), EFate::Answered, false, true},
                 {QStringLiteral("数据读取失败"), EFate::Unknown, false, false},
                 {QStringLiteral(" "), EFate::Answered, false, false}};
    for (const auto& [answer, fate, again, isOver] : cases) {
        TAutoWorld world;
        world.Deal(world.Open(Buy, 5, Stops(90, 0)), 5);
        world.Quote(CU, 89, 91, 90);
        world.Answer(answer, fate);
        world.Quote(CU, 89, 91, 90);
        EXPECT_EQ(world.Sent.size(), 2u);  // only after some seconds
        world.Wait(1000);
        EXPECT_EQ(world.Warnings.size(), isOver ? 1 : 0) << "it may go out, or be listed, in a moment";
        world.Wait(5000);
        ASSERT_EQ(world.Warnings.size(), 1);
        EXPECT_TRUE(world.Warnings[0].contains(again ? QStringLiteral("会再次尝试")
                                                     : QStringLiteral("有5手不再自动平仓")));
        world.Quote(CU, 95, 96, 95);  // the stop can be triggered again
        EXPECT_EQ(world.Sent.size(), 2u);
        world.Quote(CU, 88, 91, 90);
        EXPECT_EQ(world.Sent.size(), again ? 3u : 2u) << answer.toStdString();
        if (again) {
            EXPECT_EQ(world.Sent.back().Order.Price, QStringLiteral("88"));
        }
    }
}

TEST(StopProfitTest, TheLastNewsOfAPositionIsTheWholeTruth) {
    TAutoWorld world;
    for (int i = 0; i < 3; ++i)
        world.Deal(world.Open(Buy, 2, Stops(i < 2 ? 90 : 80, 0)), 2);
    world.Quote(CU, 89, 91, 90);
    ASSERT_EQ(world.Sent.size(), 5u);
    const auto news = [&world](int seconds) {
        const QStringList before = std::exchange(world.Warnings, {});
        for (int i = 0; i < seconds; ++i)
            world.Wait(1000);
        return world.Warnings.join(u' ');
    };
    world.Sent[3].Done({false, QStringLiteral("失败：风险控制")});
    world.Sent[4].Done({true, QStringLiteral("成功"), EFate::Answered, {QStringLiteral("c")}});
    const QString refused = news(1);
    EXPECT_TRUE(refused.contains(QStringLiteral("有2手不再自动平仓"))) << refused.toStdString();
    EXPECT_TRUE(refused.contains(QStringLiteral("风险控制")));
    EXPECT_TRUE(refused.contains(QStringLiteral("另有2手正在自动平仓")));
    // The user knows what he sells himself. It isn't a sale by a stop.
    world.DealByHand(QStringLiteral("h1"), Sell, EOpenClose::Close, 2);
    EXPECT_EQ(news(7), QString());
    world.DealByHand(QStringLiteral("h2"), Sell, EOpenClose::Close, 1);
    EXPECT_EQ(news(7), QString()) << "nor of those that are being closed";
    world.Deal(QStringLiteral("c"), 2);
    const QString closed = news(7);
    EXPECT_TRUE(closed.contains(QStringLiteral("不用再处理，现在有1手继续监控"))) << closed.toStdString();
    EXPECT_EQ(news(60), QString());
}

TEST(StopProfitTest, ATriggerThatClosesWhatTheUserWasToCloseIsTold) {
    for (const bool isListFaster : {false, true}) {
        TAutoWorld world;
        world.Deal(world.Open(Buy, 3, Stops(90, 0)), 3);
        world.Quote(CU, 89, 91, 90);
        world.Answer(QStringLiteral("失败：风险控制"));
        world.Wait(1000);
        EXPECT_EQ(world.Warnings.size(), 1);
        ArmClosing(world, ETriggerKind::SellHigh, 95);
        world.Quote(CU, 95, 96, 95);
        world.Wait(1000);
        if (isListFaster)  // than the answer
            world.ListOrders(
                {QStringLiteral("已成;%1;demo;CU03;平仓;卖出;95;3;3;0;10:00:01").arg(world.LastNo + 1)});
        const QString no = world.Answer();
        if (!isListFaster) world.Deal(no, 3);
        for (int i = 0; i < 7; ++i)
            world.Wait(1000);
        ASSERT_EQ(world.Warnings.size(), 2) << isListFaster;
        EXPECT_TRUE(world.Warnings[1].contains(QStringLiteral("已经平掉，不用再处理")));
    }
}

TEST(StopProfitTest, AWarningEndsWhenAListShowsThatTheLostOrderWasDealt) {
    TAutoWorld world;
    const auto list = [&world](const QStringList& rows) {
        world.Wait(6000);
        world.ListOrders(rows);
        for (int i = 0; i < 7; ++i)
            world.Wait(1000);
    };
    const QString opening = QStringLiteral("已成;1;demo;CU03;开仓;买入;100;4;4;0;10:00:00;-;-"),
                  closing = QStringLiteral("已成;2;demo;CU03;平仓;卖出;89;4;4;0;10:00:02;-;-");
    world.Deal(world.Open(Buy, 4, Stops(90, 0)), 4);
    world.Quote(CU, 89, 91, 90);
    world.Answer(QStringLiteral("数据读取失败"), EFate::Unknown);
    list({opening});
    ASSERT_EQ(world.Warnings.size(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("有4手不再自动平仓")));
    for (const bool isSending : {true, false}) {  // another order delays the search for the lost one
        world.IsSending = isSending;
        list({opening, closing});
    }
    ASSERT_EQ(world.Warnings.size(), 2);
    EXPECT_TRUE(world.Warnings[1].contains(QStringLiteral("已经平掉，不用再处理")));
}

TEST(StopProfitTest, ClosingByHandSaysWhatAStopStillWatches) {
    for (const bool hasOthers : {true, false}) {
        TAutoWorld world;
        world.Deal(world.Open(Buy, 3, Stops(90, 0)), 3);
        if (hasOthers) world.DealByHand(QStringLiteral("50"), Buy, EOpenClose::Open, 4);
        world.Wait(6000);
        world.DealByHand(QStringLiteral("51"), Sell, EOpenClose::Close, 3);
        for (int i = 0; i < 8; ++i)
            world.Wait(1000);
        ASSERT_EQ(world.Warnings.size(), hasOthers ? 1 : 0);
        EXPECT_EQ(world.Warnings.join(u' ').contains(QStringLiteral("另外3手仍在监控")), hasOthers);
        world.Quote(CU, 89, 91, 90);
        EXPECT_EQ(world.Sent.size(), hasOthers ? 2u : 1u);
    }
}

TEST(StopProfitTest, AStopThatNobodyTakesIsToldAndGoesOutLater) {
    TAutoWorld world;
    world.Deal(world.Open(Buy, 5, Stops(90, 0)), 5);
    for (int i = 0; i < 7; ++i) {
        world.Quote(CU, 0, 89, 89);
        world.Wait(1000);
    }
    ASSERT_EQ(world.Warnings.size(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("没有人买")));
    EXPECT_EQ(world.Sent.size(), 1u);
    world.Quote(CU, 88, 89, 88);
    ASSERT_EQ(world.Sent.size(), 2u);
    world.Deal(world.Answer(), 5);
    world.Wait(1000);
    world.Wait(6000);
    ASSERT_EQ(world.Warnings.size(), 2);
    EXPECT_TRUE(world.Warnings[1].contains(QStringLiteral("已经平掉")));  // ends the warning
    world.Wait(60000);
    EXPECT_EQ(world.Warnings.size(), 2);
}

TEST(StopProfitTest, AnAllClearNamesTheOrderThatStillHindersTheStop) {
    TAutoWorld world;
    world.Deal(world.Open(Buy, 5, Stops(90, 0)), 5);
    ListClosing(world, "已报", 5);
    for (const auto& [price, seconds] : {std::pair(100, 20), std::pair(89, 20), std::pair(100, 700)})
        for (int i = 0; i < seconds; ++i) {
            world.Quote(CU, price, price + 1, price);
            world.Wait(1000);
        }
    ASSERT_EQ(world.Warnings.size(), 3) << world.Warnings.join(u' ').toStdString();
    EXPECT_TRUE(world.Warnings[2].contains(QStringLiteral("不用再处理，现在有5手继续监控。其中5手仍被")));
}

TEST(TriggerTest, WaitsForPriceAndTime) {
    const QDateTime now(QDate(2026, 1, 5), QTime(10, 0), Qt::UTC);
    const struct {
        EBuySell Side;
        ETriggerKind Kind;
        double Last;
        int ExpiryIn, StartIn;  // in seconds; 0 for none
        bool Fires;
    } cases[] = {
        {Buy, ETriggerKind::BuyLow, 35, 0, 0, true},       {Buy, ETriggerKind::BuyLow, 35.01, 0, 0, false},
        {Buy, ETriggerKind::BuyLow, 0, 0, 0, false},       {Buy, ETriggerKind::BuyHigh, 35, 0, 0, true},
        {Buy, ETriggerKind::BuyHigh, 34.99, 0, 0, false},  {Sell, ETriggerKind::SellHigh, 35, 0, 0, true},
        {Sell, ETriggerKind::SellHigh, 34.9, 0, 0, false}, {Sell, ETriggerKind::SellLow, 34, 0, 0, true},
        {Sell, ETriggerKind::SellLow, 36, 0, 0, false},    {Sell, ETriggerKind::BuyLow, 1, 0, 0, false},
        {Buy, ETriggerKind::Auto, 99, 0, 0, true},         {Buy, ETriggerKind::Auto, 0, 0, 0, false},
        {Buy, ETriggerKind::Auto, 99, -1, 0, false},       {Buy, ETriggerKind::Auto, 99, 1, 0, true},
        {Buy, ETriggerKind::Auto, 99, 0, 1, false},        {Buy, ETriggerKind::Auto, 99, 0, -1, true},
    };
    for (const auto& [side, track, last, expiryIn, startIn, fires] : cases) {
        TAutoWorld world;
        TAutoEntry entry{EAutoKind::Trigger, {TAutoWorld::Leg(CU, side, 2)}};
        entry.Trigger = {
            track, 35, 1, true, expiryIn != 0, startIn != 0, now.addSecs(expiryIn), now.addSecs(startIn)};
        world.Tables.Add(entry);
        if (expiryIn >= 0) {
            const QString armed = world.Tables.DescribeArmed(world.Time).value(0);
            EXPECT_EQ(armed.contains(QStringLiteral("触发价35")), track != ETriggerKind::Auto);
            EXPECT_EQ(armed.contains(QStringLiteral("触发时间2026-01-05")),
                      track == ETriggerKind::Auto && startIn != 0);
        }
        world.Quote(CU, 1, 1, last);
        world.Quote(CU, 1, 1, last);
        ASSERT_EQ(world.Sent.size(), fires ? 1u : 0u)
            << int(track) << ' ' << last << ' ' << expiryIn << startIn;
        EXPECT_EQ(world.Tables.CountArmed(EAutoKind::Trigger, world.Time), expiryIn < 0 ? 0 : 1);
        if (fires) {
            EXPECT_EQ(world.Sent[0].Order.Price.toDouble(), last);
        }
    }
}

TEST(TriggerTest, EndsWhenItsOwnStopOrProfitWasPassed) {
    const struct {
        TAutoStopRecord Stop;
        double Bid, Last;
        bool Opens;
    } cases[] = {{Stops(498, 0), 497, 497.5, false},
                 {Stops(498, 0), 498.5, 499, true},
                 {Stops(498, 0), 0, 497, false},
                 {Stops(0, 500), 500, 498, false}};
    for (const auto& [stop, bid, last, opens] : cases) {
        TAutoWorld world;
        TAutoEntry entry{EAutoKind::Trigger, {TAutoWorld::Leg(CU, Buy, 2)}, stop};
        entry.Trigger.Kind = ETriggerKind::BuyLow;
        entry.Trigger.TriggerPrice = 499;
        world.Tables.Add(entry);
        for (int i = 0; i < 3; ++i)
            world.Quote(CU, bid, bid + 1, last);
        world.Quote(CU, 499, 499, 499);
        EXPECT_EQ(world.Sent.size(), opens ? 1u : 0u) << bid;
        EXPECT_EQ(world.Warnings.size(), opens ? 0 : 1) << bid;
        const auto rows = world.Tables.GetRows(EAutoKind::Trigger, EAutoTable::Queued, world.Time);
        EXPECT_EQ(GetStateText(rows[0]), opens ? QStringLiteral("正报") : QStringLiteral("已失效"));
    }
}

TEST(TriggerTest, AnOrderThatStaysUndealtIsToldWithWhatIsLeft) {
    TAutoWorld world;
    TAutoEntry entry{EAutoKind::Trigger, {TAutoWorld::Leg(CU, Buy, 5)}};
    world.Tables.Add(entry);
    world.Quote(CU, 99, 100, 100);
    const QString no = world.Answer();
    for (int i = 0; i < 12; ++i)
        world.Wait(1000);
    ASSERT_EQ(world.Warnings.size(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("还有5手没有成交")));
    world.Deal(no, 3);
    for (int i = 0; i < 12; ++i)
        world.Wait(1000);
    ASSERT_EQ(world.Warnings.size(), 2);
    EXPECT_TRUE(world.Warnings[1].contains(QStringLiteral("还有2手没有成交")));
    world.Deal(no, 2);
    world.Wait(1000);
    EXPECT_TRUE(world.Warnings.last().contains(QStringLiteral("前面说没有成交的提醒不用再处理")));
}

TEST(TriggerTest, ClosesOnceWhatNoOtherOrderIsFor) {
    const struct {
        int Held, Sold, Bound;  // lots: from before the start, dealt by hand, and in the user's working order
        int Ordered;
        const char* Told;
        bool IsUrgent;
    } cases[] = {
        {3, 0, 0, 3, "", false},
        {5, 0, 2, 3, "", false},
        {0, 1, 3, 3, "", false},  // the position was never listed
        {3, 1, 0, 2, "原来是3手，要平的持仓只剩这些", false},
        {3, 0, 1, 2, "原来是3手，还有1手被另外的平仓委托占用", true},
        {3, 1, 1, 1, "原来是3手，还有1手被另外的平仓委托占用", true},
        {3, 0, 3, 0, "持仓都被另外的平仓委托占用", true},
        {3, 3, 0, 0, "持仓已经全部平掉。没有下单，这笔触发单已经失效", true},
    };
    for (const auto& [held, sold, bound, ordered, told, isUrgent] : cases) {
        TAutoWorld world;
        if (held > 0) world.ListPosition(held);
        if (sold > 0) world.DealByHand(QStringLiteral("sold"), Sell, EOpenClose::Close, sold);
        if (bound > 0) ListClosing(world, "已报", bound);
        ArmClosing(world, ETriggerKind::SellLow, 90);
        world.Quote(CU, 90, 91, 90);
        if (!world.Sent.empty()) world.Answer();
        const QStringList news = isUrgent ? world.Warnings : world.Logs;
        if (bound > 0) ListClosing(world, "已撤", bound);
        for (const double price : {90, 95, 90}) {
            world.Wait(1000);
            world.Quote(CU, price, price + 1, price);
        }
        ASSERT_EQ(world.Sent.size(), ordered > 0 ? 1u : 0u) << held << sold << bound;
        EXPECT_EQ(ordered > 0 ? world.Sent[0].Order.Quantity : 0, ordered) << held << sold << bound;
        EXPECT_EQ(world.Warnings.size(), isUrgent ? 1 : 0) << world.Warnings.join(u' ').toStdString();
        EXPECT_TRUE(news.value(0).contains(QString::fromUtf8(told))) << news.join(u' ').toStdString();
        EXPECT_EQ(news.value(0).contains(QStringLiteral("原来是")), ordered == 1 || ordered == 2);
    }
}

TEST(TriggerTest, LotsOfAnOrderOnItsWayArentFree) {
    for (const bool isLost : {false, true}) {  // whether the order's answer was lost
        TAutoWorld world;
        world.ListPosition(5);
        for (int i = 0; i < 2; ++i) {
            ArmClosing(world, ETriggerKind::SellLow, 90);
            world.Quote(CU, 90, 91, 90);
            if (isLost) world.Answer(QStringLiteral("超时"), EFate::Unknown);
        }
        ASSERT_EQ(world.Sent.size(), 2u);
        EXPECT_EQ(world.Sent[1].Order.Quantity, 2);
    }
}

TEST(TriggerTest, ARefusedClosingOrderEndsTheTriggerAtOnce) {
    for (const bool isAnswered : {false, true}) {  // whether the counter had accepted the order at first
        TAutoWorld world;
        world.ListPosition(3);
        ArmClosing(world, ETriggerKind::SellLow, 90);
        world.Quote(CU, 90, 91, 90);
        const QString no = world.Answer(isAnswered ? QString() : QStringLiteral("可用数量不足"));
        if (isAnswered) world.Report({.OrderNo = no, .State = QStringLiteral("废单")});
        ASSERT_EQ(world.Warnings.size(), 1);
        EXPECT_TRUE(world.Warnings[0].contains(isAnswered ? QStringLiteral("被柜台作废")
                                                          : QStringLiteral("不再尝试。可用数量不足")));
        for (int i = 0; i < 8; ++i) {
            world.Wait(1000);
            world.Quote(CU, 90, 91, 90);
        }
        EXPECT_EQ(world.Sent.size(), 1u);
        EXPECT_EQ(world.Warnings.size(), 1);
    }
}

TEST(TriggerTest, AnOrderThatWasntSentGoesAgainAndItsWarningIsWithdrawn) {
    TAutoWorld world;
    world.ListPosition(3);
    ArmClosing(world, ETriggerKind::SellLow, 90);
    for (int i = 0; i < 2; ++i) {
        world.Quote(CU, 90, 91, 90);
        world.Answer({}, EFate::NotSent);
        EXPECT_EQ(world.Warnings.size(), 1);
        world.Wait(6000);
    }
    world.Quote(CU, 90, 91, 90);
    ASSERT_EQ(world.Sent.size(), 3u);
    world.Answer();
    ASSERT_EQ(world.Warnings.size(), 2);
    EXPECT_TRUE(world.Warnings[1].contains(QStringLiteral("提醒不用再处理")));
}

TEST(TriggerTest, DealsThatNoListHasCountedYetMayHaveOpenedMore) {
    for (const int sold : {2, 3}) {
        TAutoWorld world;
        world.ListPosition(3);
        ArmClosing(world, ETriggerKind::SellLow, 90);
        world.DealByHand(QStringLiteral("h1"), Sell, EOpenClose::Close, sold);
        world.DealElsewhere(QStringLiteral("h2"), Buy, EOpenClose::Open, 3);
        world.Quote(CU, 90, 91, 90);
        ASSERT_EQ(world.Sent.size(), 1u) << sold;
        EXPECT_EQ(world.Sent[0].Order.Quantity, 3) << sold;
    }
}

TEST(TriggerTest, ATriggerThatCouldCloseALaterPositionIsTold) {
    const struct {
        int WithProfit, ByHand;  // lots
        double High;             // price of the upper trigger; that of the profit levels is 110
        const char* Told;
    } cases[] = {
        {0, 4, 110, "还有1笔同样的平仓触发单"},
        {4, 0, 120, "还有2笔同样的平仓触发单"},
        {4, 1, 120, nullptr},  // the triggers are for the last lot
    };
    for (const auto& [withProfit, byHand, high, told] : cases) {
        TAutoWorld world;
        world.ListPosition(0);
        if (byHand > 0) world.DealByHand(QStringLiteral("h1"), Buy, EOpenClose::Open, byHand);
        // One order is dealt in two parts, and each part is closed by an order of its own.
        const QString opening = withProfit > 0 ? world.Open(Buy, withProfit, Stops(0, 110)) : QString();
        TAutoEntry entry{EAutoKind::Trigger, {TAutoWorld::Leg(CU, Sell, 4)}};
        entry.Legs[0].OpenClose = EOpenClose::Close;
        for (const auto& [side, kind, price] : {std::tuple(Sell, ETriggerKind::SellHigh, high),
                                                {Sell, ETriggerKind::SellLow, 90.0},
                                                {Buy, ETriggerKind::BuyHigh, 130.0}}) {
            entry.Legs[0].BuySell = side;
            entry.Trigger.Kind = kind;
            entry.Trigger.TriggerPrice = price;
            world.Tables.Add(entry);
        }
        for (const int part : withProfit > 0 ? std::vector{1, withProfit - 1} : std::vector{0}) {
            if (part > 0) world.Deal(opening, part);
            world.Quote(CU, 110, 111, 110);
            world.Deal(world.Answer(), world.Sent.back().Order.Quantity);
            world.Wait(1000);
        }
        world.Wait(6000);
        EXPECT_EQ(world.Warnings.size(), told ? 1 : 0) << world.Warnings.join(u' ').toStdString();
        EXPECT_TRUE(world.Warnings.value(0).contains(QString::fromUtf8(told)));
    }
}

TEST(TriggerTest, ATriggerOfAPositionThatTheUserHasClosedIsTold) {
    TAutoWorld world;
    world.ListPosition(3);
    ArmClosing(world, ETriggerKind::SellLow, 90);
    for (const int sold : {2, 1}) {
        EXPECT_EQ(world.Warnings.size(), 0);
        world.DealByHand(QString::number(sold), Sell, EOpenClose::Close, sold);
        world.Wait(1000);
    }
    world.Wait(1000);
    ASSERT_EQ(world.Warnings.size(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("还有1笔同样的平仓触发单")));
}

TEST(TriggerTest, APositionCountsAsClosedOnlyWhenAllOfItIsKnown) {
    TAutoWorld late;  // its first list comes late, and has a deal from before the start
    ArmClosing(late, ETriggerKind::SellLow, 90);
    late.ListOrders({QStringLiteral("已成;h1;demo;CU03;平仓;卖出;120;2;2;0;09:30:00")});
    late.Wait(1000);
    late.ListPosition(3);
    late.Wait(1000);
    EXPECT_EQ(late.Warnings, QStringList());

    TAutoWorld partial;  // the rest of the opening order is cancelled after its first lot was closed
    partial.ListPosition(0);
    const QString opening = partial.Open(Buy, 4, Stops(0, 110));
    partial.Deal(opening, 1);
    ArmClosing(partial, ETriggerKind::SellLow, 90);
    partial.Quote(CU, 110, 111, 110);
    partial.Deal(partial.Answer(), 1);
    partial.Wait(1000);
    EXPECT_EQ(partial.Warnings, QStringList());
    partial.Report({.OrderNo = opening, .State = QStringLiteral("已撤")});
    partial.Wait(1000);
    EXPECT_EQ(partial.Warnings.size(), 1);
}

TEST(SpreadTest, OpensAndClosesByExactValues) {
    const struct {
        ESpreadKind Kind;
        std::vector<double> Prices;
        double Open;
        bool Opens;
    } cases[] = {
        {ESpreadKind::Bull, {3520, 3500}, 20, true},       {ESpreadKind::Bull, {3519, 3500}, 20, false},
        {ESpreadKind::Bear, {3510, 3500}, -10, true},      {ESpreadKind::Bear, {3509, 3500}, -10, false},
        {ESpreadKind::Bull, {100, 96, 97}, 5, true},       {ESpreadKind::Bull, {30.24, 30.12, 31}, 1, true},
        {ESpreadKind::Bear, {30.24, 30.12, 31}, -1, true}, {ESpreadKind::Bear, {3510, 0}, -10, false},
        {ESpreadKind::Bull, {3520, 0}, 20, false},
    };
    for (const auto& [kind, prices, open, opens] : cases) {
        TAutoWorld world;
        const datacenter::TQuoteCode codes[] = {CU, AL, ZN};
        TAutoEntry entry{EAutoKind::Spread, {}};
        for (size_t leg = 0; leg < prices.size(); ++leg)
            entry.Legs.push_back(
                TAutoWorld::Leg(codes[leg], leg == 1 ? Sell : Buy, leg == 1 && prices.size() == 3 ? 2 : 1));
        const double close = kind == ESpreadKind::Bull ? open + 10 : open - 10;
        entry.Spread = {kind, open, close, open, close};
        world.Tables.Add(entry);
        for (size_t leg = 0; leg < prices.size(); ++leg)
            world.Quote(codes[leg], 1, 1, prices[leg]);
        ASSERT_EQ(world.Sent.size(), opens ? 1u : 0u) << prices[0] << ' ' << open;
        if (!opens) continue;

        // The legs are dealt one after the other, and then closed together.
        for (size_t leg = 0; leg < prices.size(); ++leg) {
            ASSERT_EQ(world.Sent.size(), leg + 1);
            const int amount = world.Sent.back().Order.Quantity;
            world.Deal(world.Answer(), amount);
        }
        EXPECT_EQ(world.Sent[0].Order.Price, QString::number(prices[0], 'f', 2));
        world.Quote(CU, 1, 1, prices[0] + 9.99);
        EXPECT_EQ(world.Sent.size(), prices.size());
        world.Quote(CU, 1, 1, prices[0] + 20);
        EXPECT_EQ(world.Sent.size(), 2 * prices.size());
        world.Quote(CU, 1, 1, prices[0] + 30);
        EXPECT_EQ(world.Sent.size(), 2 * prices.size());
        EXPECT_EQ(world.Sent[prices.size() + 1].Order.BuySell, Buy);
    }
}

TEST(SpreadTest, EndsAtTheFirstLegThatIsRefused) {
    TAutoWorld world;
    TAutoEntry entry{
        EAutoKind::Spread,
        {TAutoWorld::Leg(CU, Buy, 1), TAutoWorld::Leg(AL, Sell, 2), TAutoWorld::Leg(ZN, Buy, 1)}};
    entry.Spread = {ESpreadKind::Bull, 1, 2, 0, 0};
    world.Tables.Add(entry);
    world.Quote(CU, 1, 1, 10);
    world.Quote(AL, 1, 1, 10);
    world.Quote(ZN, 1, 1, 11);
    const QString first = world.Answer();
    world.Deal(first, 1);
    world.Answer(QStringLiteral("资金不足"));
    ASSERT_EQ(world.Warnings.size(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("资金不足")));
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("demo CU03 买入1手，已成交1手")));
    world.Quote(ZN, 1, 1, 99);
    EXPECT_EQ(world.Sent.size(), 2u);
    EXPECT_EQ(world.Tables.CountArmed(EAutoKind::Spread, world.Time), 0);
    world.DealByHand(QStringLiteral("9"), Sell, EOpenClose::Close, 1);
    world.Wait(1000);
    EXPECT_TRUE(world.Warnings.last().contains(QStringLiteral("已经平掉")));
}

TEST(SpreadTest, ALegWithoutTheOtherSideIsToldWheneverItDealsFurther) {
    TAutoWorld world;
    OpenSpread(world);
    const QString first = world.Answer();
    world.Answer(QStringLiteral("资金不足"));
    EXPECT_TRUE(world.Warnings.value(0).contains(QStringLiteral("买入3手，已成交0手")));
    world.Deal(first, 2);
    world.Wait(1000);
    world.Wait(5000);
    world.Wait(5000);
    ASSERT_EQ(world.Warnings.size(), 2);
    EXPECT_TRUE(world.Warnings[1].contains(QStringLiteral("没有对冲")));
    EXPECT_TRUE(world.Warnings[1].contains(QStringLiteral("请平掉：demo CU03 买入的2手")));
}

TEST(SpreadTest, ALegNeverStaysAloneUnnoticed) {
    TAutoWorld world;
    OpenSpread(world);
    const QString first = world.Answer(), second = world.Answer();
    world.Wait(60000);  // no position is open yet
    world.Deal(second, 3);
    world.Wait(1000);
    world.Wait(4000);
    EXPECT_EQ(world.Warnings, QStringList());
    world.Wait(2000);
    world.Wait(30000);
    ASSERT_EQ(world.Warnings.size(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("CU03 买入开仓3手")));
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("AL03 卖出3手，已成交3手")));

    // At the closing value, the rest of the opening order is cancelled first, with a short wait.
    world.Deal(first, 2);
    world.Quote(CU, 1, 1, 120);
    EXPECT_EQ(world.Cancels, QStringList(first));
    EXPECT_EQ(world.Sent.size(), 2u);
    world.Wait(1000);
    ASSERT_EQ(world.Sent.size(), 4u);
    // A leg whose order never left the program, and lots that are dealt late, are closed at any value.
    world.Answer(QStringLiteral("网络连接失败"), EFate::NotSent);
    world.Sent.pop_back();
    world.Answer();
    world.Quote(CU, 1, 1, 105);
    EXPECT_EQ(world.Sent.size(), 3u);
    world.Deal(first, 1);
    world.Wait(5000);
    ASSERT_EQ(world.Sent.size(), 5u);
    EXPECT_EQ(world.Sent[3].Order.Quantity, 1);
    EXPECT_EQ(world.Sent[4].Order.Code, QStringLiteral("AL03"));
    EXPECT_EQ(world.Sent[4].Order.Quantity, 3);
}

TEST(SpreadTest, ALegIsNoLongerWantedWhenTheUserHasClosedTheOther) {
    TAutoWorld world;
    OpenSpread(world);
    world.Deal(world.Answer(), 3);
    const QString second = world.Answer();
    for (int i = 0; i < 10; ++i)
        world.Wait(1000);
    ASSERT_EQ(world.Warnings.size(), 1);
    world.DealByHand(QStringLiteral("77"), Sell, EOpenClose::Close, 3);
    for (int i = 0; i < 10; ++i)
        world.Wait(1000);
    ASSERT_EQ(world.Warnings.size(), 2);
    EXPECT_TRUE(
        world.Warnings[1].contains(QStringLiteral("请先撤消：demo AL03 卖出开仓3手（委托号") + second))
        << world.Warnings[1].toStdString();
}

TEST(SpreadTest, ClosingWhatItAsksForLeavesTheUsersOtherLotsAlone) {
    for (const int dealt : {0, 1}) {
        TAutoWorld world;
        world.Deal(world.Open(Buy, 2, {}), 2);
        world.Deal(world.Open(Buy, 2, Stops(90, 0)), 2);
        OpenSpread(world, 110, 111);
        world.Deal(world.Answer(), 3);
        const QString second = world.Answer(dealt > 0 ? QString() : QStringLiteral("资金不足"));
        if (dealt > 0) world.Deal(second, dealt);
        const auto news = [&world] {
            for (int i = 0; i < 10; ++i)
                world.Wait(1000);
            return world.Warnings.value(world.Warnings.size() - 1);
        };
        EXPECT_TRUE(news().contains(QStringLiteral("CU03 买入的%1手").arg(3 - dealt)));
        world.DealByHand(QStringLiteral("h1"), Sell, EOpenClose::Close, 3 - dealt);
        EXPECT_TRUE(news().contains(QStringLiteral("不用再处理"))) << world.Warnings.last().toStdString();
        EXPECT_EQ(world.Tables.Held(TOrderId{0}), 2);
        EXPECT_EQ(world.Tables.GetLotsToClose(TOrderId{1}), 2);
        EXPECT_EQ(world.Tables.GetLotsToClose(TOrderId{2}), dealt);
    }
}

TEST(SpreadTest, NothingGoesOutBeforeAllLegsCanBeTraded) {
    TAutoWorld world;
    TAutoEntry entry{EAutoKind::Spread, {TAutoWorld::Leg(CU, Buy, 3), TAutoWorld::Leg(AL, Sell, 3)}};
    entry.Legs[1].Account = QStringLiteral("other");
    world.Book.SetAccounts({world.Demo, entry.Legs[1].Account});
    entry.Spread = {ESpreadKind::Bull, 10, 20, 0, 0};
    world.Tables.Add(entry);
    const auto blocked = [&](double value) {
        const size_t before = world.Sent.size();
        const int side = value < 20 ? 0 : 1;  // AL is sold to open and bought to close
        world.Quote(AL, side, 1 - side, 100);
        world.Quote(CU, 1, 1, 100 + value);
        world.Quote(AL, 1, 1, 100);
        EXPECT_GT(world.Sent.size(), before) << "as soon as somebody is there";
        return world.Sent.size();
    };
    world.LostLogins += entry.Legs[1].Account;
    world.Quote(AL, 1, 1, 100);
    world.Quote(CU, 1, 1, 110);
    EXPECT_EQ(world.Sent.size(), 0u);
    world.LostLogins.clear();
    EXPECT_EQ(blocked(10), 1u);
    world.Quote(AL, 1, 1, 97);
    const QString first = world.Answer();
    ASSERT_EQ(world.Sent.size(), 2u);
    EXPECT_EQ(world.Sent[1].Order.Price, QStringLiteral("97.00")) << "the last price of its own moment";
    world.Deal(first, 3);
    world.Deal(world.Answer(), 3);
    world.LostLogins += entry.Legs[1].Account;
    for (int i = 0; i < 10; ++i) {
        world.Quote(CU, 1, 1, 120);
        world.Wait(1000);
    }
    EXPECT_EQ(world.Sent.size(), 2u);
    ASSERT_EQ(world.Warnings.size(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("帐户other没有登录")));
    world.LostLogins.clear();
    EXPECT_EQ(blocked(20), 4u);
}

TEST(SpreadTest, IsWhatItsLegsMakeIt) {
    using enum ESpreadState;
    const auto leg = [](int amount, int opened, int held, bool mayOpen = false) {
        return TSpreadLeg{
            .Amount = amount, .IsSent = true, .MayOpen = mayOpen, .Opened = opened, .Held = held};
    };
    const TSpreadLeg unsent{.Amount = 10, .MayOpen = true}, waiting{.Amount = 10};
    TSpreadLeg closing = leg(10, 10, 4), missing = leg(10, 10, 10);
    closing.IsClosing = true;
    missing.Missing = 10;
    const struct {
        std::vector<TSpreadLeg> Legs;
        ESpreadState What;
        std::vector<int> Loose;
        bool IsClosable;
    } cases[] = {
        {{waiting, waiting}, Waiting, {0, 0}, false},
        {{leg(10, 0, 0, true), unsent}, Opening, {0, 0}, false},
        {{leg(10, 3, 3, true), leg(10, 3, 3, true)}, Opening, {0, 0}, true},
        {{leg(10, 10, 10), leg(10, 10, 10)}, Hedged, {0, 0}, true},
        {{leg(10, 10, 10), leg(10, 10, 6)}, Lopsided, {4, 0}, true},
        {{leg(10, 10, 10), leg(10, 0, 0, true)}, Lopsided, {10, 0}, false},
        {{leg(5, 5, 5), leg(10, 7, 7), leg(5, 4, 4)}, Lopsided, {2, 1, 1}, true},
        {{missing, leg(10, 10, 10)}, Hedged, {0, 0}, false},
        {{closing, leg(10, 10, 10)}, Closing, {4, 10}, true},
        {{leg(10, 10, 0), leg(10, 10, 0)}, Ended, {0, 0}, true},
    };
    int number = 0;
    for (const auto& [legs, what, loose, isClosable] : cases) {
        const TSpreadState state = ReadSpread(legs);
        EXPECT_EQ(state.What, what) << number;
        EXPECT_EQ(state.Loose, loose) << number;
        EXPECT_EQ(state.IsClosable, isClosable) << number;
        ++number;
    }
}

TEST(SpreadTest, NoLegFollowsOneThatTheExchangeRefused) {
    TAutoWorld world;
    TAutoEntry entry{
        EAutoKind::Spread,
        {TAutoWorld::Leg(CU, Buy, 1), TAutoWorld::Leg(AL, Sell, 2), TAutoWorld::Leg(ZN, Buy, 1)}};
    entry.Spread = {ESpreadKind::Bull, 1, 2, 0, 0};
    world.Tables.Add(entry);
    world.Quote(CU, 1, 1, 10);
    world.Quote(AL, 1, 1, 10);
    world.Quote(ZN, 1, 1, 11);
    world.Report({.OrderNo = world.Answer(), .State = QStringLiteral("废单"), .IsOneDeal = true});
    EXPECT_EQ(world.Warnings.size(), 1);
    world.Answer();
    EXPECT_EQ(world.Sent.size(), 2u);
}

TEST(OrderLedgerTest, DealsAreCountedOnceWhateverComesFirst) {
    TAutoWorld world;
    const auto list = [&](const char16_t* state, int dealt) {
        world.Ticks += 2000;
        // A side in unknown words leaves that of the order as it was placed.
        return world.ListOrders({QStringLiteral("%1;1;demo;CU03;开;--;1,000.00;5;%2;0;10:00:00;-;-")
                                     .arg(QString::fromUtf16(state))
                                     .arg(dealt)});
    };
    const auto held = [&] { return world.Tables.Held(Opening); };
    world.Sender.Open(world.Tables.Add({EAutoKind::Order, {TAutoWorld::Leg(CU, Buy, 5)}, Stops(90, 0)}),
                      {U(100)}, {});
    EXPECT_TRUE(world.Deal(world.Answer(), 2));
    EXPECT_EQ(held(), 2);
    EXPECT_TRUE(list(u"部成", 2));
    EXPECT_FALSE(list(u"已报", 0));  // an old list, so it has to be loaded again
    EXPECT_EQ(held(), 2);
    EXPECT_TRUE(world.Deal(QStringLiteral("1"), 1));
    const TOrderReport again{.OrderNo = QStringLiteral("1"),
                             .State = QStringLiteral("已成"),
                             .Dealt = 1,
                             .DealPrice = QStringLiteral("100"),
                             .IsOneDeal = true};
    world.Ticks += 20000;
    EXPECT_FALSE(world.Report(again));  // either the same report twice or two deals; the list will tell
    EXPECT_EQ(held(), 3);
    EXPECT_TRUE(list(u"部成", 4));
    EXPECT_EQ(held(), 4);
    // Deals that are missing in two lists have never happened.
    EXPECT_FALSE(list(u"部成", 3));
    world.Ticks += 5000;
    EXPECT_TRUE(list(u"部成", 3));
    EXPECT_EQ(held(), 3);
    EXPECT_TRUE(list(u"已成", 50));  // at most the order's quantity
    EXPECT_EQ(held(), 5);
}

TEST(OrderTrackerTest, AnOrderEndsWhenTheCounterSaysSo) {
    const QString row = QStringLiteral("%1;1;demo;CU03;开仓;买入;100;5;0;0;10:00:00;-;-"),
                  working = row.arg(QStringLiteral("已报"));
    for (const bool hasClosed : {false, true}) {
        TAutoWorld world;
        world.Open(Buy, 5, Stops(90, 0));
        const TTrackedOrder& order = world.Tables.Orders().Get(Opening);
        const auto list = [&](const QStringList& rows) {
            world.Wait(6000);
            world.ListOrders(rows);
        };
        list({working});
        if (hasClosed) {
            world.Trades = false;
            for (int i = 0; i < 3; ++i)
                list({});  // an empty list at night doesn't end an order
            EXPECT_TRUE(order.Works());
            EXPECT_FALSE(order.IsMissed);
            world.ClosedOn = world.Time;
            world.Trades = true;
        }
        list({});
        EXPECT_TRUE(order.Works() && !order.IsMissed) << "one list may be wrong";
        list({});
        EXPECT_EQ(order.Works(), !hasClosed);
        EXPECT_EQ(order.IsMissed, !hasClosed);
        EXPECT_EQ(world.Warnings.filter(QStringLiteral("找不到它")).size(), hasClosed ? 0 : 1);
        list({working});
        EXPECT_TRUE(order.Works() && !order.IsMissed) << "it lives on when it is listed again";
        world.Deal(QStringLiteral("1"), 5);
        EXPECT_EQ(world.Tables.GetLotsToClose(Opening), 5);
    }
}

TEST(OrderTrackerTest, ALostOrderThatNoListHasIsToldOnceAlsoOverTheClose) {
    for (const int listsBefore : {0, 3}) {
        TAutoWorld world;
        world.Sender.Open(world.Tables.Add({EAutoKind::Order, {TAutoWorld::Leg(CU, Buy, 5)}, Stops(90, 0)}),
                          {U(100)}, {});
        world.Answer(QStringLiteral("数据读取失败"), EFate::Unknown);
        world.Warnings.clear();
        const auto list = [&world](int count) {
            for (int i = 0; i < count; ++i) {
                world.Wait(6000);
                world.ListOrders({QStringLiteral("已成;old;demo;CU03;开仓;卖出;100;5;5;0;09:50:00;-;-")});
            }
        };
        list(listsBefore);
        world.Trades = false;
        world.ClosedOn = world.Time.addSecs(1);
        const int asked = world.Asked;
        world.Wait(60000);
        EXPECT_EQ(world.Asked, asked) << "no list of the night tells more";
        world.Trades = true;
        list(4);
        EXPECT_EQ(world.Warnings.filter(QStringLiteral("找")).size(), 1) << listsBefore;
    }
}

TEST(OrderLedgerTest, EachAccountMayCountForItself) {
    TAutoWorld world;
    const QString other = QStringLiteral("0012");
    world.Book.SetAccounts({world.Demo, other});
    const QString no = world.Open(Buy, 5, Stops(90, 0));
    const auto deal = [&](const QString& account, int quantity) {
        world.Ticks += 2000;
        world.Report({.OrderNo = no,
                      .Account = account,
                      .State = QStringLiteral("已成"),
                      .Dealt = quantity,
                      .DealPrice = QStringLiteral("100"),
                      .IsOneDeal = true});
        return world.Tables.Held(Opening);
    };
    EXPECT_EQ(deal(other, 1), 0);
    EXPECT_EQ(deal(world.Demo, 2), 2);
    EXPECT_EQ(deal(other, 1), 2);
    EXPECT_TRUE(world.ListOrders({QStringLiteral("部成;1;demo;CU03;开仓;买入;100;5;2;0;10:00:00;-;-")}));
    EXPECT_EQ(deal(world.Demo, 3), 5);
}

TEST(OrderLedgerTest, NoReportCountsBeforeTheListAfterABreak) {
    TAutoWorld world;
    const QString no = world.Open(Buy, 5, Stops(90, 0));
    world.Ticks += 1000;
    world.Book.Doubt(world.Ticks);
    EXPECT_FALSE(world.Deal(no, 2));
    EXPECT_EQ(world.Tables.Held(Opening), 0);
    world.Ticks += 1000;
    EXPECT_TRUE(world.ListOrders({QStringLiteral("部成;1;demo;CU03;开仓;买入;100;5;2;0;10:00:00;-;-")}));
    EXPECT_TRUE(world.Deal(no, 3));
    EXPECT_EQ(world.Tables.Held(Opening), 5);
}

TEST(OrderTrackerTest, ALostOrderIsFoundInTheCountersList) {
    const QString row = QStringLiteral("已成;%1;demo;CU03;开仓;买入;100;5;5;0;10:00:00;-;-");
    const QString x = QStringLiteral("x"), y = QStringLiteral("y"), old = QStringLiteral("old"),
                  foreign = QStringLiteral("foreign");
    const struct {
        QStringList Before, After;
        size_t Lost;
        bool IsFound;
    } cases[] = {{{old}, {old, foreign, x}, 1, true},
                 {{old}, {old, foreign}, 1, false},
                 {{}, {x, y}, 1, false},
                 {{}, {x, y}, 2, true}};
    for (const auto& [before, after, lost, isFound] : cases) {
        TAutoWorld world;
        const auto list = [&](const QStringList& numbers, int wait) {
            QStringList rows;
            for (const QString& number : numbers)
                rows += row.arg(number);
            world.Ticks += wait;
            EXPECT_TRUE(world.ListOrders(rows));
        };
        list(before, 0);
        world.Ticks += 5;
        for (size_t i = 0; i < lost; ++i) {
            world.Sender.Open(
                world.Tables.Add({EAutoKind::Order, {TAutoWorld::Leg(CU, Buy, 5)}, Stops(90, 0)}), {U(100)},
                {});
            world.Answer(QStringLiteral("数据读取失败"), EFate::Unknown);
        }
        EXPECT_GT(world.Asked, 0);
        world.Warnings.clear();
        list(before, 1000);  // it may be listed some seconds late
        list(before, 6000);  // a single list may be wrong
        EXPECT_EQ(world.Warnings, QStringList());
        list(after, 6000);
        world.Quote(CU, 89, 91, 90);
        EXPECT_EQ(world.Sent.size(), isFound ? 2 * lost : lost);
        ASSERT_EQ(world.Warnings.size(), lost);
        EXPECT_EQ(world.Warnings[0].contains(QStringLiteral("受理了这笔委托")), isFound);
    }
}

TEST(OrderTrackerTest, ALostOrderIsFoundInTheFirstListWhenAReportCameBefore) {
    TAutoWorld world;
    world.Sender.Open(world.Tables.Add({EAutoKind::Order, {TAutoWorld::Leg(CU, Buy, 5)}, Stops(90, 0)}),
                      {U(100)}, {});
    world.Answer(QStringLiteral("数据读取失败"), EFate::Unknown);
    world.DealByHand(QStringLiteral("x"), Buy, EOpenClose::Open, 5);
    world.Ticks += 2000;
    world.ListOrders({QStringLiteral("已成;old;demo;CU03;开仓;买入;100;5;5;0;09:50:00;-;-"),
                      QStringLiteral("已成;x;demo;CU03;开仓;买入;100;5;5;0;10:00:00;-;-")});
    EXPECT_EQ(world.Tables.Orders().Get(Opening).Order.OrderNo, QStringLiteral("x"));
    EXPECT_EQ(world.Tables.GetLotsToClose(Opening), 5);
}

TEST(OrderTrackerTest, TotalsOfTheFirstCounterAreNotAddedUp) {
    TAutoWorld world;
    world.Counter = ECounterType::One;
    const QString no = world.Open(Buy, 5, Stops(90, 0));
    const auto report = [&](const char16_t* state, int dealt, const char* price) {
        world.Report({.OrderNo = no,
                      .State = QString::fromUtf16(state),
                      .Dealt = dealt,
                      .DealPrice = QString::fromLatin1(price)});
    };
    report(u"部成", 3, "10");
    report(u"部成", 3, "10");
    report(u"已成", 2, "12");  // only contains its own deal
    const auto held = world.Tables.GetRows(EAutoKind::Order, EAutoTable::Held, world.Time);
    ASSERT_EQ(held.size(), 1u);
    EXPECT_EQ(held[0].Filled, 5);
    EXPECT_DOUBLE_EQ(held[0].AveragePrice(), 10.8);
    EXPECT_EQ(held[0].Price, 10);
}

TEST(AutoViewsTest, RecordsAsLines) {
    TAutoWorld world;
    world.Deal(world.Open(Buy, 5, {true, false, 90, 0, -2, 0}), 5, QStringLiteral("100.5"));
    const QString link = world.Tables.Entry(First).Link;
    const auto line = [&](EAutoView view) {
        return GetViewLines(world.Tables, EAutoKind::Order, view, world.Time).value(0).remove(link);
    };
    EXPECT_EQ(line(EAutoView::Held),
              QStringLiteral("demo||cu03|1|1|5|5|100.50|100.50|3|1||2026-1-5 10:00:00"));
    EXPECT_EQ(line(EAutoView::StopSettings), QStringLiteral("-1|0|90.00|0.00|-2|0|"));
    EXPECT_EQ(line(EAutoView::Closed), QString());
}
