#include "controls/chart/Pane.h"

#include <gtest/gtest.h>

using namespace controls;

namespace {

template <typename TKind>
TKind Filled(std::initializer_list<double> values) {
    TKind series;
    for (const double value : values)
        series.AddValue(value);
    return series;
}

constexpr double NotANumber = std::numeric_limits<double>::quiet_NaN();

}  // namespace

TEST(SeriesTest, BoundsOfAWindowThatCountsBackFromTheNewestValue) {
    const auto line = Filled<TLineSeries>({9, NoValue, 0, 7, NotANumber, 3});
    const struct {
        int Start, Count;
        double Max, Min, MinWithoutZero;
        int Visible;
    } cases[] = {
        {0, 6, 9, 0, 3, 6},
        {0, 3, 7, 3, 3, 3},
        {1, 1, NoValue, NoValue, NoValue, 1},  // only missing values
        {3, 1, 0, 0, NoValue, 1},
        {-4, 2, 3, 3, 3, 2},
        {4, 99, 9, 9, 9, 2},
        {6, 3, NoValue, NoValue, NoValue, 0},
        {0, 0, NoValue, NoValue, NoValue, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.Start << ", " << c.Count);
        EXPECT_EQ(line.GetMax(c.Start, c.Count), c.Max);
        EXPECT_EQ(line.GetMin(c.Start, c.Count, false), c.Min);
        EXPECT_EQ(line.GetMin(c.Start, c.Count, true), c.MinWithoutZero);
        EXPECT_EQ(line.GetVisibleCount(c.Start, c.Count), c.Visible);
    }
}

TEST(SeriesTest, SticksStandOnTheZeroLine) {
    EXPECT_EQ(Filled<TStickSeries>({5, 8}).GetMin(0, 2, false), 0);
    EXPECT_EQ(Filled<TColorStickSeries>({5, -8}).GetMin(0, 2, false), -8);
    auto right = Filled<TDoubleY>({5, 8});
    EXPECT_EQ(right.GetMin(0, 2, false), 5);
    right.BaseKind = ESeriesKind::Sticks;
    EXPECT_EQ(right.GetMin(0, 2, false), 0);
}

TEST(SeriesTest, SeveralValuesForEachBar) {
    TKLineSeries bars;
    bars.AddBar({-5, -2, -9, -4});
    bars.AddBar({NoValue, NoValue, NoValue, NoValue});
    EXPECT_EQ(bars.GetMax(0, 2), -2);  // prices of spreads may be negative
    EXPECT_EQ(bars.GetMin(0, 2, false), -9);
    EXPECT_EQ(bars.BarFromNewest(1).Close, -4);

    TPartLineSeries pairs;
    pairs.AddValue(5);
    pairs.AddSecondValue(2);
    EXPECT_EQ(pairs.GetMax(0, 1), 5);
    EXPECT_EQ(pairs.GetMin(0, 1, false), 2);
}

TEST(SeriesTest, PenWidthsAndMissingPositions) {
    TLineSeries line;
    line.SetPenWidth(0);
    EXPECT_EQ(line.GetPenWidth(), 1);
    line.SetPenWidth(40);
    EXPECT_EQ(line.GetPenWidth(), 15);
    EXPECT_THROW(line.SetValue(0, 1), std::out_of_range);
}

TEST(ValueAxisTest, MapsBothWays) {
    TValueAxis axis;
    axis.SetRows(100, 202);  // 100 rows, with one free row above and below
    for (const bool inverted : {false, true}) {
        axis.Max = inverted ? 10 : 60;
        axis.Min = inverted ? 60 : 10;
        EXPECT_DOUBLE_EQ(axis.ValueToY(axis.Max), 101);
        EXPECT_DOUBLE_EQ(axis.ValueToY(axis.Min), 201);
        EXPECT_DOUBLE_EQ(axis.YToValue(axis.ValueToY(42)), 42);
        EXPECT_EQ(axis.StickBase(), 10);
    }
}

TEST(ValueAxisTest, StaysFiniteWithoutRoomOrSpan) {
    TValueAxis axis;
    axis.SetRows(5, 5);
    axis.Max = axis.Min = 3;
    EXPECT_TRUE(std::isfinite(axis.ValueToY(1e300)));
    EXPECT_TRUE(std::isfinite(axis.YToValue(7)));
}
