#include "kline/page/Replay.h"

#include "kline/page/Countdown.h"
#include "support/ExchangeTest.h"

using namespace datacenter;

namespace kline {
namespace {

constexpr foundation::TSec1900 Tuesday = 3918585600;  // 2024-03-05

TEST_F(TExchangeTest, AReplayedDayEndsAsTheDayDid) {
    Connect(TestMorning + 3600 * 6);
    const standin::TMarketFormula& formula = *Exchange.book().Find(Code);
    for (const EPeriodKind kind : {EPeriodKind::MinuteBars, EPeriodKind::FiveMinuteBars, EPeriodKind::Day}) {
        const TDataID period{Code, kind, kind == EPeriodKind::Day ? 1 : 3};
        const std::vector<TKLineBar> base = formula.Bars(kind, Exchange.now(), 3);
        const std::vector<TKLineBar> expected = FoldBars(Market.Services().Codes, period, base);
        TReplay replay(Market.Services().Codes);
        ASSERT_TRUE(replay.Start(period, formula.Ticks(Tuesday, Exchange.now()), base));
        EXPECT_LE(replay.Bars().size(), expected.size());
        // Breaks are skipped.
        int steps = 0;
        for (; !replay.IsAtEnd() && steps < 60; ++steps)
            replay.Advance(300);
        EXPECT_NEAR(steps, 240 / 5, 2);
        ASSERT_EQ(replay.Bars().size(), expected.size());
        for (size_t i = 0; i < expected.size(); ++i) {
            EXPECT_EQ(replay.Bars()[i].Time, expected[i].Time);
            EXPECT_EQ(replay.Bars()[i].Open, expected[i].Open);
            EXPECT_EQ(replay.Bars()[i].High, expected[i].High);
            EXPECT_EQ(replay.Bars()[i].Volume, expected[i].Volume);
            EXPECT_NEAR(replay.Bars()[i].Average, expected[i].Average, 1);
            EXPECT_NEAR(replay.Bars()[i].Amount, expected[i].Amount, 10);
        }
    }
}

TEST_F(TExchangeTest, TheCountdownEndsWithTheBar) {
    Connect(TestMorning);
    const struct {
        EPeriodKind Kind;
        int Multiplier;
        int Minute, Second;
        int Left;  // without the breaks
        int DaysLater = 0;
    } cases[] = {
        {EPeriodKind::FiveMinuteBars, 1, 602, 30, 150},
        {EPeriodKind::MinuteBars, 3, 600, 0, 180},
        {EPeriodKind::Ticks, 30, 600, 10, 20},
        {EPeriodKind::FiveMinuteBars, 1, 689, 50, 10},
        {EPeriodKind::FiveMinuteBars, 12, 671, 0, 49 * 60},  // from 11:00 to 11:30, and from 13:30 to 14:00
        {EPeriodKind::FiveMinuteBars, 24, 880, 0, 20 * 60},  // until the market closes
        {EPeriodKind::FiveMinuteBars, 1, 700, 0, -1},        // a break
        {EPeriodKind::FiveMinuteBars, 1, 602, 30, -1, 4},    // a Saturday
        {EPeriodKind::Day, 1, 600, 0, -1},
    };
    for (const auto& test : cases)
        EXPECT_EQ(SecondsToBarEnd(
                      Market.Services().Codes, {Code, test.Kind, test.Multiplier},
                      Tuesday + test.DaysLater * foundation::SecondsPerDay + test.Minute * 60u + test.Second),
                  test.Left)
            << test.Minute;
}

}  // namespace
}  // namespace kline
