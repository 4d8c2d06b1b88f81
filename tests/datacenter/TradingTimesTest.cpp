#include "datacenter/TradingTimes.h"

#include "CodesFixture.h"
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
    times.TradeDays = {1, 1, 1, 1, 1, 0, 1};  // days that are given win over the weekend flag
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
        {EPeriodKind::MinuteBars, 1 << 30, At(10, 16), true},  // longer than any number of seconds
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
    };
    for (const auto& item : cases) {
        EXPECT_EQ(IsSameKLinePeriod({cu03_, item.Kind, item.Multiplier}, TestMorning, item.B), item.Same)
            << static_cast<int>(item.Kind) << "x" << item.Multiplier << " " << item.B - TestMorning;
    }
}

TEST_F(TradingTimesTest, BarsRunThroughBreaks) {
    // 540-690 and 810-900: the third hour begins at 11:00 and ends at 14:00.
    const TDataID hours{cu03_, EPeriodKind::FiveMinuteBars, 12};
    TBarMatch match = IsSameKLineBar(codes_, hours, At(11, 10), At(13, 45));
    EXPECT_TRUE(match.Same);
    EXPECT_EQ(match.Start, At(11, 0));
    match = IsSameKLineBar(codes_, hours, At(13, 45), At(14, 0));
    EXPECT_FALSE(match.Same);
    EXPECT_EQ(match.Start, At(14, 0));
    // Outside the sessions the session minute before counts.
    EXPECT_TRUE(IsSameKLineBar(codes_, hours, At(11, 29), At(12, 30)).Same);
    EXPECT_EQ(IsSameKLineBar(codes_, hours, At(9, 0), At(8, 0)).Start, At(9, 0));
    EXPECT_FALSE(IsSameKLineBar(codes_, hours, At(11, 10), At(11, 10) + SecondsPerDay).Same);
    EXPECT_EQ(IsSameKLineBar(codes_, {unknown_, EPeriodKind::MinuteBars, 30}, 0, At(10, 50)).Start,
              At(10, 30));
}

TEST_F(TradingTimesTest, NoticesNearMidnight) {
    TDailyHQ notice;
    notice.Code = cu03_;
    notice.Hour = 23;
    notice.Minute = 59;
    SetClock(At(0, 0, 5));
    EXPECT_EQ(GetNoticeTime(codes_, notice), At(23, 59) - SecondsPerDay);
    notice.Hour = notice.Minute = 0;
    SetClock(At(23, 59, 50));
    EXPECT_EQ(GetNoticeTime(codes_, notice), Tuesday + SecondsPerDay);
}

TEST_F(TradingTimesTest, LastBarFollowsTheQuote) {
    TQuotePrices prices(codes_);
    TQuoteRecord& quote = *prices.GetRecordByIndex(0);
    quote.Last = 100;
    quote.LastVolume = 3;
    quote.Volume = 50;
    quote.Amount = 900;
    TDailyHQ notice{cu03_, {}, 10, 15, 0, FieldVolume, 50};
    const TDataID id{cu03_, EPeriodKind::MinuteBars, 1};
    std::vector<TKLineBar> bars;
    qint32 amount = 800;
    UpdateLastKLineBar(codes_, prices, bars, id, notice, amount);
    ASSERT_EQ(bars.size(), 1u);
    EXPECT_EQ(bars[0].Amount, 300);

    quote.Last = 90;
    UpdateLastKLineBar(codes_, prices, bars, id, notice, amount);
    ASSERT_EQ(bars.size(), 1u);
    EXPECT_EQ(bars[0].Low, 90);
    EXPECT_EQ(bars[0].Average, 95);
    EXPECT_EQ(bars[0].Volume, 6u);
    EXPECT_EQ(bars[0].Amount, 400);
    EXPECT_EQ(amount, 900);
    notice.Minute = 16;
    UpdateLastKLineBar(codes_, prices, bars, id, notice, amount);
    EXPECT_EQ(bars.size(), 2u);
}

TEST_F(TradingTimesTest, StatisticsByPrice) {
    std::vector<TPriceStatRow> rows;
    AddPriceStat(rows, 100, 10, 30, 0);
    AddPriceStat(rows, 101, 5, -30, 1);
    AddPriceStat(rows, 100, 5, 2, 2);
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0].Volume, 15);
    EXPECT_EQ(rows[0].OpenInterestChange, 12);
    EXPECT_EQ(rows[0].Share, 12);
    EXPECT_EQ(rows[1].OpenInterestChange, -5);
    EXPECT_EQ(rows[1].Share, 0);
}

TEST_F(TradingTimesTest, ColoursAndArrows) {
    EXPECT_EQ(LoadStockColors(QStringLiteral("dark")).Get(1), 0xFFFF0000);
    WriteFile(QStringLiteral("StockColor.xml"), "<Root><RiseColor value=\"16711680\"/></Root>");
    EXPECT_EQ(LoadStockColors(QStringLiteral("dark")).Get(1), 0xFF0000FF);  // red stands in the lowest byte
    EXPECT_EQ(LoadStockColors(QStringLiteral("dark")).Get(2), 0xFF00FF00);
    WriteFile(QStringLiteral("NewPages_Css/dark/StockColor.xml"), "<Root><RiseColor value=\"255\"/></Root>");
    EXPECT_EQ(LoadStockColors(QStringLiteral("dark")).Get(1), 0xFFFF0000);
    EXPECT_EQ(TStockColors().Get(4), 0xFF808080);

    EXPECT_EQ(GetTrendArrow(10, 20, 15).Flag, 3);
    EXPECT_EQ(GetTrendArrow(10, 20, 19).Flag, 1);
    EXPECT_EQ(GetTrendArrow(10, 20, 11).Flag, 2);
    int flag = 0;
    EXPECT_EQ(FormatPriceWithFlag(100, 2, 90, flag), QStringLiteral("1.00"));
    EXPECT_EQ(flag, 1);
}
