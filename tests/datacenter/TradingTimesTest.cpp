#include "datacenter/TradingTimes.h"

#include "CodesFixture.h"
#include "datacenter/SessionAxis.h"
#include "datacenter/StockColors.h"

using namespace datacenter;
using foundation::SecondsPerDay;
using foundation::TSec1900;

namespace {

constexpr TSec1900 Tuesday = TestMorning - TestMorning % SecondsPerDay;
constexpr TSec1900 Saturday = Tuesday + 4 * SecondsPerDay;

constexpr TSec1900 At(int hour, int minute, int second = 0) {
    return Tuesday + static_cast<TSec1900>(hour * 3600 + minute * 60 + second);
}

using TradingTimesTest = TCodesTest;

}  // namespace

TEST_F(TradingTimesTest, TradingDays) {
    TProductTradeTime times;
    EXPECT_EQ(AdjustToTradingDay(times, Saturday + 5, 1), Saturday - SecondsPerDay);
    EXPECT_EQ(AdjustToTradingDay(times, Saturday + 5, -1), Saturday + 2 * SecondsPerDay);
    times.TradeDays = {1, 1, 1, 1, 1, 0, 1};  // has priority over `WeekendTrade`
    times.WeekendTrade = true;
    EXPECT_EQ(AdjustToTradingDay(times, Saturday, 1), Saturday - SecondsPerDay);
    EXPECT_EQ(AdjustToTradingDay(times, Saturday + SecondsPerDay, 1), Saturday + SecondsPerDay);
    EXPECT_EQ(GetTradingDayStart(codes_, apple_, Saturday + 5), Saturday);
    EXPECT_EQ(GetTradingDayStart(codes_, cu03_, 0), Tuesday);
}

TEST_F(TradingTimesTest, PeriodsOfTheCalendar) {
    const TSec1900 day = SecondsPerDay;
    const struct {
        EPeriodKind Kind;
        int Multiplier;
        TSec1900 B;
        bool Same;
    } cases[] = {
        {EPeriodKind::Ticks, 10, At(10, 15, 9), true},
        {EPeriodKind::Ticks, 10, At(10, 15, 10), false},
        {EPeriodKind::MinuteBars, 15, At(10, 29), true},
        {EPeriodKind::MinuteBars, 15, At(10, 30), false},
        {EPeriodKind::MinuteBars, 0, At(10, 16), false},
        // The period in seconds doesn't fit into an integer.
        {EPeriodKind::MinuteBars, 1 << 30, At(10, 16), true},
        {EPeriodKind::FiveMinuteBars, 2, At(10, 19), true},
        {EPeriodKind::Day, 1, At(23, 59), true},
        {EPeriodKind::Week, 1, Tuesday + 5 * day, true},
        {EPeriodKind::Week, 1, Tuesday + 6 * day, false},
        {EPeriodKind::Week, 1, Tuesday - 2 * day, false},
        {EPeriodKind::Month, 1, Tuesday + 26 * day, true},
        {EPeriodKind::Month, 3, Tuesday - 30 * day, true},
        {EPeriodKind::Month, 3, Tuesday + 27 * day, false},
        {EPeriodKind::Year, 1, Tuesday + 300 * day, true},
        {EPeriodKind::Year, 1, Tuesday - 100 * day, false},
        {EPeriodKind::Day, 1 << 20, Tuesday + day, true},
        {EPeriodKind::Week, 1 << 20, Tuesday + 30 * day, true},
        {EPeriodKind::Year, 1 << 20, Tuesday + 800 * day, true},
    };
    for (const auto& item : cases) {
        EXPECT_EQ(IsSameKLinePeriod({cu03_, item.Kind, item.Multiplier}, TestMorning, item.B), item.Same)
            << static_cast<int>(item.Kind) << "x" << item.Multiplier << " " << item.B - TestMorning;
    }
}

