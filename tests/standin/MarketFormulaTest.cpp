#include "standin/MarketFormula.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "standin/MarketBook.h"

using namespace standin;
using datacenter::EPeriodKind;
using datacenter::TKLineBar;
using datacenter::TQuoteRecord;

namespace {

constexpr TSec1900 Tuesday = 45354u * 86400;  // 2024-03-05

constexpr TSec1900 At(int hour, int minute, int second = 0) {
    return Tuesday + hour * 3600 + minute * 60 + second;
}

const TMarketFormula& Code(int market, const char* code, EMarketKind kind = EMarketKind::Zigzag) {
    static const TMarketBook zigzag, lifelike(EMarketKind::Lifelike);
    const TMarketBook& book = kind == EMarketKind::Zigzag ? zigzag : lifelike;
    return *book.Find({quint16(market), QString::fromLatin1(code)});
}

}  // namespace

TEST(MarketFormula, GivesTheKnownFiguresOfOneDay) {
    const TMarketFormula& copper = Code(1, "cu03");
    const TQuoteRecord quote = copper.Quote(At(10, 15));
    EXPECT_EQ(copper.TradeCount(Tuesday, At(10, 15)), 451);
    EXPECT_EQ(quote.Time, 3918622500u);
    EXPECT_EQ(quote.PrevClose, 50620);
    EXPECT_EQ(quote.PrevSettlement, 50487);
    EXPECT_EQ(quote.PrevOpenInterest, 10189u);
    EXPECT_EQ(quote.Open, 50690);
    EXPECT_EQ(quote.High, 50700);
    EXPECT_EQ(quote.Low, 50360);
    EXPECT_EQ(quote.Last, 50540);
    EXPECT_EQ(quote.Volume, 2254u);
    EXPECT_EQ(quote.Amount, 113931410);
    EXPECT_EQ(quote.Average, 50546);
    EXPECT_EQ(quote.OpenInterest, 10195u);
    EXPECT_EQ(quote.LimitUp, 55535);
    EXPECT_EQ(quote.LimitDown, 45439);

    const TKLineBar five = copper.Bars(EPeriodKind::FiveMinuteBars, At(10, 14, 59), 1).back();
    EXPECT_EQ(five.Time, At(10, 10));
    EXPECT_EQ(five.Open, 50590);
    EXPECT_EQ(five.High, 50600);
    EXPECT_EQ(five.Low, 50520);
    EXPECT_EQ(five.Close, 50550);
    EXPECT_EQ(five.Volume, 153u);

    const TKLineBar day = copper.Bars(EPeriodKind::Day, At(18, 0), 1).back();
    EXPECT_EQ(day.Time, Tuesday);
    EXPECT_EQ(day.Close, 50680);
    EXPECT_EQ(day.Volume, 7200u);
    EXPECT_EQ(day.Settlement, 50530);
}

TEST(MarketFormula, EveryTradeFollowsTheRule) {
    const auto triangle = [](int x, int n) { return std::abs(x % (2 * n) - n); };
    const auto ticks = Code(82, "0105").Ticks(Tuesday, At(24, 0));
    ASSERT_EQ(ticks.size(), 1 + 1430u * 6);
    const int d = 45354, c = 4;
    for (int i = 0; i < 1430 * 6; ++i) {
        const int m = i / 6, j = i % 6;
        const auto& tick = ticks[i + 1];
        ASSERT_EQ(tick.Time, At(0, 5) + 10 * i);
        ASSERT_EQ(tick.Last, 3400 + 4 * triangle(d, 15) + triangle(m, 30) + (7 * d + 5 * m + 3 * j + c) % 5);
        ASSERT_EQ(tick.Volume - ticks[i].Volume, 1u + (d + 3 * m + 5 * j + c) % 9);
        ASSERT_EQ(tick.OpenInterest, 2000 + 20 * triangle(d, 15) + triangle(m, 30));
        ASSERT_EQ(tick.BidOffset, j % 3 == 1 ? 0 : 1);
        ASSERT_EQ(tick.AskOffset, j % 3 == 0 ? 0 : 1);
    }
}

