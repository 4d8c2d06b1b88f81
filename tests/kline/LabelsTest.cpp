#include "ChartFixture.h"
#include "controls/TextFont.h"
#include "foundation/TextTables.h"
#include "kline/labels/PaneTitles.h"
#include "kline/labels/StatisticsBox.h"
#include "kline/labels/TitleLine.h"
#include "kline/strips/Strips.h"
#include "platform/Paths.h"

using namespace kline;
using controls::TLineSeries;
using datacenter::EPeriodKind;

namespace {

class LabelsTest : public ChartFixture {
protected:
    LabelsTest() {
        platform::SetAppFolder(QStringLiteral(DEPLOY_FOLDER));
        foundation::LoadKconstTexts();
        Chart.HeaderHeight = 20;
        Layout();
    }
    ~LabelsTest() override {
        platform::SetAppFolder({});
        foundation::LoadKconstTexts();
    }

    /// Paints like the chart. The tests then use the clickable areas that this creates.
    template <typename TPaint>
    void Paint(const TPaint& paint) {
        Layout();
        QImage image(501, 400, QImage::Format_RGB32);
        controls::TXGraphic graphic(&image);
        paint(graphic, Chart);
    }
    /// Clicks, with a small movement between press and release.
    void Click(const QPointF& point, Qt::MouseButton button = Qt::LeftButton) {
        Input.MouseDown({point, button});
        Input.MouseMove({point + QPointF(0, 3)});
        Input.MouseUp({point + QPointF(0, 3), button});
    }
};

bool Overlap(const std::vector<controls::THotArea>& areas) {
    for (size_t i = 0; i < areas.size(); ++i) {
        for (size_t j = 0; j < i; ++j) {
            if (areas[i].Rect.intersects(areas[j].Rect)) return true;
        }
    }
    return false;
}

}  // namespace

TEST_F(LabelsTest, PeriodsAndDatesOfTheWindow) {
    const struct {
        EPeriodKind Kind;
        int Multiplier;
        const char* Caption;
        const char* Range;
    } cases[] = {{EPeriodKind::Ticks, 5, "5秒", ""},
                 {EPeriodKind::MinuteBars, 1, "1分钟", "24.03.05 02:31～24.03.05 03:19"},
                 {EPeriodKind::FiveMinuteBars, 3, "15分钟", "24.03.05 02:31～24.03.05 03:19"},
                 {EPeriodKind::Day, 1, "日", "2024.03.05～2024.03.05"},
                 {EPeriodKind::Week, 1, "周线", ""},
                 {EPeriodKind::Month, 3, "3个月", "2024.03.05～2024.03.05"}};
    for (const auto& c : cases) {
        Chart.PeriodKind = c.Kind;
        EXPECT_EQ(PeriodCaption(c.Kind, c.Multiplier), c.Caption);
        EXPECT_EQ(RangeText(Chart), c.Range);
    }
}

TEST_F(LabelsTest, SeriesThatFindNoRoomAreReachedByArrows) {
    for (int i = 0; i < 5; ++i) {
        auto series = std::make_unique<TLineSeries>();
        series->Name = QStringLiteral("AVERAGE%1").arg(i);
        series->AddValue(12345.678);
        Chart.Panes[1]->Series.push_back(std::move(series));
    }
    const auto shown = [&] {
        Paint(PaintPaneTitles);
        EXPECT_FALSE(Overlap(Chart.HotAreas));
        int count = 0;
        for (const auto& series : Chart.Panes[1]->Series)
            count += !series->LegendRect.isEmpty();
        return count;
    };
    const int first = shown();
    EXPECT_GT(first, 0);
    EXPECT_LT(first, 5);
    const QPointF right = Chart.HotAreas.back().Rect.center();
    for (int i = 0; i < 9; ++i) {
        Click(right);
        shown();
    }
    EXPECT_FALSE(Chart.Panes[1]->Series.back()->LegendRect.isEmpty());
    EXPECT_GT(Chart.Panes[1]->FirstLegend, 0);
}

TEST_F(LabelsTest, NamesOfLinesTakeBothButtons) {
    QStringList seen;
    Chart.Panes[1]->Series[0]->Name = QStringLiteral("DIF");
    Chart.Events.OnSeriesLegendClick = [&](TSubGraphic&, controls::TSeries& line) { seen += line.Name; };
    Chart.Events.OnSeriesLegendMenu = [&](TSubGraphic& pane, controls::TSeries&) {
        seen += QStringLiteral("right");
        pane.Series.clear();  // so that the next click comes before a repaint
    };
    Paint(PaintPaneTitles);
    const QPointF name = Chart.Panes[1]->Series[0]->LegendRect.center();
    Click(name);
    Click(name, Qt::RightButton);
    Click(name);
    EXPECT_EQ(seen, (QStringList{"DIF", "right"}));
}