TEST_F(TradingTimesTest, BarsRunThroughBreaks) {
    // The sessions are the minutes 540-690 and 810-900, so the third hour begins at 11:00 and ends at 14:00.
    const TDataID hours{cu03_, EPeriodKind::FiveMinuteBars, 12};
    TBarMatch match = IsSameKLineBar(codes_, hours, At(11, 10), At(13, 45));
    EXPECT_TRUE(match.Same);
    EXPECT_EQ(match.Start, At(11, 0));
    match = IsSameKLineBar(codes_, hours, At(13, 45), At(14, 0));
    EXPECT_FALSE(match.Same);
    EXPECT_EQ(match.Start, At(14, 0));
    // A time outside the sessions counts as the last session minute before it.
    EXPECT_TRUE(IsSameKLineBar(codes_, hours, At(11, 29), At(12, 30)).Same);
    EXPECT_EQ(IsSameKLineBar(codes_, hours, At(9, 0), At(8, 0)).Start, At(9, 0));
    EXPECT_FALSE(IsSameKLineBar(codes_, hours, At(11, 10), At(11, 10) + SecondsPerDay).Same);
    EXPECT_EQ(IsSameKLineBar(codes_, {unknown_, EPeriodKind::MinuteBars, 30}, 0, At(10, 50)).Start,
              At(10, 30));
}

TEST_F(TradingTimesTest, SessionsOverMidnight) {
    TProductTradeTime times;
    times.Sessions[0] = {1260, 150};
    times.Sessions[1] = {540, 690};
    times.ClearTime = 500;
    const TSessionAxis axis(times);
    EXPECT_EQ(axis.SlotCount(), 331 + 151);
    EXPECT_EQ(axis.SlotOf(30), 210);
    EXPECT_EQ(axis.MinuteAt(210), 1470);
    EXPECT_EQ(axis.SlotOf(690), 481);
    EXPECT_EQ(axis.SlotOf(691), -1);
    times.Sessions[0] = {1260, 1440};
    EXPECT_EQ(TSessionAxis(times).SlotCount(), 181 + 151);

    ASSERT_TRUE(markets_.SetDocument(
        R"(<Markets><Market Id="1" Use="TRUE" Timezone="8" Sessions="1260-150,540-690"/></Markets>)"));
    const TDataID hours{cu03_, EPeriodKind::MinuteBars, 60};
    EXPECT_TRUE(IsSameKLineBar(codes_, hours, At(0, 10), At(0, 50)).Same);
    EXPECT_EQ(IsSameKLineBar(codes_, hours, At(1, 10), At(2, 20)).Start, At(2, 0));
    // The half hours from 02:00 and from 09:00 are one bar.
    EXPECT_TRUE(IsSameKLineBar(codes_, hours, At(2, 20), At(9, 20)).Same);
    EXPECT_EQ(IsSameKLineBar(codes_, hours, At(1, 20), At(9, 20)).Start, At(2, 0));
}

