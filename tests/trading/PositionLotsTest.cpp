// Tests of how much of a position may still be closed automatically, according to deals and the counter's
// lists.

#include "trading/auto/CounterCompare.h"
#include "trading/AutoWorld.h"

using namespace trading;

namespace {

using enum EPositionEvent;

constexpr TOrderId A{1}, B{2}, Others = TOrderId::None;

/// Two orders with a stop, and the lots that each of them has bought.
std::vector<TPositionEvent> Lots(int a, int b) {
    return {{Armed, A, a}, {Armed, B, b}, {Opened, A, a}, {Opened, B, b}};
}

}  // namespace

TEST(PositionLotsTest, WhatIsWatchedAfterEachCourse) {
    const struct {
        const char* What;
        int OfA, OfB;  // lots of A and B before the steps
        std::vector<TPositionEvent> Steps;
        int WatchedA, WatchedB, Free;
    } cases[] = {
        {"the user's own go first", 2, 0, {{Opened, Others, 3}, {Closed, Others, 3}}, 2, 0, 0},
        {"then the machine's, the oldest first", 2, 2, {{Closed, Others, 3}}, 0, 1, 0},
        {"but those that nothing watches before", 2, 2, {{Unwatched, B}, {Closed, Others, 2}}, 2, 0, 0},
        {"what the user was told to close goes before his own",
         2,
         2,
         {{Opened, Others, 3}, {Told, B, 2}, {Closed, Others, 2}},
         2,
         0,
         3},
        {"but no more than that", 2, 5, {{Opened, Others, 3}, {Told, B, 1}, {Closed, Others, 2}}, 2, 4, 2},
        {"nor what needn't be closed any more",
         2,
         2,
         {{Opened, Others, 3}, {Told, B, 2}, {Told, B, 0}, {Closed, Others, 2}},
         2,
         2,
         1},
        {"what was taken off stays off", 2, 0, {{Closed, Others, 2}, {Opened, Others, 2}}, 0, 0, 2},
        {"a later break changes nothing", 2, 2, {{Closed, Others, 2}, {Unwatched, A}}, 0, 2, 0},
        {"what goes out is watched no more", 5, 2, {{Sent, A, 5}}, 0, 2, 0},
        {"its rest is the user's, and goes first",
         5,
         2,
         {{Sent, A, 5}, {Closed, A, 2}, {Ended, A, 3}, {Closed, Others, 3}},
         0,
         2,
         0},
        {"what works is closed by others last", 2, 2, {{Sent, A, 2}, {Closed, Others, 2}}, 0, 0, 0},
        {"a late deal goes to its own lot", 5, 2, {{Sent, A, 5}, {Ended, A, 5}, {Closed, A, 5}}, 0, 2, 0},
        {"a deal that is known late was closed already",
         0,
         2,
         {{Armed, A, 4}, {Opened, A, 2}, {Sent, A, 2}, {Closed, A, 4}, {Opened, A, 2}},
         0,
         2,
         0},
        {"a closing deal that is known before its order leaves what is opened later",
         0,
         2,
         {{Armed, A, 5}, {Opened, A, 3}, {Closed, A, 3}, {Opened, A, 2}, {Sent, A, 3}},
         2,
         2,
         0},
        {"also when others' closings have left it nothing but what is watched",
         3,
         0,
         {{Sent, A, 1}, {Ended, A, 1}, {Closed, A, 2}, {Sent, A, 2}, {Closed, Others, 1}},
         0,
         0,
         0},
        {"no more than it ordered is the machine's", 2, 0, {{Opened, A, 48}}, 2, 0, 48},
        {"lists lack the user's own first", 2, 0, {{Opened, Others, 3}, {Missing, Others, 4}}, 1, 0, 0},
        {"and nothing that is being closed", 2, 2, {{Sent, A, 2}, {Missing, Others, 3}}, 0, 0, 0},
    };
    for (const auto& [what, ofA, ofB, steps, watchedA, watchedB, free] : cases) {
        std::vector<TPositionEvent> all = Lots(ofA, ofB);
        all.insert(all.end(), steps.begin(), steps.end());
        TPositionLots positionLots;
        for (const TPositionEvent& step : all)
            ApplyPositionEvent(positionLots, step);
        EXPECT_EQ(positionLots.Lots[A].Watched, watchedA) << what;
        EXPECT_EQ(positionLots.Lots[B].Watched, watchedB) << what;
        EXPECT_EQ(positionLots.Free, free) << what;
    }
}

