#include "kline/SubGraphic.h"

#include <gtest/gtest.h>

using namespace kline;
using namespace controls;

namespace {

template <typename TKind>
TKind& Add(TSubGraphic& pane, std::initializer_list<double> values) {
    auto series = std::make_unique<TKind>();
    for (const double value : values)
        series->AddValue(value);
    TKind& added = *series;
    pane.Series.push_back(std::move(series));
    return added;
}

using TBounds = std::pair<double, double>;
TBounds BoundsOf(const TValueAxis& axis) {
    return {axis.Max, axis.Min};
}

}  // namespace

TEST(SubGraphicTest, ScalesOfPlainPanes) {
    const struct {
        std::initializer_list<double> Values;
        bool Inverted;
        TBounds Expected;
    } cases[] = {
        {{3, 8, 5}, false, {8, 3}},
        {{3, 8, 5}, true, {3, 8}},
        {{50, 50}, false, {55, 45}},
        {{-50, -50}, false, {-45, -55}},
        {{0, 0}, false, {10, 0}},
        {{NoValue, NoValue}, false, {10, -10}},
        {{0.001, 0.006}, false, {0.006, 0.001}},
        {{}, false, {10, 1}},  // without any values
    };
    for (const auto& c : cases) {
        TSubGraphic pane;
        pane.Inverted = c.Inverted;
        Add<TLineSeries>(pane, c.Values);
        EXPECT_EQ(pane.CalcRange(0, 5, true), int(c.Values.size()));
        EXPECT_EQ(BoundsOf(pane.Left), c.Expected);
        pane.Series.clear();
        pane.CalcRange(0, 5, true);
        EXPECT_EQ(BoundsOf(pane.Left), TBounds(10, 1)) << "another code, without bars";
    }
}

TEST(SubGraphicTest, CandlesDecideOverTheirPane) {
    TSubGraphic pane;
    auto bars = std::make_unique<TKLineSeries>();
    bars->AddBar({10, 14, 9, 12});
    pane.Series.push_back(std::move(bars));
    Add<TLineSeries>(pane, {100});
    pane.CalcRange(0, 5, true);
    EXPECT_EQ(BoundsOf(pane.Left), TBounds(14, 9));
    pane.CalcRange(0, 5, false);
    EXPECT_EQ(BoundsOf(pane.Left), TBounds(100, 9));
}

TEST(SubGraphicTest, TheRightAxisLeavesZerosOut) {
    TSubGraphic pane;
    Add<TDoubleY>(pane, {0, 20, 30});
    pane.CalcRange(0, 3, true);
    EXPECT_EQ(BoundsOf(pane.Right), TBounds(30, 20));
    // The pane has no series for the left axis, so it has the same range.
    EXPECT_EQ(BoundsOf(pane.Left), TBounds(30, 20));
    Add<TLineSeries>(pane, {1, 2, 3});
    Add<TDoubleY>(pane, {0, 0, 0});
    pane.CalcRange(0, 3, true);
    EXPECT_EQ(BoundsOf(pane.Right), TBounds(30, 0));
    EXPECT_EQ(BoundsOf(pane.Left), TBounds(3, 1));
}

TEST(SubGraphicTest, TwoCodesShareAScaleOnRequest) {
    TSubGraphic pane;
    Add<TLineSeries>(pane, {1, 5});
    pane.OverlayPane = std::make_unique<TSubGraphic>();
    Add<TLineSeries>(*pane.OverlayPane, {4, 9});
    pane.CalcRange(0, 2, true);
    EXPECT_EQ(BoundsOf(pane.Left), TBounds(5, 1));
    EXPECT_EQ(BoundsOf(pane.OverlayPane->Left), TBounds(9, 4));
    pane.SharedOverlayRange = true;
    pane.CalcRange(0, 2, true);
    EXPECT_EQ(BoundsOf(pane.Left), TBounds(9, 1));
    EXPECT_EQ(BoundsOf(pane.OverlayPane->Left), TBounds(9, 1));
}

TEST(SubGraphicTest, TitleAndLegend) {
    TSubGraphic pane;
    pane.IndicatorName = QStringLiteral("MACD");
    pane.ParamTexts = {QStringLiteral("SHORT=12"), QStringLiteral("LONG=26")};
    EXPECT_EQ(pane.Title(), QStringLiteral("MACD"));
    pane.ShowParams = true;
    EXPECT_EQ(pane.Title(), QStringLiteral("MACD(12,26)"));

    Add<TLineSeries>(pane, {}).Name = QStringLiteral("DIFF");
    Add<TLineSeries>(pane, {}).Name = QStringLiteral("x##$$%%^");
    Add<TDrawTextSeries>(pane, {});
    ASSERT_EQ(pane.LegendSeries().size(), 1u);
    EXPECT_EQ(pane.LegendSeries().front()->Name, QStringLiteral("DIFF"));
}
