#include "feeds/BarFeed.h"
#include "feeds/DayFeed.h"
#include "feeds/DealFeed.h"
#include "feeds/FeedFixture.h"
#include "spreads/QYManager.h"

using namespace spreads;
using datacenter::EPeriodKind;
using feeds::Tuesday;

namespace {

constexpr std::array Periods{EPeriodKind::Ticks, EPeriodKind::MinuteBars, EPeriodKind::FiveMinuteBars,
                             EPeriodKind::Day, EPeriodKind::Week};

/// For each page, a text for each record.
using TTexts = std::vector<std::vector<std::string>>;

/// Everything that the pages show of a spread.
class TPages {
public:
    TPages(datacenter::TMarketServices& services, const datacenter::TQuoteCode& spread)
        : spread_(spread),
          ticks_(services, EPeriodKind::Ticks),
          minutes_(services, EPeriodKind::Minutes),
          deals_(services, 100000) {
        for (size_t i = 0; i < Periods.size(); ++i)
            bars_.push_back(std::make_unique<feeds::TBarFeed>(services));
        Load();
    }
    void Load(foundation::TSec1900 day = 0) {
        for (size_t i = 0; i < Periods.size(); ++i)
            bars_[i]->Load({spread_, Periods[i], 1}, 2000, true);
        ticks_.Load(spread_, day);
        minutes_.Load(spread_, day);
        deals_.Load(spread_);
    }
    bool IsLoading() const {
        return ticks_.IsLoading() || minutes_.IsLoading() || !deals_.IsLoaded() ||
               std::ranges::any_of(bars_, [](const auto& feed) { return feed->IsWaiting(); });
    }
    template <typename TCall>
    void ForEach(TCall&& call) {
        for (const auto& feed : bars_)
            call(*feed);
        call(ticks_);
        call(minutes_);
        call(deals_);
    }
    TTexts Texts() const {
        TTexts texts;
        const auto add = [&texts](const auto& records, auto valuesOf) {
            std::vector<std::string>& lines = texts.emplace_back();
            for (const auto& record : records) {
                std::string line;
                for (const qint64 value : valuesOf(record))
                    line += std::to_string(value) + ' ';
                lines.push_back(line);
            }
        };
        using TValues = std::vector<qint64>;
        for (const auto& feed : bars_)
            add(feed->Bars(), [](const datacenter::TKLineBar& bar) {
                return TValues{bar.Time, bar.Open, bar.High, bar.Low, bar.Close, bar.Volume};
            });
        add(ticks_.Ticks(), [](const auto& tick) { return TValues{tick.Time, tick.Last, tick.Volume}; });
        add(minutes_.Minutes(), [](const auto& minute) {
            return TValues{minute.Time, minute.Last, minute.Volume};
        });
        add(deals_.Deals(), [](const auto& deal) { return TValues{deal.Time, deal.Price, deal.Volume}; });
        return texts;
    }

private:
    const datacenter::TQuoteCode spread_;
    std::vector<std::unique_ptr<feeds::TBarFeed>> bars_;
    feeds::TDayFeed ticks_, minutes_;
    feeds::TDealFeed deals_;
};

/// A spread whose legs have different decimals and sessions, with values around 0. The parameter says whether
/// it has volumes.
class SpreadHistoryTest : public TExchangeTest, public testing::WithParamInterface<bool> {
protected:
    void Open(foundation::TSec1900 now) {
        Connect(now);
        item_.Name = QStringLiteral("价差");
        item_.Decimals = 2;
        item_.MainCode = Code;
        item_.Members = {{u'A', Code}, {u'B', OtherCode}};
        item_.Formulas = {{9, QStringLiteral("(A6-50000)/100+B6-31")}};
        if (GetParam()) item_.Formulas[10] = QStringLiteral("A7+B7");
        Store(nullptr);
        book_ = std::make_unique<TQYManager>(Market.Services(), *this);
        OnReset = [this](const datacenter::TQuoteCode& code) {
            if (live_ && code == Spread()) live_->Load();
        };
        OnHistory = [this](const auto& answer) {
            for (TPages* pages : {live_.get(), fresh_.get()})
                if (pages) pages->ForEach([&](auto& feed) { feed.TakeHistory(answer); });
        };
        OnQuote = [this](const auto& change) {
            if (live_) live_->ForEach([&](auto& feed) { feed.TakeQuote(change); });
        };
        OnSnapshot = [this] {
            if (live_) live_->ForEach([](auto& feed) { feed.QuotesUpdated(); });
        };
        live_ = std::make_unique<TPages>(Market.Services(), Spread());
        ASSERT_TRUE(
            WaitFor([this] { return !live_->IsLoading() && Market.Services().Center.IsLive(Spread()); }));
    }
    void Store(const TTLItem* old) {
        QString error;
        ASSERT_TRUE(StoreSpread(
            old, item_, [](int) { return QStringLiteral("title"); }, &error))
            << error.toStdString();
    }
    datacenter::TQuoteCode Spread() const { return SpreadCode(item_.Name); }
    /// What the pages show when they are opened now.
    TTexts LookAgain(foundation::TSec1900 day = 0) {
        const quint32 volume = Exchange.book().Find(OtherCode)->Quote(Exchange.now()).Volume;
        EXPECT_TRUE(
            WaitFor([&] { return Market.Services().Prices.GetQuoteRecord(OtherCode)->Volume == volume; }));
        fresh_ = std::make_unique<TPages>(Market.Services(), Spread());
        fresh_->Load(day);
        EXPECT_TRUE(WaitFor([this] { return !fresh_->IsLoading(); }));
        return fresh_->Texts();
    }