// The quote, the ticks, the minutes and all bars have to agree at any time.
TEST(MarketFormula, HistoryAgreesWithTheQuote) {
    const struct {
        const TMarketFormula& Code;
        TSec1900 Now;
    } cases[] = {{Code(1, "cu04"), At(9, 0)},
                 {Code(0, "IF06"), At(13, 47, 33)},
                 {Code(5, "600001"), At(20, 0)},
                 {Code(82, "0112"), At(23, 11, 5)},
                 {Code(1, "cu04", EMarketKind::Lifelike), At(9, 0)},
                 {Code(5, "600001", EMarketKind::Lifelike), At(13, 47, 33)},
                 {Code(2, "ap05", EMarketKind::Lifelike), At(21, 0, 7)},
                 {Code(82, "0112", EMarketKind::Lifelike), At(23, 11, 5)}};
    for (const auto& [code, now] : cases) {
        SCOPED_TRACE(code.Instrument().Record.NumericCode.toStdString());
        const TQuoteRecord quote = code.Quote(now);
        const auto ticks = code.Ticks(Tuesday, now);
        const auto minutes = code.Minutes(Tuesday, now);
        EXPECT_EQ(ticks.front().Last, quote.PrevSettlement);
        EXPECT_EQ(ticks.back().Time, quote.Time);
        EXPECT_EQ(ticks.back().Volume, quote.Volume);
        EXPECT_EQ(ticks.back().Last + ticks.back().AverageOffset, quote.Average);
        EXPECT_EQ(minutes.front().Last, quote.PrevSettlement);
        EXPECT_EQ(minutes.back().Volume, quote.Volume);
        EXPECT_EQ(minutes.back().Last, quote.Last);
        EXPECT_EQ(quote.OuterVolume + quote.InnerVolume, quote.Volume);

        for (const EPeriodKind kind :
             {EPeriodKind::MinuteBars, EPeriodKind::FiveMinuteBars, EPeriodKind::Day}) {
            const auto bars = code.Bars(kind, now, 1);
            quint32 volume = 0;
            qint32 high = bars[0].High, low = bars[0].Low;
            for (const TKLineBar& bar : bars) {
                volume += bar.Volume;
                high = std::max(high, bar.High);
                low = std::min(low, bar.Low);
            }
            EXPECT_EQ(bars.front().Open, quote.Open);
            EXPECT_EQ(bars.back().Close, quote.Last);
            EXPECT_EQ(bars.back().OpenInterest, quote.OpenInterest);
            EXPECT_EQ(volume, quote.Volume);
            EXPECT_EQ(high, quote.High);
            EXPECT_EQ(low, quote.Low);
        }
    }
}

TEST(MarketFormula, StateFollowsTheSessions) {
    const struct {
        TSec1900 Now;
        int State;
        TSec1900 LastTrade;
    } cases[] = {
        {At(8, 59, 59), 0, 0},
        {At(9, 0), 1, At(9, 0)},
        {At(11, 29, 59), 1, At(11, 29, 50)},
        {At(11, 30), 2, At(11, 29, 50)},
        {At(13, 30), 1, At(13, 30)},
        {At(15, 0), 3, At(14, 59, 50)},
        {At(4 * 24 + 12, 0), 3, At(3 * 24 + 14, 59, 50)},  // on Saturday, the quote of Friday
    };
    for (const auto& [now, state, lastTrade] : cases) {
        const TQuoteRecord quote = Code(1, "cu03").Quote(now);
        EXPECT_EQ(quote.State, state) << now - Tuesday;
        EXPECT_EQ(quote.Time, lastTrade) << now - Tuesday;
    }
    // Before the first trade the quote has the values of the day before, but no price.
    const TQuoteRecord early = Code(1, "cu03").Quote(At(8, 0));
    EXPECT_EQ(early.PrevSettlement, 50487);
    EXPECT_EQ(early.Last, 0);
    EXPECT_EQ(Code(5, "600000").Quote(At(10, 0)).OpenInterest, 0u);
}

// The lifelike market has to keep some rules: prices within the daily limits, amounts that fit into 32 bits,
// and no trade that changes the open interest by more than its volume, also overnight.
TEST(MarketFormula, SixLifelikeYearsAreSound) {
    const std::pair<int, const char*> codes[] = {{1, "cu03"}, {3, "cj05"}, {5, "600000"}, {82, "0105"}};
    for (const auto& [market, name] : codes) {
        SCOPED_TRACE(name);
        const TMarketFormula& code = Code(market, name, EMarketKind::Lifelike);
        const std::vector<TKLineBar> days =
            code.Bars(EPeriodKind::Day, At(18, 0), code.DaysKept(EPeriodKind::Day));
        EXPECT_LE(days.front().Time, Tuesday - 6 * 365 * 86400u);
        int rising = 0;
        for (size_t i = 1; i < days.size(); ++i) {
            const qint32 settled = days[i - 1].Settlement;
            ASSERT_LE(days[i].High, settled + settled / 10) << i;
            ASSERT_GE(days[i].Low, settled - settled / 10) << i;
            ASSERT_GT(days[i].Amount, 0) << i;
            rising += days[i].Close > days[i].Open;
        }
        EXPECT_GT(rising, int(days.size()) / 3);
        EXPECT_LT(rising, int(days.size()) * 2 / 3);
    }
}

TEST(MarketFormula, LifelikeTradesAreOfEveryKind) {
    const TMarketFormula& code = Code(2, "ap05", EMarketKind::Lifelike);
    int atAsk = 0, atBid = 0, between = 0, opening = 0, closing = 0, neither = 0, both = 0;
    for (TSec1900 day = Tuesday - 100 * 86400; day <= Tuesday; day += 86400) {
        if (code.TradingDay(day) != day) continue;
        const auto ticks = code.Ticks(day, day + 86400);
        for (size_t i = 1; i < ticks.size(); ++i) {
            const int volume = int(ticks[i].Volume - ticks[i - 1].Volume);
            const int change = ticks[i].OpenInterest - ticks[i - 1].OpenInterest;
            ASSERT_GT(volume, 0);
            ASSERT_LE(std::abs(change), volume) << day << ' ' << i;
            ASSERT_GT(ticks[i].BidOffset + ticks[i].AskOffset, 0);
            atAsk += ticks[i].AskOffset == 0;
            atBid += ticks[i].BidOffset == 0;
            between += ticks[i].AskOffset > 0 && ticks[i].BidOffset > 0;
            opening += change > 0;
            closing += change < 0;
            neither += change == 0;
            both += std::abs(change) == volume;
        }
    }
    for (const int kind : {atAsk, atBid, between, opening, closing, neither, both})
        EXPECT_GT(kind, 1000);
}
