#include "kline/painters/Axes.h"

#include "ChartFixture.h"
#include "kline/painters/Crosshair.h"

using namespace kline;
using datacenter::EPeriodKind;

namespace {

class AxesTest : public ChartFixture {
protected:
    /// Writes each label as "offset text", with a star for longer periods.
    static QStringList Texts(const std::vector<TDateLabel>& labels) {
        QStringList texts;
        for (const TDateLabel& label : labels)
            texts.append(QString::number(label.Offset) + u' ' + label.Text +
                         QLatin1String(label.Major ? "*" : ""));
        return texts;
    }
    void SetTimes(EPeriodKind kind, quint32 newest, quint32 distance) {
        Chart.PeriodKind = kind;
        for (size_t i = 0; i < Bars.size(); ++i)
            Bars[i].Time = newest - quint32(Bars.size() - 1 - i) * distance;
    }
};

constexpr quint32 March5 = 3918585600;  // 2024
constexpr quint32 Hour = 3600, Day = 86400;

}  // namespace

TEST_F(AxesTest, DateLabelsStandWhereAPeriodBegins) {
    SetTimes(EPeriodKind::MinuteBars, March5 + 30 * 60, 60 * 5);  // seven bars of the new day
    EXPECT_EQ(Texts(DateLabels(Chart)), (QStringList{"6 3.5*", "18 23", "30 22", "42 21"}));
    SetTimes(EPeriodKind::Day, March5 + 5 * Day, Day);
    EXPECT_EQ(Texts(DateLabels(Chart)), (QStringList{"9 3", "38 2"}));
    SetTimes(EPeriodKind::Day, March5 - 50 * Day, Day);  // 2024-01-15
    EXPECT_EQ(Texts(DateLabels(Chart)), (QStringList{"14 2024.1*", "45 12"}));
    SetTimes(EPeriodKind::Month, March5, 30 * Day);
    EXPECT_EQ(Texts(DateLabels(Chart)), (QStringList{"2 2024*", "14 2023*", "26 2022*", "38 2021*"}));
}

TEST_F(AxesTest, NarrowBarsHaveRoomForDaysAlone) {
    SetTimes(EPeriodKind::MinuteBars, March5 + 10 * Hour, 60 * 60);
    Chart.BarCount = 199;
    Layout();
    const QStringList texts = Texts(DateLabels(Chart));
    EXPECT_EQ(texts.size(), 8);
    EXPECT_EQ(texts.first(), "10 3.5*");
}

TEST_F(AxesTest, TheNewStyleNamesMomentsAndPeriods) {
    SetTimes(EPeriodKind::MinuteBars, March5 + 30 * 60, 60 * 5);
    const QStringList texts = Texts(NewStyleDateLabels(Chart));
    EXPECT_EQ(texts.mid(0, 2), (QStringList{"6 3.5*", "48 3.4*"}));
    EXPECT_EQ(texts.mid(2, 4), (QStringList{"48 20:30", "43 55", "38 21:20", "33 45"}));
}

TEST_F(AxesTest, TicksDivideTheScale) {
    TSubGraphic& pane = *Chart.Panes[1];
    pane.Left.Max = 3;
    pane.Left.Min = 1;
    const std::vector<TTick> ticks = ValueTicks(pane, pane.Left, 4, 2);
    ASSERT_EQ(ticks.size(), 5u);
    EXPECT_EQ(ticks[0].Text, "1.00");
    EXPECT_EQ(ticks[1].Text, "1.50");
    EXPECT_DOUBLE_EQ(ticks[4].Y, pane.Left.ValueToY(3));
    EXPECT_TRUE(ValueTicks(pane, pane.Left, 0, 2).empty());
    // Neighbouring labels must differ. So indicators get more decimals, and prices get fewer labels.
    pane.Left.Max = 1.004;
    EXPECT_EQ(ValueTicks(pane, pane.Left, 2, 2)[1].Text, "1.0020");
    pane.Left.Max = 1.00004;
    EXPECT_EQ(ValueTicks(pane, pane.Left, 2, 2)[1].Text, "1.000020");
    TSubGraphic& prices = *Chart.Panes[0];
    prices.Left.Max = 3502;
    prices.Left.Min = 3500;
    EXPECT_EQ(ValueTicks(prices, prices.Left, 8, 0).size(), 3u);
    prices.Left.Max = 9.684;
    prices.Left.Min = 9.666;
    const std::vector<TTick> cents = ValueTicks(prices, prices.Left, 8, 2);
    ASSERT_EQ(cents.size(), 2u) << "each price once, where it is";
    EXPECT_EQ(cents[0].Text, "9.67");
    EXPECT_DOUBLE_EQ(cents[0].Y, prices.Left.ValueToY(9.67));
}

TEST_F(AxesTest, TheCurrentDayBeginsWhereItsFirstBarStands) {
    SetTimes(EPeriodKind::MinuteBars, March5 + 30 * 60, 60 * 5);
    foundation::SetPcClock([] { return March5 + 9 * Hour; });
    EXPECT_EQ(TodaysBeginning(Chart), 6);
    foundation::SetPcClock([] { return March5 + Day; });
    EXPECT_EQ(TodaysBeginning(Chart), std::nullopt);
    foundation::SetPcClock({});
}

TEST_F(AxesTest, TheCrosshairNamesValueAndTime) {
    SetTimes(EPeriodKind::FiveMinuteBars, March5 + 10 * Hour, 300);
    Chart.PeriodMultiplier = 1;
    Input.MouseMove({{Chart.BarToX(2) + 3, Chart.Panes[0]->Left.ValueToY(290)}});
    auto cross = LayoutCrosshair(Chart);
    ASSERT_TRUE(cross);
    EXPECT_EQ(cross->Value.Text, "290");
    EXPECT_EQ(cross->Moment.Text, "03-05 09:50");
    Chart.Look.ShowBarEndTime = true;
    EXPECT_EQ(LayoutCrosshair(Chart)->Moment.Text, "03-05 09:55");

    const QRectF window({}, Chart.Size);
    for (const QPointF& corner : {QPointF(3, 22), QPointF(498, 22), QPointF(498, 370), QPointF(3, 370)}) {
        Input.MouseMove({corner});
        cross = LayoutCrosshair(Chart);
        ASSERT_TRUE(cross) << corner.x() << ", " << corner.y();
        EXPECT_TRUE(window.contains(cross->Value.Rect) && window.contains(cross->Moment.Rect));
    }
    Input.MouseMove({{100, 5}});  // above the plots
    EXPECT_FALSE(LayoutCrosshair(Chart));
}

TEST_F(AxesTest, TimesOfBars) {
    const struct {
        EPeriodKind Kind;
        quint32 Time;
        const char* Text;
    } cases[] = {{EPeriodKind::Ticks, March5 + 5, "03-05 00:00:05"},
                 {EPeriodKind::MinuteBars, March5 + 60, "03-05 00:01"},
                 {EPeriodKind::Day, March5, "2024/ 3/ 5"},
                 {EPeriodKind::Day, 0, "--/--/-- --:--"},
                 {EPeriodKind::News, March5, ""}};
    for (const auto& c : cases)
        EXPECT_EQ(BarTimeText(c.Kind, c.Time), c.Text);
}
