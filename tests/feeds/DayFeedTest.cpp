#include "feeds/DayFeed.h"

#include "feeds/FeedFixture.h"
#include "standin/SlowLine.h"

using datacenter::EPeriodKind;

namespace feeds {
namespace {

/// The time and volume of each record, whether ticks or minutes.
std::vector<std::pair<quint32, quint32>> Records(const TDayFeed& feed) {
    std::vector<std::pair<quint32, quint32>> records;
    for (const auto& tick : feed.Ticks())
        records.emplace_back(tick.Time, tick.Volume);
    for (const auto& minute : feed.Minutes())
        records.emplace_back(minute.Time, minute.Volume);
    return records;
}

class DayFeedTest : public TFeedTest, public testing::WithParamInterface<EPeriodKind> {
protected:
    bool Loads(TDayFeed& feed, foundation::TSec1900 day = 0) {
        bool isLoaded = false;
        const auto waiting = QObject::connect(&feed, &TDayFeed::Loaded, [&isLoaded] { isLoaded = true; });
        feed.Load(Code, day);
        const bool came = WaitFor([&] { return isLoaded; });
        QObject::disconnect(waiting);
        return came;
    }
};

TEST_P(DayFeedTest, GrowsIntoWhatTheServerHas) {
    Connect(Tuesday + 11 * 3600 + 29 * 60 + 35);  // shortly before the noon break
    TDayFeed live(Market.Services(), GetParam());
    Follow(live);
    ASSERT_TRUE(Loads(live));
    Trade(60);
    TDayFeed fresh(Market.Services(), GetParam());
    OnHistory = [&fresh](const datacenter::THisEventParam& answer) { fresh.TakeHistory(answer); };
    ASSERT_TRUE(Loads(fresh));
    EXPECT_EQ(Records(live), Records(fresh));
    EXPECT_EQ(Records(live).back().second, DayVolume());
}

TEST_P(DayFeedTest, KeepsEveryTradeWhileTheAnswerIsOnItsWay) {
    Connect(Tuesday + 10 * 3600 + 5);
    TDayFeed feed(Market.Services(), GetParam());
    Follow(feed);
    feed.Load(Code);
    ASSERT_TRUE(WaitFor([&] {
        Exchange.advance(30);
        return !feed.IsLoading();
    }));
    Settle();
    const auto live = Records(feed);
    ASSERT_TRUE(Loads(feed));
    EXPECT_EQ(live, Records(feed));
}

/// The user leaves the code while an answer is on its way. When he returns, that answer lacks the trades
/// since then.
TEST_P(DayFeedTest, ComingBackToACodeLosesNoTrade) {
    Connect(Tuesday + 10 * 3600 + 5);
    TDayFeed feed(Market.Services(), GetParam());
    Follow(feed);
    ASSERT_TRUE(Loads(feed));  // opens the connection
    standin::SetSlowLine("0.2,0.2,0");
    feed.Load(Code);
    QElapsedTimer asked;
    asked.start();
    ASSERT_TRUE(WaitFor([&] { return asked.elapsed() > 30; }));
    standin::SetSlowLine("off");  // only for what the server sends from now on
    feed.Load(OtherCode);
    Trade(60);
    ASSERT_TRUE(Loads(feed));
    const auto live = Records(feed);
    TDayFeed fresh(Market.Services(), GetParam());
    Follow(fresh);
    ASSERT_TRUE(Loads(fresh));
    EXPECT_EQ(live, Records(fresh));
}

TEST_P(DayFeedTest, AMondayBeginsWithTheWeekendsNight) {
    JoinWeekends();
    Connect(Monday + 9 * 3600 - 5);
    TDayFeed feed(Market.Services(), GetParam());
    Follow(feed);
    ASSERT_TRUE(Loads(feed));
    const size_t night = Records(feed).size();
    EXPECT_EQ(Records(feed).front().first / 86400, Monday / 86400 - 2);
    EXPECT_EQ(Records(feed).back().second, DayVolume());
    Trade(10);
    ASSERT_EQ(Records(feed).size(), night + 1);
    const quint32 first = Records(feed)[night].second - Records(feed)[night - 1].second;
    EXPECT_EQ(first, Ticks()[1].Volume - Ticks()[0].Volume);
    ASSERT_TRUE(Loads(feed));
    EXPECT_EQ(Records(feed)[night].second - Records(feed)[night - 1].second, first);

    ASSERT_TRUE(Loads(feed, feed.DayBefore()));
    EXPECT_EQ(feed.Day(), Monday - 3 * 86400) << "the Saturday was part of the Monday";
    EXPECT_FALSE(feed.IsCurrent());
    const auto before = Records(feed);
    EXPECT_EQ(before.front().first / 86400, feed.Day() / 86400);
    Trade(10);
    EXPECT_EQ(Records(feed), before);
}

TEST_P(DayFeedTest, ANewDayTakesThePlaceOfTheOld) {
    Connect(Tuesday + 14 * 3600);
    TDayFeed feed(Market.Services(), GetParam());
    Follow(feed);
    ASSERT_TRUE(Loads(feed));
    Exchange.setNow(Tuesday + 86400 + 9 * 3600 - 5);
    SetClock(Exchange.now());
    Trade(10);
    EXPECT_TRUE(WaitFor([&] { return Records(feed).size() == 1; })) << Records(feed).size();
    EXPECT_EQ(feed.Day(), Tuesday + 86400);
}

TEST_P(DayFeedTest, InventsNothingWhileTheServerIsAway) {
    Connect(Tuesday + 14 * 3600);
    const standin::TPorts ports = Exchange.ports();
    Exchange.stop();
    ASSERT_TRUE(WaitFor([this] { return !Market.Services().Center.IsLive(Code); }));
    TDayFeed feed(Market.Services(), GetParam());
    Follow(feed);
    feed.Load(Code);
    feed.QuotesUpdated();
    EXPECT_TRUE(feed.IsLoading());
    EXPECT_TRUE(Records(feed).empty()) << "the last quote says nothing of the minutes before it";

    Exchange.advance(60);
    ASSERT_TRUE(Exchange.start(ports));
    ASSERT_TRUE(WaitFor([&] { return !Records(feed).empty() && !feed.IsLoading(); }));
    EXPECT_GT(Records(feed).size(), 100u);
    EXPECT_EQ(Records(feed).back().second, DayVolume());
}

INSTANTIATE_TEST_SUITE_P(Kinds, DayFeedTest, testing::Values(EPeriodKind::Ticks, EPeriodKind::Minutes),
                         [](const auto& info) {
                             return info.param == EPeriodKind::Ticks ? "Ticks" : "Minutes";
                         });

}  // namespace
}  // namespace feeds
