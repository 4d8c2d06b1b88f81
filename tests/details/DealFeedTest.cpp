#include "details/DealFeed.h"

#include <numeric>

#include "DetailsFixture.h"

using namespace details;
using foundation::SecondsPerDay;

namespace {

/// A page that is nothing but its trades.
class TFeedPage : public pages::TPageComponent {
public:
    TFeedPage(datacenter::TMarketServices& services, int pageSize) : Feed(services, pageSize, nullptr) {
        QObject::connect(&Feed, &TDealFeed::OlderLoaded, [this] { ++Pages; });
    }
    QList<datacenter::TQuoteCode> GetCodes() override { return {Feed.Code()}; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override { Feed.TakeQuote(change); }
    void OnHisData(const datacenter::THisEventParam& answer) override { Feed.TakeAnswer(answer); }

    TDealFeed Feed;
    int Pages = 0;
};

class DealFeedTest : public TDetailsTest {
protected:
    void Open(const datacenter::TQuoteCode& code, int pageSize) {
        page_.emplace(*services_, pageSize);
        live_.Add(*page_);
        page_->Feed.Load(code);
        ASSERT_TRUE(live_.Subscribe());
        ASSERT_TRUE(WaitFor([&] { return page_->Feed.IsLoaded(); }));
    }
    void PageBack() {
        const int before = page_->Pages;
        ASSERT_TRUE(page_->Feed.LoadOlder());
        EXPECT_FALSE(page_->Feed.LoadOlder());  // one at a time
        ASSERT_TRUE(WaitFor([&] { return page_->Pages > before; }));
    }
    quint32 TotalVolume() const {
        const std::vector<pages::TDeal>& deals = page_->Feed.Deals();
        return std::accumulate(deals.begin(), deals.end(), 0u,
                               [](quint32 sum, const pages::TDeal& deal) { return sum + deal.Volume; });
    }

    std::optional<TFeedPage> page_;
};

}  // namespace

TEST_F(DealFeedTest, PagesJoinToTheWholeDay) {
    Connect();
    Open(cu03_, 120);
    EXPECT_EQ(page_->Feed.Deals().size(),
              119u);  // the first record only tells what the next is measured from
    Advance(30);      // trades between the pages
    const size_t trades = Ticks(cu03_).size() - 1;
    while (page_->Feed.HasOlder())
        PageBack();
    EXPECT_EQ(page_->Pages, 3);
    ASSERT_TRUE(WaitFor([&] { return page_->Feed.Deals().size() == trades; }));
    EXPECT_EQ(TotalVolume(), Ticks(cu03_).back().Volume);
    EXPECT_TRUE(std::is_sorted(page_->Feed.Deals().begin(), page_->Feed.Deals().end(),
                               [](const auto& a, const auto& b) { return a.TotalVolume < b.TotalVolume; }));
    EXPECT_FALSE(page_->Feed.LoadOlder());
}

TEST_F(DealFeedTest, ARefusedRequestIsAskedAgainByTheUsersNextStep) {
    Connect();
    QObject other;
    live_.Exchange.delayAnswers(50);
    const datacenter::TDataID days{fruit_, datacenter::EPeriodKind::Day, 1};
    for (int count = 1; count <= 70; ++count)
        services_->Center.RequestHisData(&other, days, {2, -1, count});
    page_.emplace(*services_, 100);
    live_.Add(*page_);
    page_->Feed.Load(fruit_);
    live_.Exchange.delayAnswers(0);
    ASSERT_TRUE(WaitFor([&] { return services_->Center.GetHisData(days, {2, -1, 64}).Bars.size() == 64; }));
    EXPECT_FALSE(page_->Feed.IsLoaded());
    page_->Feed.LoadOlder();
    EXPECT_TRUE(WaitFor([&] { return page_->Feed.IsLoaded(); }));
}

TEST_F(DealFeedTest, TheFirstTradeOfANewDayIsARow) {
    const foundation::TSec1900 evening =
        foundation::Sec1900DayStart(datacenter::TestMorning) + 14 * 3600 + 59 * 60;
    Connect(evening);
    Open(cu03_, 50);
    const size_t before = page_->Feed.Deals().size();
    Advance(18 * 3600 + 60 + 20);  // 09:00:20 the next morning
    const auto isToday = [this](const pages::TDeal& deal) {
        return deal.Time >= foundation::Sec1900DayStart(live_.Exchange.now());
    };
    ASSERT_TRUE(WaitFor([&] { return isToday(page_->Feed.Deals().back()); }));
    const std::vector<pages::TDeal>& deals = page_->Feed.Deals();
    const auto first =
        std::find_if(deals.begin() + static_cast<std::ptrdiff_t>(before), deals.end(), isToday);
    EXPECT_EQ(first->Volume, Ticks(cu03_)[1].Volume);
}

TEST_F(DealFeedTest, AMondayBeginsWithTheWeekendsNight) {
    datacenter::TProductTradeTime times;
    times.TradeDays = {1, 1, 1, 1, 1, 1, 0};
    times.TradeJoint = true;
    times.Sessions = {{{5, 150}, {540, 690}, {810, 900}}};
    live_.Exchange.setTradeTime(1, times);
    const foundation::TSec1900 monday =
        foundation::Sec1900DayStart(datacenter::TestMorning) + 6 * SecondsPerDay;
    Connect(monday + 9 * 3600 + 5 * 60);
    Open(cu03_, 100);
    // The morning fills no page, so the night comes by itself.
    ASSERT_TRUE(WaitFor([&] { return page_->Pages > 0; }));
    const std::vector<pages::TDeal>& deals = page_->Feed.Deals();
    EXPECT_LT(deals.front().Time, monday);
    EXPECT_EQ(deals.back().Time, live_.Exchange.now());
    while (page_->Feed.HasOlder())
        PageBack();
    EXPECT_EQ(page_->Feed.Deals().front().Time / SecondsPerDay, monday / SecondsPerDay - 2);
}
