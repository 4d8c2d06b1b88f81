#include "kline/indicators/TradingSignals.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace kline {

using datacenter::TKLineBar;

namespace {

double AverageOfLast(const std::vector<TKLineBar>& bars, int bar, int n) {
    double sum = 0;
    int count = 0;
    for (int i = std::max(bar - n + 1, 0); i <= bar; ++i, ++count)
        sum += bars[size_t(i)].Close;
    return sum / count;
}

/// Returns the next state of the signal. The rows of the table are the places of the bar: across, above or
/// below the average of eight bars. The columns are the states. `fast` and `slow` are averages of 5 and 13
/// bars.
int NextState(int place, int state, const TKLineBar& bar, double fast, double slow) {
    const auto low = bar.Low, high = bar.High;
    const int columns[]{0, 1, 3, 11, 13};
    const int table[3][5]{
        {0, 3, 0, 13, 0},
        {1, low < fast ? 3 : 1, low > fast ? 1 : 3, low > fast && low > slow ? 1 : 13, 1},
        {11, high < fast && high < slow ? 11 : 3, 11, high > fast ? 13 : 11, high < fast ? 11 : 13},
    };
    return table[place][std::find(columns, columns + 5, state) - columns];
}

}  // namespace

TEST(TradingSignals, FollowTheTableOfStates) {
    std::mt19937 random(7);
    std::vector<TKLineBar> bars;
    int price = 5000;
    for (int i = 0; i < 3000; ++i) {
        price += int(random() % 61) - 30 + (i / 40 % 2 ? 12 : -12);
        bars.push_back({.High = price + int(random() % 9), .Low = price - int(random() % 9), .Close = price});
    }
    TSignalBlock block;
    block.Compute(bars);

    int state = 0, changes = 0;
    qint64 profit = 0, entry = 0;
    for (int i = 23; i < 3000; ++i) {
        const TKLineBar& bar = bars[size_t(i)];
        const double middle = AverageOfLast(bars, i - 5, 8);
        const int place = bar.Low > middle ? 1 : bar.High < middle ? 2 : 0;
        const int next =
            NextState(place, state, bar, AverageOfLast(bars, i - 3, 5), AverageOfLast(bars, i - 8, 13));
        ASSERT_EQ(block.Signal[size_t(i)], next == state ? 10 : next) << i;
        // A direct change between long and short keeps the old entry price.
        if (next == 1 && state != 1 && state != 11) entry = bar.Low;
        if (next == 11 && state != 11 && state != 1) entry = bar.High;
        if (next != state && next == 3) profit += bar.High - entry;
        if (next != state && next == 13) profit += entry - bar.Low;
        ASSERT_EQ(block.Profit[size_t(i)], profit) << i;
        changes += next != state;
        state = next;
    }
    EXPECT_GT(changes, 100);
}

TEST(TradingSignals, FollowLiveBars) {
    std::mt19937 random(3);
    std::vector<TKLineBar> bars;
    TSignalBlock live;
    for (int i = 0; i < 600; ++i) {
        // Some bars change several times, and some are added together.
        const int price = 5000 + int(random() % 41) + (i / 20 % 2 ? 3 : -3) * (i % 20);
        const TKLineBar bar{.High = price + 3, .Low = price - 3, .Close = price};
        if (i % 3 == 1)
            bars.back() = bar;
        else
            bars.push_back(bar);
        if (i % 7 == 2) continue;
        live.Update(bars);
        TSignalBlock fresh;
        fresh.Compute(bars);
        for (const auto list : {&TSignalBlock::Avg5, &TSignalBlock::Avg8, &TSignalBlock::Avg13})
            ASSERT_EQ(live.*list, fresh.*list) << i;
        for (const auto list : {&TSignalBlock::Relation, &TSignalBlock::Signal, &TSignalBlock::ColorCode})
            ASSERT_EQ(live.*list, fresh.*list) << i;
        ASSERT_EQ(live.StopLine, fresh.StopLine) << i;
        ASSERT_EQ(live.MidLine, fresh.MidLine) << i;
        ASSERT_EQ(live.Profit, fresh.Profit) << i;
        ASSERT_EQ(live.TradeCount, fresh.TradeCount) << i;
    }
    EXPECT_GT(live.TradeCount.back(), 10);
}

TEST(TradingSignals, NeedTwentyFiveBars) {
    std::vector<TKLineBar> bars;
    for (int i = 0; i < 24; ++i)
        bars.push_back({.High = 102 + i * 10, .Low = 98 + i * 10, .Close = 100 + i * 10});
    TSignalBlock block;
    block.Compute(bars);
    EXPECT_TRUE(block.Signal.empty());

    bars.push_back({.High = 342, .Low = 338, .Close = 340});
    block.Compute(bars);
    ASSERT_EQ(block.Signal.size(), 25u);
    EXPECT_EQ(block.Avg5[0], 100);
    EXPECT_EQ(block.Avg5[3], 115);  // the average of the four bars so far
    EXPECT_EQ(block.Signal[22], 0);
    EXPECT_EQ(block.Signal[23], TSignalBlock::Long);
    EXPECT_EQ(block.Signal[24], TSignalBlock::NoChange);
    // The lines also have a value for the next bar, from averages that end one bar earlier than usual.
    ASSERT_EQ(block.StopLine.size(), 26u);
    EXPECT_EQ(block.StopLine[25], qRound(block.Avg5[21]));
    EXPECT_EQ(block.MidLine[25], qRound(block.Avg8[19]));
}

}  // namespace kline
