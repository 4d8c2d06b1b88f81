#include "feeds/DealFeed.h"

#include "feeds/FeedFixture.h"

#include <numeric>

using pages::TDeal;

namespace feeds {
namespace {

class DealFeedTest : public TFeedTest {
protected:
    void Open(int pageSize, bool all = false) {
        feed_.emplace(Market.Services(), pageSize);
        Follow(*feed_);
        if (all)
            feed_->LoadAll(Code);
        else
            feed_->Load(Code);
        ASSERT_TRUE(WaitFor([&] { return feed_->IsLoaded(); }));
    }
    void PageBack() {
        int pages = 0;
        const auto counting = QObject::connect(&*feed_, &TDealFeed::OlderLoaded, [&pages] { ++pages; });
        feed_->LoadOlder();
        EXPECT_FALSE(feed_->LoadOlder()) << "one at a time";
        EXPECT_TRUE(WaitFor([&] { return pages > 0; }));
        QObject::disconnect(counting);
    }
    quint32 TotalVolume() const {
        const std::vector<TDeal>& deals = feed_->Deals();
        return std::accumulate(deals.begin(), deals.end(), 0u,
                               [](quint32 sum, const TDeal& deal) { return sum + deal.Volume; });
    }

    std::optional<TDealFeed> feed_;
};

TEST_F(DealFeedTest, PagesJoinToTheWholeDay) {
    Connect(datacenter::TestMorning);
    Open(120);
    EXPECT_EQ(feed_->Deals().size(), 119u) << "the first record only tells what the next is measured from";
    Trade(30);  // between loading two pages
    while (feed_->HasOlder())
        PageBack();
    EXPECT_EQ(feed_->Deals().size(), Ticks().size() - 1);
    EXPECT_EQ(TotalVolume(), DayVolume());
    EXPECT_TRUE(std::is_sorted(feed_->Deals().begin(), feed_->Deals().end(),
                               [](const TDeal& a, const TDeal& b) { return a.TotalVolume < b.TotalVolume; }));
    EXPECT_FALSE(feed_->LoadOlder());
}

TEST_F(DealFeedTest, TradesWhileAnswersAreOnTheirWayAreRows) {
    // All trades of a Monday need two answers.
    JoinWeekends();
    Connect(Monday + 10 * 3600);
    for (const bool all : {false, true}) {
        SCOPED_TRACE(all);
        feed_.emplace(Market.Services(), 100);
        Follow(*feed_);
        all ? feed_->LoadAll(Code) : feed_->Load(Code);
        ASSERT_TRUE(WaitFor([&] {
            Exchange.advance(30);
            return feed_->IsLoaded();
        }));
        Settle();
        const std::vector<datacenter::TTickRecord> ticks = Ticks();
        const size_t count = std::min(feed_->Deals().size(), ticks.size() - 1);
        for (size_t i = 1; i <= count; ++i)
            ASSERT_EQ(feed_->Deals()[feed_->Deals().size() - i].Time, ticks[ticks.size() - i].Time) << i;
    }
}

TEST_F(DealFeedTest, TheFirstTradeOfANewDayIsARow) {
    Connect(Tuesday + 14 * 3600 + 59 * 60);
    Open(50);
    Exchange.setNow(Tuesday + 86400 + 8 * 3600 + 59 * 60 + 50);
    SetClock(Exchange.now());
    Trade(30);
    const std::vector<TDeal>& deals = feed_->Deals();
    const auto first = std::find_if(deals.begin(), deals.end(),
                                    [](const TDeal& deal) { return deal.Time >= Tuesday + 86400; });
    ASSERT_NE(first, deals.end());
    EXPECT_EQ(first->Volume, Ticks()[1].Volume);
}

// The trades of Friday night are included in the totals of the Monday, and in its header.
TEST_F(DealFeedTest, AMondaysTradesAddUpToItsVolume) {
    const struct {
        int Minute;  // of the Monday
        bool All;
    } cases[] = {{545, false}, {545, true}, {540, false}, {300, false}, {300, true}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.Minute);
        JoinWeekends();
        Connect(Monday + one.Minute * 60 - 5);
        Open(100, one.All);
        if (one.Minute >= 540) Trade(20);
        while (feed_->HasOlder())
            PageBack();
        EXPECT_EQ(feed_->Deals().front().Time / 86400, Monday / 86400 - 2);
        EXPECT_EQ(TotalVolume(), DayVolume());
        OnHistory = nullptr;
        OnQuote = nullptr;
        OnSnapshot = nullptr;
        feed_.reset();
        Market.Shutdown();
        Exchange.stop();
    }
}

}  // namespace
}  // namespace feeds
