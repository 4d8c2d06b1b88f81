#include "intraday/chart/DailyChart.h"
#include "intraday/chart/MouseGesture.h"
#include "intraday/chart/SlotInput.h"
#include "intraday/ChartTexts.h"

#include "datacenter/LiveRecords.h"
#include "datacenter/MarketFixture.h"

namespace intraday {
namespace {

using controls::ESeriesKind;
using controls::NoValue;

class LinesTest : public datacenter::TProgramFolderTest {
protected:
    static std::vector<TDailyCARecord> Minutes(std::initializer_list<double> prices) {
        std::vector<TDailyCARecord> records;
        for (const double price : prices) {
            TDailyCARecord record;
            record.Last = price;
            record.Volume = 10 + quint32(records.size());
            record.OpenInterest = 500 + 7 * quint32(records.size() % 3);
            records.push_back(record);
        }
        return records;
    }
    static TPaneLines::TSeriesList AllLines() {
        TPaneLines::TSeriesList list;
        for (int line = 0; line <= int(ELine::SmoothAverage); ++line)
            list.push_back(CreateSeries(LineName(ELine(line)), ESeriesKind::Line, ESeriesKind::Line, {}));
        return list;
    }
    static std::vector<double> Values(const TPaneLines::TSeriesList& list, ELine line) {
        const auto values = static_cast<const TDailySeries&>(*list[size_t(line)]).Values.Values();
        return {values.begin(), values.end()};
    }
};

TEST_F(LinesTest, GrowAsIfAllWereCalculatedAnew) {
    const std::vector<TDailyCARecord> all = Minutes({50, 52, 51, 51, 55, 54, 50, 49, 53, 58, 57, 56, 40, 41});
    TPaneLines growing;
    const TPaneLines::TSeriesList live = AllLines();
    for (size_t count = 1; count <= all.size(); ++count) {
        std::vector<TDailyCARecord> known(all.begin(), all.begin() + qsizetype(count));
        known.back().Last += 3;  // the minute isn't over yet
        growing.Update(live, known, int(count) - 1);
        known.back().Last -= 3;
        growing.Update(live, known, int(count) - 1);
    }
    TPaneLines fresh;
    const TPaneLines::TSeriesList loaded = AllLines();
    fresh.Update(loaded, all);
    for (int line = 0; line <= int(ELine::SmoothAverage); ++line)
        EXPECT_EQ(Values(live, ELine(line)), Values(loaded, ELine(line)))
            << LineName(ELine(line)).toStdString();
}

TEST_F(LinesTest, HaveTheKnownValues) {
    TPaneLines lines;
    TPaneLines::TSeriesList list = AllLines();
    lines.Update(list, Minutes({10, 10, 16}));
    EXPECT_EQ(Values(list, ELine::Rsi1), (std::vector<double>{0, 0, 100})) << "nothing moved at first";
    EXPECT_EQ(Values(list, ELine::Diff)[1], 0);
    EXPECT_NEAR(Values(list, ELine::Diff)[2], 6 * 2 / 13.0 - 6 * 2 / 27.0, 1e-9);
    EXPECT_NEAR(Values(list, ELine::Macd)[2], 2 * 0.8 * Values(list, ELine::Diff)[2], 1e-9);
    EXPECT_NEAR(Values(list, ELine::SmoothAverage)[2], (12 * 16 + 21 * 10) / 33.0, 1e-9);

    list = AllLines();
    TDailyCARecord unknown;
    unknown.Last = NoValue;
    std::vector<TDailyCARecord> gap = Minutes({10, 10, 16});
    gap.insert(gap.begin(), unknown);
    TPaneLines().Update(list, gap);
    EXPECT_EQ(Values(list, ELine::Rsi1), (std::vector<double>{NoValue, 0, 0, 100}));
}

// The colour between the two averages tells whether the short one is above the long one.
TEST_F(LinesTest, ARisingPriceNeverLooksLikeAFallingOne) {
    std::vector<TDailyCARecord> records(40);
    for (size_t i = 0; i < records.size(); ++i)
        records[i].Last = double(100 + i);
    const TPaneLines::TSeriesList list = AllLines();
    TPaneLines().Update(list, records);
    const std::vector<double> shorts = Values(list, ELine::ShortAverage),
                              longs = Values(list, ELine::LongAverage);
    EXPECT_EQ(longs[29], 114.5);
    for (size_t i = 0; i < records.size(); ++i)
        EXPECT_TRUE(longs[i] == NoValue || shorts[i] > longs[i]) << i;
}

// Prices above 32767 are too far from 0 for the offsets in a minute.
TEST_F(LinesTest, ABidOrAskThatIsMissingHasNoValue) {
    const struct {
        bool IsSpread;
        qint32 Last, Bid, Ask;
        double ShownBid, ShownAsk;
    } cases[] = {{false, 49800, 49790, 0, 49790, NoValue},
                 {false, 49800, 0, 49810, NoValue, 49810},
                 {true, 5, 0, 10, 0, 10}};
    for (const auto& one : cases) {
        datacenter::TQuoteRecord quote;
        quote.Last = one.Last;
        quote.Volume = 5;
        quote.Bid[0].Price = one.Bid;
        quote.Ask[0].Price = one.Ask;
        std::vector<datacenter::TMinuteRecord> minutes;
        datacenter::WriteMinute(minutes, quote);
        TDailyCA records;
        records.IsSpread = one.IsSpread;
        records.LoadMinuteStream(minutes, {});
        EXPECT_EQ(records.GetRecord(1).Bid, one.ShownBid);
        EXPECT_EQ(records.GetRecord(1).Ask, one.ShownAsk);
    }
}

TEST_F(LinesTest, ScalesStandAroundTheReference) {
    const struct {
        double Reference;
        std::vector<double> Values;
        double Max, Min;
    } cases[] = {
        {3500, {3490, 3530}, 3530, 3470}, {3500, {3500, 3500}, 3510, 3490},
        {3500, {3497, 3502}, 3508, 3492}, {0, {0, 0}, 10, 0},
        {0, {10, 20, 400}, 20, 10},       {0, {10, 20, 300}, 300, 10},
    };
    for (const auto& one : cases) {
        TDailySubGraphic pane;
        if (one.Reference != 0) pane.RefPrice = one.Reference;
        pane.Series.push_back(CreateSeries(LineName(ELine::Last), ESeriesKind::Line, ESeriesKind::Line, {}));
        for (const double value : one.Values)
            pane.Find(LineName(ELine::Last))->AddValue(value);
        for (const bool inverted : {false, true}) {
            pane.Inverted = inverted;
            pane.CalcRange(0, 10);
            EXPECT_EQ(inverted ? pane.Left.Min : pane.Left.Max, one.Max);
            EXPECT_EQ(inverted ? pane.Left.Max : pane.Left.Min, one.Min);
            pane.Left.SetRows(100, 300);
            const double y = pane.Left.ValueToY(one.Values[0]);
            EXPECT_TRUE(y >= 100 && y <= 300) << y;
            EXPECT_NEAR(pane.Left.YToValue(y), one.Values[0], 1e-6);
        }
    }
}

TEST_F(LinesTest, ASpreadMayCostNothingOrLess) {
    std::vector<datacenter::TMinuteRecord> minutes(3);
    minutes[0].Last = datacenter::TMinuteRecord::NoPrice;
    minutes[1].Last = -1;
    minutes[0].Volume = 5000;
    minutes[1].Volume = 5003;
    TDailyCA lines;
    lines.IsSpread = true;
    lines.LoadMinuteStream(minutes, {});
    EXPECT_EQ(lines.GetRecord(0).Last, NoValue);
    EXPECT_EQ(lines.GetRecord(1).Last, -1);
    EXPECT_EQ(lines.GetRecord(1).Average, -1);
    EXPECT_EQ(lines.GetRecord(1).Volume, 3u);
    EXPECT_EQ(lines.GetRecord(2).Last, 0);

    TDailySubGraphic pane;
    pane.RefPrice = 5;
    pane.CountsZero = true;
    pane.Series.push_back(CreateSeries(LineName(ELine::Last), ESeriesKind::Line, ESeriesKind::Line, {}));
    for (const double value : {0, 6, -20})
        pane.Find(LineName(ELine::Last))->AddValue(value);
    pane.CalcRange(0, 10);
    EXPECT_EQ(pane.Left.Min, -20);
    EXPECT_EQ(pane.Left.Max, 30);
}

TEST_F(LinesTest, TimeMarksRunOnThroughBreaks) {
    const auto texts = [](std::initializer_list<datacenter::TSessionSpan> sessions, int step) {
        QStringList list;
        for (const TDayMark& mark : DayMarks(sessions, step))
            list += QStringLiteral("%1:%2@%3").arg(mark.Minute / 60).arg(mark.Minute % 60).arg(mark.Slot);
        return list.join(u' ').toStdString();
    };
    EXPECT_EQ(texts({{540, 615}, {630, 690}, {810, 900}, {1260, 1380}}, 30),
              "9:0@0 9:30@30 10:0@60 10:45@91 11:15@121 13:45@152 14:15@182 14:45@212 21:15@243 21:45@273 "
              "22:15@303 22:45@333 23:0@348");
    EXPECT_EQ(texts({{540, 555}}, 15), "9:0@0 9:15@15");
    EXPECT_EQ(texts({}, 15), "");
}

TEST(MouseGesture, KnowsTheLastThreeStrokes) {
    const struct {
        std::vector<QPointF> Way;
        int Gesture;
    } cases[] = {
        {{{5, 5}}, 0},
        {{{-20, 3}, {-60, 3}, {-200, 9}}, TMouseGesture::Left},
        {{{50, 0}, {100, 5}}, TMouseGesture::Right},
        {{{30, 30}}, 0},
        {{{-50, 0}, {0, 0}, {-50, 0}}, 13},
        {{{50, 0}, {0, 0}, {-2, -50}}, 0},
        {{{50, 0}, {50, 50}, {50, 0}, {50, 50}}, 20},
    };
    for (const auto& one : cases) {
        TMouseGesture gesture;
        gesture.Start({0, 0});
        for (const QPointF& point : one.Way)
            gesture.Move(point);
        EXPECT_EQ(gesture.Finish(), one.Gesture);
    }
}

TEST(MouseGesture, AShakyRightClickIsNone) {
    TDailyChart chart;
    TDailySubGraphic pane;
    pane.OuterRect = pane.PlotRect = {0, 0, 100, 100};
    chart.Size = {100, 100};
    chart.Panes = {&pane};
    QList<int> seen;
    chart.Events.OnPaneRightClick = [&](TDailySubGraphic&) { return seen += 0, true; };
    chart.Events.OnGesture = [&](int gesture) { seen += gesture; };
    TSlotInput input(chart);
    for (const double way : {6, 20}) {
        input.MouseDown({{50, 50}, Qt::RightButton});
        input.MouseMove({{50 + way, 50}});
        input.MouseUp({{50 + way, 50}, Qt::RightButton});
    }
    EXPECT_EQ(seen, (QList<int>{0, TMouseGesture::Right}));
}

}  // namespace
}  // namespace intraday
