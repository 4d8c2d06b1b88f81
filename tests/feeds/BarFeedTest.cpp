#include "feeds/BarFeed.h"

#include "feeds/FeedFixture.h"

using namespace datacenter;
using feeds::TBarFeed;

namespace feeds {
namespace {

class BarFeedTest : public TFeedTest {
protected:
    static bool IsReady(const TBarFeed& feed) { return !feed.IsWaiting() && !feed.Bars().empty(); }
};

struct TLiveCase {
    const char* Name;
    EPeriodKind Kind;
    int Multiplier;
    int StartMinute;
    bool JoinsWeekends = false;
};
class LiveBarsTest : public BarFeedTest, public testing::WithParamInterface<TLiveCase> {};

// Ten minutes with trades, across the ends of bars, of a break, and of a day that has no trades yet.
TEST_P(LiveBarsTest, EqualAFreshLoad) {
    const TLiveCase& test = GetParam();
    if (test.JoinsWeekends) JoinWeekends();
    Connect(Monday + test.StartMinute * 60 + 35);
    const TDataID id{Code, test.Kind, test.Multiplier};
    TBarFeed live(Market.Services());
    Follow(live);
    live.Load(id, 60);
    ASSERT_TRUE(WaitFor([&] { return IsReady(live); }));
    Trade(600);

    TBarFeed fresh(Market.Services());
    OnHistory = [&fresh](const THisEventParam& answer) { fresh.TakeHistory(answer); };
    fresh.Load(id, 60);
    ASSERT_TRUE(WaitFor([&] { return IsReady(fresh); }));
    const size_t count = std::min(live.Bars().size(), fresh.Bars().size());
    ASSERT_GT(count, 20u);
    for (size_t i = 1; i < count; ++i) {
        const TKLineBar &bar = live.Bars()[live.Bars().size() - i],
                        &expected = fresh.Bars()[fresh.Bars().size() - i];
        ASSERT_EQ(bar.Time, expected.Time) << i;
        EXPECT_EQ(bar.Open, expected.Open) << i;
        EXPECT_EQ(bar.High, expected.High) << i;
        EXPECT_EQ(bar.Low, expected.Low) << i;
        EXPECT_EQ(bar.Close, expected.Close) << i;
        EXPECT_EQ(bar.Volume, expected.Volume) << i;
        EXPECT_EQ(bar.OpenInterest, expected.OpenInterest) << i;
        EXPECT_EQ(bar.Settlement, expected.Settlement) << i;
        // Servers round down the amount of each base bar, so a bar that was loaded before its end may differ
        // a little.
        EXPECT_NEAR(bar.Amount, expected.Amount, 10) << i;
        EXPECT_NEAR(bar.Average, expected.Average, 1) << i;
    }
}

INSTANTIATE_TEST_SUITE_P(Periods, LiveBarsTest,
                         testing::ValuesIn(std::initializer_list<TLiveCase>{
                             {"Second", EPeriodKind::Ticks, 1, 600},
                             {"HalfMinute", EPeriodKind::Ticks, 30, 685},
                             {"Minute", EPeriodKind::MinuteBars, 1, 685},
                             {"ThreeMinutesOverTheOpening", EPeriodKind::MinuteBars, 3, 535},
                             {"TenMinutes", EPeriodKind::FiveMinuteBars, 2, 603},
                             {"Day", EPeriodKind::Day, 1, 536},
                             {"DayInTheMiddle", EPeriodKind::Day, 1, 600},
                             {"Week", EPeriodKind::Week, 1, 536},
                             {"Month", EPeriodKind::Month, 1, 600},
                             {"DayAfterAJoinedWeekend", EPeriodKind::Day, 1, 535, true},
                             {"WeekAfterAJoinedWeekend", EPeriodKind::Week, 1, 535, true},
                             {"HourAfterAJoinedWeekend", EPeriodKind::FiveMinuteBars, 12, 535, true},
                             {"SecondAfterAJoinedWeekend", EPeriodKind::Ticks, 1, 535, true},
                             {"DayInTheWeekendsNight", EPeriodKind::Day, 1, 60 - 2 * 1440, true},
                         }),
                         [](const auto& info) { return std::string(info.param.Name); });

/// Charts request older bars of their other codes while the first ones are still being loaded.
TEST_F(BarFeedTest, ReachesBackAsSoonAsItsFirstBarsHaveCome) {
    Connect(Monday + 10 * 3600);
    TBarFeed feed(Market.Services());
    Follow(feed);
    feed.Load({Code, EPeriodKind::Day, 1}, 60);
    const quint32 wanted = Monday - 300 * foundation::SecondsPerDay;
    feed.ReachBack(wanted);
    EXPECT_TRUE(WaitFor([&] { return IsReady(feed) && feed.Bars().front().Time <= wanted; }));
}

/// A server that has just started may have no history yet.
TEST_F(BarFeedTest, AsksAgainAfterAnEmptyAnswer) {
    Connect(Monday + 10 * 3600);
    TProductTradeTime times;
    Market.Services().Codes.GetProductTradeTime(Code, times);
    Exchange.setTradeTime(Code.Market, {});  // without sessions there are no bars
    TBarFeed feed(Market.Services());
    Follow(feed);
    bool isAnswered = false;
    QObject::connect(&feed, &TBarFeed::Loaded, [&isAnswered] { isAnswered = true; });
    feed.Load({Code, EPeriodKind::Day, 1}, 60);
    ASSERT_TRUE(WaitFor([&] { return isAnswered; }));
    EXPECT_LE(feed.Bars().size(), 1u);
    Exchange.setTradeTime(Code.Market, times);
    ASSERT_TRUE(WaitFor([&] { return feed.Bars().size() >= 60 && !feed.IsWaiting(); }));

    // The same for older bars.
    const size_t count = feed.Bars().size();
    Exchange.setTradeTime(Code.Market, {});
    ASSERT_GT(feed.RequestOlder(60), 0);
    ASSERT_TRUE(WaitFor([&] { return !feed.IsWaiting(); }));
    EXPECT_EQ(feed.Bars().size(), count);
    Exchange.setTradeTime(Code.Market, times);
    EXPECT_TRUE(WaitFor([&] { return feed.Bars().size() >= count + 60; }));
}

/// After a lost connection or at a new day, all pages load again, in any order.
TEST_F(BarFeedTest, WhatTheUserWantedLastComesFirst) {
    Connect(Monday + 10 * 3600);
    std::vector<std::unique_ptr<TBarFeed>> feeds;
    std::vector<int> loaded;
    for (int i = 0; i < 3; ++i) {
        feeds.push_back(std::make_unique<TBarFeed>(Market.Services()));
        QObject::connect(feeds.back().get(), &TBarFeed::Loaded, [&loaded, i] { loaded.push_back(i); });
    }
    const TDataID id{Code, EPeriodKind::Day, 1};
    OnHistory = [&](const THisEventParam& answer) {
        for (const auto& feed : feeds)
            feed->TakeHistory(answer);
    };
    for (const int i : {0, 1, 2}) {
        feeds[size_t(i)]->Load(id, 60);
        ASSERT_TRUE(WaitFor([&] { return IsReady(*feeds[size_t(i)]); }));
    }
    feeds[1]->Load(id, 60);  // doesn't need a request
    loaded.clear();
    OnReset = [&](const TQuoteCode&) {
        for (const auto& feed : feeds)
            feed->Load(id, 60, true);
    };
    Exchange.resetCode(Code);
    ASSERT_TRUE(WaitFor([&] { return loaded.size() == 3; }));
    std::erase(loaded, 0);  // may be sent before the others have made their requests
    EXPECT_EQ(loaded, (std::vector{1, 2}));
}

}  // namespace
}  // namespace feeds