    TTLItem item_;
    std::unique_ptr<TQYManager> book_;
    std::unique_ptr<TPages> live_, fresh_;
};

}  // namespace

TEST_P(SpreadHistoryTest, WhoLooksAgainFindsWhatHeWouldHaveSeen) {
    Open(Tuesday + 11 * 3600 + 20 * 60 + 5);
    Trade(900);
    const TTexts first = LookAgain();
    EXPECT_EQ(live_->Texts(), first);
    for (size_t i = 0; i < first.size(); ++i)
        EXPECT_EQ(first[i].empty(), !GetParam() && i + 1 == first.size()) << i;
    EXPECT_GT(first[1].size(), 8u) << "minutes";

    // The next day, after a night without a connection.
    const standin::TPorts ports = Exchange.ports();
    Exchange.stop();
    ASSERT_TRUE(WaitFor([this] { return !Market.Services().Center.IsLive(Code); }));
    Exchange.setNow(Tuesday + 86400 + 9 * 3600 + 600);
    SetClock(Exchange.now());
    ASSERT_TRUE(Exchange.start(ports));
    ASSERT_TRUE(WaitFor([this] { return Market.Services().Center.IsLive(Spread()); }));
    Settle();
    Trade(300);
    const TTexts second = LookAgain();
    EXPECT_EQ(live_->Texts(), second);
    EXPECT_EQ(second[3].size(), 2u) << "days";
    EXPECT_TRUE(std::ranges::equal(std::span(second[1]).first(first[1].size()), first[1]));
    EXPECT_EQ(LookAgain(Tuesday)[6], first[6]) << "yesterday's minutes";

    // When the spread is renamed, its history stays. With another formula, it starts again.
    const TTLItem old = item_;
    item_.Name = QStringLiteral("新名");
    live_.reset();
    Store(&old);
    book_->LoadInstruments();
    book_->RegisterCodes();
    EXPECT_EQ(LookAgain(), second);
    const TTLItem renamed = item_;
    item_.Formulas[9] = QStringLiteral("A6+B6");
    Store(&renamed);
    book_->LoadInstruments();
    book_->RegisterCodes();
    book_->ComputeAll();
    EXPECT_EQ(LookAgain()[3].size(), 1u);
}

INSTANTIATE_TEST_SUITE_P(Volumes, SpreadHistoryTest, testing::Bool());