TEST_F(TradingTimesTest, TheNightAfterAFridayOpensTheMonday) {
    ASSERT_TRUE(markets_.SetDocument(R"(<Markets><Market Id="1" Use="TRUE" TradeJoint="TRUE"
        TradeDays="1,1,1,1,1,1,0" Sessions="0-150,540-690,1260-1440"/></Markets>)"));
    const TSec1900 monday = Saturday + 2 * SecondsPerDay;
    const TSec1900 night = Saturday + 140 * 60, evening = Saturday - 60, morning = monday + 550 * 60;
    for (const EPeriodKind kind : {EPeriodKind::Day, EPeriodKind::Week, EPeriodKind::Month}) {
        const TDataID period{cu03_, kind, 1};
        EXPECT_EQ(IsSameKLineBar(codes_, period, evening, night).Start, monday);
        EXPECT_EQ(IsSameKLineBar(codes_, period, evening, night).Same, kind == EPeriodKind::Month);
        EXPECT_TRUE(IsSameKLineBar(codes_, period, night, morning).Same);
    }
    const TDataID hours{cu03_, EPeriodKind::MinuteBars, 60};
    EXPECT_TRUE(IsSameKLineBar(codes_, hours, night, morning).Same);
    EXPECT_EQ(IsSameKLineBar(codes_, hours, evening, morning).Start, Saturday + 120 * 60);
    EXPECT_FALSE(IsSameKLineBar(codes_, {cu03_, EPeriodKind::MinuteBars, 1}, night, morning).Same);
}

TEST_F(TradingTimesTest, BarsOfTwoDaysIncludeTradedWeekends) {
    ASSERT_TRUE(markets_.SetDocument(
        R"(<Markets><Market Id="1" Use="TRUE" WeekendTrade="TRUE" Sessions="540-690"/></Markets>)"));
    const TDataID twoDays{cu03_, EPeriodKind::Day, 2};
    const auto isSame = [&](int day) {
        const TSec1900 time = Saturday + quint32(day) * SecondsPerDay;
        return IsSameKLineBar(codes_, twoDays, time, time + SecondsPerDay).Same;
    };
    for (int day = 0; day < 7; ++day)
        EXPECT_NE(isSame(day), isSame(day + 1)) << day;
}

TEST_F(TradingTimesTest, DaysToAskFor) {
    const TSec1900 day = SecondsPerDay, monday = Tuesday - day;
    TProductTradeTime times;
    times.Sessions[0] = {5, 150};
    times.Sessions[1] = {540, 690};
    const auto asked = [&times](TSec1900 now) { return GetDaysToAsk(times, GetCurrentDay(times, now)); };
    using TDays = std::vector<TSec1900>;
    EXPECT_EQ(asked(At(8, 0)), TDays{Tuesday});
    EXPECT_EQ(asked(Saturday + 3600), TDays{Saturday - day});
    times.TradeJoint = true;
    EXPECT_EQ(asked(monday + 10 * 3600), (TDays{monday - 2 * day, monday}));
    EXPECT_EQ(asked(monday + 4 * 3600), (TDays{monday - 2 * day, monday}));
    times.WeekendTrade = true;
    EXPECT_EQ(StepTradingDay(times, monday, -1), monday - day) << "a Sunday with trade";
    EXPECT_EQ(StepTradingDay(times, monday - 3 * day, 1), monday - day)
        << "over the Saturday, which is Monday's";
    times.TradeJoint = times.WeekendTrade = false;
    EXPECT_EQ(StepTradingDay(times, monday - 3 * day, 1), monday);
    times.Sessions[0] = {540, 690};
    times.ClearTime = 520;
    EXPECT_EQ(asked(monday + 8 * 3600), TDays{monday - 3 * day});
    EXPECT_EQ(asked(monday + 9 * 3600), TDays{monday});
}

TEST_F(TradingTimesTest, StatisticsByPrice) {
    std::vector<TPriceStatRow> rows;
    AddPriceStat(rows, 100, 10, 30, 0);
    AddPriceStat(rows, 101, 5, -30, 1);
    AddPriceStat(rows, 100, 5, 2, 2);
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0].Price, 101);  // the highest price first
    EXPECT_EQ(rows[0].OpenInterestChange, -5);
    EXPECT_EQ(rows[0].BidSide, 0);
    EXPECT_EQ(rows[0].AskSide, 5);
    EXPECT_EQ(rows[1].Volume, 15);
    EXPECT_EQ(rows[1].OpenInterestChange, 12);
    EXPECT_EQ(rows[1].BidSide, 12);
    EXPECT_EQ(rows[1].AskSide, 3) << "both sides make the volume";
}

TEST_F(TradingTimesTest, ColoursOfPrices) {
    EXPECT_EQ(LoadStockColors(QStringLiteral("dark")).Get(1), 0xFFFF0000);
    WriteFile(QStringLiteral("StockColor.xml"), "<Root><RiseColor value=\"16711680\"/></Root>");
    EXPECT_EQ(LoadStockColors(QStringLiteral("dark")).Get(1), 0xFF0000FF);  // the lowest byte is red
    EXPECT_EQ(LoadStockColors(QStringLiteral("dark")).Get(2), 0xFF00FF00);
    WriteFile(QStringLiteral("NewPages_Css/dark/StockColor.xml"), "<Root><RiseColor value=\"255\"/></Root>");
    EXPECT_EQ(LoadStockColors(QStringLiteral("dark")).Get(1), 0xFFFF0000);
    EXPECT_EQ(TStockColors().Get(4), 0xFF808080);

    int flag = 0;
    EXPECT_EQ(FormatPriceWithFlag(100, 2, 90, flag), QStringLiteral("1.00"));
    EXPECT_EQ(flag, 1);
}
