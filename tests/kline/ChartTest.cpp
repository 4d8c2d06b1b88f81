#include "kline/Chart.h"

#include "ChartFixture.h"

using namespace kline;

using ChartTest = ChartFixture;

TEST_F(ChartTest, PanesShareTheHeight) {
    Chart.Panes.clear();
    for (const double share : {60, 20, 20})
        AddPane(share);
    Chart.HeaderHeight = 20;
    Chart.Layout(QSizeF(800, 600));
    const double tops[] = {20, 368, 484}, heights[] = {348, 116, 116};
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(Chart.Panes[size_t(i)]->OuterRect.top(), tops[i]);
        EXPECT_EQ(Chart.Panes[size_t(i)]->OuterRect.height(), heights[i]);
    }
    EXPECT_EQ(Chart.PlotBottom(), 580);
    Chart.Look.NewStyle = true;
    Chart.Layout(QSizeF(800, 600));
    EXPECT_EQ(Chart.PlotBottom(), 560);
}

TEST_F(ChartTest, AnEmptyIndicatorPaneHidesNoBars) {
    Chart.Panes.back()->Series.front()->Clear();
    Layout();
    EXPECT_EQ(Chart.DataBarCount, 49);
}

TEST_F(ChartTest, ValueAxesTakeTheirSides) {
    Chart.ShowValueAxis = true;
    const struct {
        int Side;
        bool Left, Right;
    } cases[] = {{0, true, false}, {1, false, true}, {2, true, true}};
    for (const auto& c : cases) {
        Chart.AxisSide = c.Side;
        Layout();
        const QRectF& plot = Chart.Panes[0]->PlotRect;
        EXPECT_GE(Chart.AxisWidth, 60);
        EXPECT_EQ(plot.left() > 0, c.Left);
        EXPECT_EQ(plot.right() < 501, c.Right);
    }
}

TEST_F(ChartTest, BodiesAreOddAndFitTheirSlots) {
    // The plot is 500 pixels wide.
    const struct {
        int Bars, Body;
        double Spacing;
    } cases[] = {{50, 9, 10}, {100, 3, 5}, {5, 97, 100}, {1000, 1, 0.5}};
    for (const auto& c : cases) {
        Chart.BarCount = c.Bars;
        Layout();
        EXPECT_DOUBLE_EQ(Chart.BarSpacing, c.Spacing);
        EXPECT_EQ(Chart.BodyWidth, c.Body) << c.Bars;
    }
}

TEST_F(ChartTest, PixelsLeadBackToTheirBars) {
    EXPECT_EQ(Chart.BarToX(0), 481);  // two free slots at the right end
    for (const int offset : {0, 1, 17, 48}) {
        EXPECT_EQ(Chart.XToBar(Chart.BarToX(offset)), offset);
        EXPECT_EQ(Chart.XToBar(Chart.BarToX(offset) + 9), offset);
    }
}

TEST_F(ChartTest, BarsAreFoundByTheirTimes) {
    const struct {
        qint64 Shift;  // seconds after the oldest bar
        int Bar;
    } cases[] = {{0, 199}, {60, 198}, {61, 197}, {199 * 60, 0}, {199 * 60 + 1, -1}, {-1, -1}};
    for (const auto& c : cases)
        EXPECT_EQ(Chart.Bars().FindBarByTime(quint32(FirstTime + c.Shift)), c.Bar) << c.Shift;
}

TEST_F(ChartTest, ZoomingIn) {
    Chart.BarCount = 40;
    Chart.ZoomIn(5);
    EXPECT_EQ(Chart.BarCount, 35);
    Chart.ZoomIn(34);
    EXPECT_EQ(Chart.BarCount, 35);  // otherwise only the free slots would be visible
    Chart.ZoomIn(32);
    EXPECT_EQ(Chart.BarCount, 5);
    Chart.ZoomIn(0);
    EXPECT_EQ(Chart.BarCount, 5);
}

TEST_F(ChartTest, ZoomingOut) {
    const struct {
        int Gap, First, Slots;
        int NewGap, NewFirst, NewCount;
    } cases[] = {
        {2, 0, 6, 2, 0, 46}, {2, 100, 6, 2, 100, 46}, {0, 0, 1, 0, -1, 41},
        {0, 0, 3, 2, 0, 42}, {0, 10, 4, 0, 6, 44},    {2, 170, 6, 2, 170, 40},  // beyond the oldest bar
    };
    for (const auto& c : cases) {
        Chart.RightGap = c.Gap;
        Chart.FirstBar = c.First;
        Chart.BarCount = 40;
        Chart.ZoomOut(c.Slots);
        EXPECT_EQ(Chart.RightGap, c.NewGap);
        EXPECT_EQ(Chart.FirstBar, c.NewFirst);
        EXPECT_EQ(Chart.BarCount, c.NewCount);
    }
    EXPECT_EQ(Requested, 6);
}

TEST_F(ChartTest, ScrollingStopsAtBothEndsAndAsksForOlderBars) {
    Chart.ScrollTo(-7);
    EXPECT_EQ(Chart.FirstBar, 0);
    Chart.ScrollTo(180);
    EXPECT_EQ(Chart.FirstBar, 180);
    EXPECT_EQ(Requested, 28 + TChart::SpareBars);
    Chart.ScrollTo(1000);
    EXPECT_EQ(Chart.FirstBar, 199);
    // Without a free slot, the newest bar is shown in the slot next to `FirstBar`.
    Chart.RightGap = 0;
    Chart.ScrollTo(-7);
    EXPECT_EQ(Chart.FirstBar, -1);
}