TEST(PositionLotsTest, AListCountsWhenASecondOneAgrees) {
    constexpr EBuySell Buy = EBuySell::Buy, Sell = EBuySell::Sell;
    constexpr TOrderId Opening{0};
    TAutoWorld world;
    const auto list = [&world](int bought, int wait = 5000) {
        world.Ticks += wait;
        return world.ListPosition(bought);
    };
    const auto watched = [&world] { return world.Tables.GetLotsToClose(Opening); };
    const auto lost = [&world] {  // taken by other people's deals, and missing in lists
        const TPositionState state = world.Tables.GetPositions().at(0);
        return std::pair(state.TakenByDeals, state.Missing);
    };
    // Three lots are older, two were bought automatically. Selling three by hand doesn't affect the stop.
    world.Deal(world.Open(Buy, 2, {true, false, 90, 0, 0, 0}), 2);
    EXPECT_TRUE(list(5));
    world.DealByHand(QStringLiteral("h1"), Sell, EOpenClose::Close, 3);
    EXPECT_EQ(watched(), 2);
    EXPECT_FALSE(list(0));  // an empty list, or one from before the deal
    EXPECT_TRUE(list(2));
    EXPECT_FALSE(list(1));
    EXPECT_FALSE(list(0, 1000));
    EXPECT_EQ(watched(), 2);
    EXPECT_EQ(lost(), std::pair(0, 0));
    EXPECT_TRUE(list(0));
    EXPECT_EQ(watched(), 1);  // both lists lacked one lot
    EXPECT_EQ(lost(), std::pair(0, 1));
    EXPECT_TRUE(list(2));  // it wasn't missing after all
    EXPECT_EQ(watched(), 2);
    EXPECT_EQ(lost(), std::pair(0, 0));

    // Lots that were closed by hand aren't watched again, whatever is bought later.
    world.DealByHand(QStringLiteral("h2"), Sell, EOpenClose::Close, 2);
    EXPECT_EQ(lost(), std::pair(2, 0));
    world.DealByHand(QStringLiteral("h3"), Buy, EOpenClose::Open, 2);
    EXPECT_TRUE(list(2));
    EXPECT_EQ(watched(), 0);
    world.Quote(CU, 80, 81, 80);
    EXPECT_EQ(world.Sent.size(), 1u);
}

TEST(PositionLotsTest, AListThatIsOlderThanASaleBringsNoLostStopBack) {
    TAutoWorld world;
    const auto list = [&world](int bought) {
        world.Ticks += 6000;
        world.ListPosition(bought);
        return world.Tables.GetLotsToClose(TOrderId(0));
    };
    const QString no = world.Open(EBuySell::Buy, 5, {true, false, 90, 0, 0, 0});
    world.Deal(no, 3);
    world.Deal(no, 2);
    list(0);
    EXPECT_EQ(list(0), 0);  // missing in two lists
    world.DealByHand(QStringLiteral("h1"), EBuySell::Buy, EOpenClose::Open, 4);
    list(4);
    world.DealByHand(QStringLiteral("h2"), EBuySell::Sell, EOpenClose::Close, 2);
    EXPECT_EQ(list(4), 0);  // a list from before the sale
    EXPECT_EQ(list(2), 0);
    EXPECT_EQ(list(5), 3);  // three lots are back
}

TEST(PositionLotsTest, LotsThatVanishAreNotThoseBoughtLater) {
    for (const std::vector<int>& deals : {std::vector{10}, std::vector{6, 4}}) {
        TAutoWorld world;
        const QString no = world.Open(EBuySell::Buy, 10, {true, false, 90, 0, 0, 0});
        for (const int lots : deals)
            world.Deal(no, lots);
        world.Ticks += 2000;
        world.ListPosition(0);
        world.DealByHand(QStringLiteral("h1"), EBuySell::Buy, EOpenClose::Open, 3);
        for (int times = 0; times < 2; ++times) {
            world.Ticks += 5000;
            world.ListPosition(3);
        }
        EXPECT_EQ(world.Tables.GetLotsToClose(TOrderId(0)), 0);
        EXPECT_EQ(world.Tables.GetPositions().at(0).Missing, 10);
    }
}