TEST_F(LabelsTest, TheTitleNamesTheNextOlderValue) {
    TLineSeries series;
    series.Name = QStringLiteral(" ma5 ");
    for (const double value : {1.5, 2.25, controls::NoValue})
        series.AddValue(value);
    EXPECT_EQ(LegendText(series, 0, 3), "MA5: 2.250");
    EXPECT_EQ(LegendText(series, 2, 0), "MA5: 2");
    EXPECT_EQ(LegendText(series, 3, 3), "MA5: ");
}

TEST_F(LabelsTest, StatisticsOfARange) {
    Chart.PeriodKind = EPeriodKind::Day;
    // The closing prices are 289 to 299.
    const QStringList lines = StatisticsLines(Chart, 10, 0);
    EXPECT_EQ(lines.mid(0, 5),
              (QStringList{"3月5日 - 3月5日(11)", "均价：294", "涨跌：10", "涨跌幅：3.46%", "成交量：110"}));
    EXPECT_EQ(StatisticsLines(Chart, 500, 490), QStringList());
    Chart.Panes[0]->VolumeDecimals = 2;
    EXPECT_EQ(StatisticsLines(Chart, 10, 0)[4], "成交量：1.10");
}

TEST_F(LabelsTest, NothingInTheHeaderOverlapsAtAnyWidth) {
    Chart.Look.NewStyle = true;
    Chart.Panes[0]->IndicatorName = QStringLiteral("BOLL");
    Chart.Panes[1]->IndicatorName = QStringLiteral("MACD");
    Chart.Panes[0]->Series[1]->Name = QStringLiteral("MA5");
    Chart.Strips.ShowDrawPictures = true;
    for (const int style : {0, 1}) {
        Chart.Strips.TitleStyle = style;
        for (int width = 60; width < 900; width += 7) {
            Chart.Layout(QSizeF(width, 600));
            QImage image(width, 600, QImage::Format_RGB32);
            controls::TXGraphic graphic(&image);
            PaintTopStrip(graphic, Chart);
            PaintTitleLine(graphic, Chart);
            if (width > 100) PaintPaneTitles(graphic, Chart);
            EXPECT_FALSE(Overlap(Chart.HotAreas)) << width;
        }
    }
}

TEST_F(LabelsTest, TheIndicatorListTellsWhatWasClicked) {
    Chart.Strips.ShowIndicatorList = true;
    Chart.TopMargin = 22;
    int menus = 0, picked = -1;
    Chart.Strips.IndicatorListItems = {QStringLiteral("KDJ"), QStringLiteral("+")};
    Chart.Events.OnIndicatorMenu = [&](TSubGraphic&) { ++menus; };
    Chart.Events.OnIndicatorPick = [&](int item) { picked = item; };
    const auto click = [&](qsizetype tab) {
        Paint(PaintStrips);
        Click(Chart.HotAreas.at(size_t(tab)).Rect.center());
    };
    click(1);
    EXPECT_EQ(Chart.Strips.IndicatorListItem, 1);
    click(0);
    EXPECT_EQ(picked, 0);
    EXPECT_EQ(menus, 1);
}

TEST_F(LabelsTest, PracticeDealsAreMarkedAtTheirBarsInTheChartsOfTheirCode) {
    Chart.Practice.IsOn = true;
    Chart.Code = {1, QStringLiteral("cu03")};
    Chart.Common->SimTrades = {{Chart.Code, Bars[190].Time, 280},
                               {Chart.Code, Bars[155].Time, 250},  // in the last slots
                               {{1, QStringLiteral("cu04")}, Bars[185].Time, 280}};
    Paint(PaintTradeMarks);
    ASSERT_EQ(Chart.HotAreas.size(), 1u);
    EXPECT_NEAR(Chart.HotAreas[0].Rect.center().x(), Chart.BarToX(9) + Chart.BodyWidth * 0.5, 1);
    Click(Chart.HotAreas[0].Rect.center());
    EXPECT_TRUE(Chart.Common->SimTrades[0].IsMarked);
}

TEST(CountdownTest, Text) {
    EXPECT_EQ(CountdownText(65), " 1分 5秒");
    EXPECT_EQ(CountdownText(6000), "100分 0秒");
}
