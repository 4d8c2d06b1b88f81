#include "datacenter/BarFolding.h"

#include "datacenter/CodesFixture.h"
#include "datacenter/LiveBars.h"

namespace datacenter {
namespace {

constexpr foundation::TSec1900 Monday = 3918499200;  // 2024-03-04
constexpr foundation::TSec1900 Day = foundation::SecondsPerDay;

class BarFoldingTest : public TCodesTest {
protected:
    static TQuoteRecord Quote(foundation::TSec1900 time, qint32 last, quint32 volume) {
        TQuoteRecord quote;
        quote.Time = time;
        quote.Last = quote.Open = quote.High = quote.Low = quote.Average = last;
        quote.Volume = volume;
        quote.Amount = qint32(volume) * last;
        return quote;
    }
};

TEST_F(BarFoldingTest, ANewDayAddsToItsWeek) {
    const TDataID week{cu03_, EPeriodKind::Week, 1};
    std::vector<TKLineBar> days;
    for (quint32 i = 0; i < 4; ++i)
        days.push_back(
            {.Time = Monday + i * Day, .Open = 10, .High = 12, .Low = 9, .Close = 11, .Volume = 1000});
    TFoldedBars folded;
    folded.Fold(codes_, week, days);
    ASSERT_EQ(folded.Bars().size(), 1u);
    EXPECT_EQ(folded.Bars()[0].Volume, 4000u);

    TLiveBars live(codes_);
    live.Start(BasePeriod(week), days, 1000, Quote(Monday + 3 * Day, 11, 1000));
    const foundation::TSec1900 friday = Monday + 4 * Day + 36000;
    ASSERT_TRUE(live.Take(days, Quote(friday, 20, 5)));
    EXPECT_EQ(folded.FoldEnd(codes_, days), 1);
    EXPECT_EQ(folded.Bars()[0].Volume, 4005u);
    EXPECT_EQ(folded.Bars()[0].High, 20);
    ASSERT_TRUE(live.Take(days, Quote(friday + 60, 15, 9)));
    folded.FoldEnd(codes_, days);
    EXPECT_EQ(folded.Bars()[0].Volume, 4009u);
    ASSERT_TRUE(live.Take(days, Quote(friday + 3 * Day, 15, 2)));
    EXPECT_EQ(folded.FoldEnd(codes_, days), 2);
    EXPECT_EQ(folded.Bars()[1].Volume, 2u);
}

TEST_F(BarFoldingTest, TheAverageIsWeightedByVolume) {
    std::vector<TKLineBar> days;
    for (quint32 i = 0; i < 5; ++i)
        days.push_back({.Time = Monday + i * Day,
                        .Volume = i < 4 ? 1U : 996U,
                        .Amount = 1'500'005'000,
                        .Average = i < 4 ? 1000 : 2000});
    const TDataID week{cu03_, EPeriodKind::Week, 1};
    EXPECT_EQ(FoldBars(codes_, week, days)[0].Average, 1996);
    EXPECT_EQ(FoldBars(codes_, week, days)[0].Amount, -750'002) << "in 万, rounded down only once";
    TFoldedBars folded;
    folded.Fold(codes_, week, days);
    days.back().Volume = 4;
    folded.FoldEnd(codes_, days);
    EXPECT_EQ(folded.Bars()[0].Average, 1500);
    for (TKLineBar& day : days)
        day.Volume = 0;
    EXPECT_EQ(FoldBars(codes_, week, days)[0].Average, 2000) << "of a spread without volumes, the last one";
}

// Every trade counts once, whatever the quote's volume was when the bars arrived.
TEST_F(BarFoldingTest, LoadedBarsAndQuotesMeetWithoutAGap) {
    const TDataID minutes{cu03_, EPeriodKind::MinuteBars, 1};
    const foundation::TSec1900 ten = Monday + 36000;
    const std::vector<TKLineBar> loaded{
        {.Time = Monday - Day, .Close = 9, .Volume = 70},
        {.Time = ten, .Close = 10, .Volume = 30},
        {.Time = ten + 60, .Open = 10, .High = 10, .Low = 10, .Close = 10, .Volume = 5}};
    const TQuoteRecord asked = Quote(ten + 50, 10, 30);
    for (const quint32 known : {30u, 35u, 41u}) {
        std::vector<TKLineBar> bars = loaded;
        const TQuoteRecord now = Quote(ten + 70, 10, known);
        TLiveBars live(codes_);
        live.Start(minutes, bars, live.HeldVolume(cu03_, bars, asked, now), now);
        live.Take(bars, now);
        live.Take(bars, Quote(ten + 80, 12, 41));
        EXPECT_FALSE(live.Take(bars, Quote(ten + 80, 12, 41)));
        ASSERT_EQ(bars.size(), 3u);
        EXPECT_EQ(bars.back().Volume, 11u) << known;
        live.Take(bars, Quote(ten + 130, 11, 43));
        ASSERT_EQ(bars.size(), 4u);
        EXPECT_EQ(bars.back().Time, ten + 120);
        EXPECT_EQ(bars.back().Volume, 2u);
    }
}

TEST_F(BarFoldingTest, TicksMakeSecondsWithoutTheDaysHeader) {
    const auto tick = [](foundation::TSec1900 time, quint32 volume, qint32 last) {
        TTickRecord record;
        record.Time = time;
        record.Volume = volume;
        record.Last = last;
        return record;
    };
    const std::vector<TTickRecord> ticks{tick(Monday + 100, 0, 99), tick(Monday + 100, 3, 10),
                                         tick(Monday + 100, 7, 12), tick(Monday + 105, 8, 11),
                                         tick(Monday + Day, 0, 99), tick(Monday + Day + 5, 4, 13)};
    const std::vector<TKLineBar> bars = MakeSecondBars(ticks, 1);
    ASSERT_EQ(bars.size(), 3u);
    EXPECT_EQ(bars[0].Volume, 7u);
    EXPECT_EQ(bars[0].Open, 10);
    EXPECT_EQ(bars[0].High, 12);
    EXPECT_EQ(bars[0].Average, 11);  // 3 at 10, 4 at 12
    EXPECT_EQ(bars[0].Amount, 7);    // with one decimal, 78 are 7.8
    EXPECT_EQ(bars[1].Volume, 1u);
    EXPECT_EQ(bars[2].Volume, 4u);
    // Ticks from the middle of the day.
    EXPECT_EQ(MakeSecondBars(std::span(ticks).subspan(1, 3), 1)[0].Volume, 4u);
}

}  // namespace
}  // namespace datacenter