TEST(PositionLotsTest, ASaleThatIsKnownLateExplainsWhatListsLack) {
    TAutoWorld world;
    const QString no = world.Open(EBuySell::Buy, 3, {true, false, 90, 0, 0, 0});
    world.Deal(no, 2);
    world.Deal(no, 1);
    for (int times = 0; times < 2; ++times) {
        world.Ticks += 6000;
        world.ListPosition(0);
    }
    EXPECT_TRUE(world.Tables.IsUnsettled());
    EXPECT_FALSE(world.Tables.IsClosed(TOrderId(0)));
    world.DealByHand(QStringLiteral("h1"), EBuySell::Sell, EOpenClose::Close, 3);
    EXPECT_FALSE(world.Tables.IsUnsettled());
    EXPECT_TRUE(world.Tables.IsClosed(TOrderId(0)));
}

TEST(PositionLotsTest, ADealThatOnlyAListCanCountKeepsItsPlace) {
    TAutoWorld world;
    world.Deal(world.Open(EBuySell::Buy, 2, {true, false, 90, 0, 0, 0}), 2);
    // Bought elsewhere, and sold before the order was listed.
    world.Ticks += 2000;
    EXPECT_FALSE(world.Report({.OrderNo = QStringLiteral("h1"),
                               .Account = world.Demo,
                               .Dealt = 1,
                               .DealPrice = QStringLiteral("100"),
                               .IsOneDeal = true}));
    world.DealByHand(QStringLiteral("h2"), EBuySell::Sell, EOpenClose::Close, 1);
    EXPECT_EQ(world.Tables.GetLotsToClose(TOrderId(0)), 1);
    world.Ticks += 2000;
    world.ListOrders({QStringLiteral("已成;h1;demo;CU03;开仓;买入;100;1;1;0;10:00:00")});
    EXPECT_EQ(world.Tables.GetLotsToClose(TOrderId(0)), 2);
}

TEST(PositionLotsTest, AListMayLackTheNewestDealThoughItWasKnownLate) {
    TPositionLog log([](TLedgerId) { return Others; }, true);
    log.AddDeal(TLedgerId{0}, true, 3, 1000);
    log.Add({Armed, A, 1}, 3000);
    log.AddDeal(TLedgerId{1}, true, 2, 2000);
    EXPECT_TRUE(log.Compare(3, 9000, true));
    EXPECT_EQ(log.Behind(), 2);
}

TEST(PositionLotsTest, AListThatMayBeOlderThanADealSaysNothing) {
    TAutoWorld world;
    TOrderTracker rules(world.Book, [](TOrderId) {});
    TCounterCompare compare(world, world.Book, world.Tables, rules, [&world] { return world.Others(); });
    QString orders = QStringLiteral("成功|状态;委托号|已成;1;demo;CU03;开仓;买入;100;2;2;0;10:00:00");
    const auto listNothing = [&](qint64 wait) {
        world.Wait(wait);
        const QString positions = QStringLiteral("成功|序号;客户号;合约;买卖;数量");
        const bool isSure =
            compare.TakeLists(world.Demo, {{true, positions}, {true, orders}, world.Ticks, world.Ticks});
        world.Wait(0);
        return isSure;
    };
    const auto watched = [&world] { return world.Tables.GetLotsToClose(TOrderId(0)); };
    world.Deal(world.Open(EBuySell::Buy, 2, {true, false, 90, 0, 0, 0}), 2);
    EXPECT_FALSE(listNothing(900));
    // On the same day, the list may lack the latest deal for hours.
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(listNothing(6000));
    EXPECT_EQ(watched(), 2);
    EXPECT_EQ(world.Warnings, QStringList());
    EXPECT_EQ(world.Logs.filter(QStringLiteral("还没有最后成交的2手")).size(), 1);

    // After the close, counters settle the day, and their lists are empty.
    EXPECT_FALSE(compare.Tick());
    world.Trades = false;
    world.ClosedOn = world.Time.addSecs(3600);
    world.Time = world.Time.addDays(1);
    orders = orders.section(u'|', 0, 1);
    EXPECT_TRUE(compare.Tick());
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(listNothing(6000));
    EXPECT_TRUE(compare.Tick());
    EXPECT_EQ(watched(), 2);

    world.Trades = true;
    EXPECT_FALSE(compare.Tick());
    EXPECT_FALSE(listNothing(6000));  // the first list that counts
    EXPECT_EQ(watched(), 2);
    EXPECT_TRUE(listNothing(6000));
    EXPECT_EQ(watched(), 0);
    ASSERT_EQ(world.Warnings.size(), 1);  // a message, not only a line in the log
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("少了2手")));

    // If the lots are listed again later, that is noticed without a special reason to load the list.
    world.Ticks += 15000;
    EXPECT_FALSE(compare.Tick());
    EXPECT_TRUE(world.ListPosition(2));
    EXPECT_EQ(watched(), 2);
    world.Ticks += 15000;
    EXPECT_TRUE(compare.Tick());
}

TEST(PositionLotsTest, AClosingOrderOfTheUsersThatBindsAStopIsToldOnce) {
    TAutoWorld world;
    world.Deal(world.Open(EBuySell::Buy, 3, {true, false, 90, 0, 0, 0}), 3);
    world.ListPosition(4);  // includes one lot of the user's own
    const QString sale = QStringLiteral("9");
    world.Book.Claim({sale, world.Demo, QStringLiteral("CU03"), EBuySell::Sell, EOpenClose::Close,
                      QStringLiteral("120"), 3},
                     0, world.Ticks, world.Time);
    // An order for another contract has no answer, perhaps all night. It must not delay messages about this
    // one.
    world.Sender.Open(world.Tables.Add({EAutoKind::Order, {TAutoWorld::Leg(ZN, EBuySell::Buy, 1)}}), U(100),
                      {});
    const auto wait = [&world] {
        for (int i = 0; i < 7; ++i)
            world.Wait(1000);
        return world.Warnings.size();
    };
    world.Wait(1000);
    EXPECT_EQ(world.Warnings, QStringList()) << "it may deal at once";
    EXPECT_EQ(wait(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("有2手被还没有成交的平仓委托占用")));
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("只自动平掉其余1手")));
    // The user knows about his own deals and cancels.
    world.Deal(sale, 2);
    EXPECT_EQ(wait(), 1);
    world.Report({.OrderNo = sale, .State = QStringLiteral("已撤")});
    EXPECT_EQ(wait(), 1);
    EXPECT_EQ(world.Tables.GetPositions().at(0).Watched, 2);
}

TEST(PositionLotsTest, OneListThatLacksTheUsersOrderFreesNoLots) {
    TAutoWorld world;
    world.Deal(world.Open(EBuySell::Buy, 3, {true, false, 90, 0, 0, 0}), 3);
    const auto look = [&world](const QStringList& orders) {
        world.Ticks += 5000;
        world.ListOrders(orders);
        world.Quote(CU, 89, 90, 89);
        return world.Sent.size();
    };
    EXPECT_EQ(look({QStringLiteral("已报;9;demo;CU03;平仓;卖出;120;2;0;0;10:00:00;-;-")}), 2);
    EXPECT_EQ(world.Sent.back().Order.Quantity, 1);
    world.Deal(world.Answer(), 1);
    EXPECT_EQ(look({}), 2) << "it may be damaged";
    EXPECT_EQ(look({}), 3);
    EXPECT_EQ(world.Sent.back().Order.Quantity, 2);
}

TEST(PositionLotsTest, ALegThatIsClosedByHandLeavesTheOthersAlone) {
    TAutoWorld world;
    TAutoEntry entry{EAutoKind::Spread,
                     {TAutoWorld::Leg(CU, EBuySell::Buy, 3), TAutoWorld::Leg(AL, EBuySell::Sell, 3)}};
    entry.Spread = {ESpreadKind::Bull, 10, 20, 0, 0};
    world.Tables.Add(entry);
    world.Quote(AL, 1, 1, 100);
    world.Quote(CU, 1, 1, 110);
    const QString first = world.Answer(), second = world.Answer();
    world.Deal(first, 3);
    world.Deal(second, 3);
    world.DealByHand(QStringLiteral("h1"), EBuySell::Sell, EOpenClose::Close, 3);
    const TEntryId other = world.Tables.Add({EAutoKind::Order, {TAutoWorld::Leg(ZN, EBuySell::Buy, 1)}});
    world.Sender.Open(other, U(100), {});
    EXPECT_EQ(world.Warnings, QStringList());  // it may be a deal of an order that has no answer yet
    world.Answer();
    world.Wait(1000);
    world.Wait(5000);
    world.Wait(5000);
    ASSERT_EQ(world.Warnings.size(), 1);
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("没有对冲")));
    EXPECT_TRUE(world.Warnings[0].contains(QStringLiteral("请平掉：demo AL03 卖出的3手")));
}
