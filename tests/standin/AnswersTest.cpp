#include "standin/Answers.h"

#include <gtest/gtest.h>

#include "standin/MarketBook.h"

using namespace standin;
using datacenter::EPeriodKind;
using datacenter::THisRequest;

namespace {

constexpr TSec1900 Tuesday = 45354u * 86400;
constexpr TSec1900 Now = Tuesday + 36900;  // 10:15:00, 451 trades

const TMarketBook& Book() {
    static const TMarketBook book;
    return book;
}

}  // namespace

// Each request has to return this part of the whole list, together with its position.
TEST(Answers, RequestsCutTheListByPosition) {
    const TMarketFormula& copper = *Book().Find({1, QStringLiteral("cu03")});
    const auto bars = copper.Bars(EPeriodKind::Day, Now, 750);
    const auto ticks = copper.Ticks(Tuesday, Now);
    ASSERT_EQ(bars.size(), 750u);
    ASSERT_EQ(ticks.size(), 452u);
    const QByteArray allBars = datacenter::WriteRecords(std::span(bars));
    const QByteArray allTicks = datacenter::WriteRecords(std::span(ticks));
    const auto today = static_cast<qint32>(Now);

    const struct {
        EPeriodKind Kind;
        THisRequest Request;
        qint32 Start;
        int First, Count;
        qint32 Position;
    } cases[] = {
        {EPeriodKind::Day, {2, -1, 120}, -1, 630, 120, 630},
        {EPeriodKind::Day, {2, -1, -1}, -1, 0, 750, 0},
        {EPeriodKind::Day, {2, -1, 5000}, -1, 0, 750, 0},
        {EPeriodKind::Day, {2, 630, 120}, -1, 510, 120, 510},  // the 120 before 630
        {EPeriodKind::Day, {2, 30, 30}, -1, 0, 30, 0},
        {EPeriodKind::Day, {2, 100, 150}, -1, 100, 50, 150},  // from 100 up to 150
        {EPeriodKind::Day, {2, 740, 900}, -1, 740, 10, 750},
        {EPeriodKind::Day, {2, -7, 20}, -1, 0, 20, 20},
        {EPeriodKind::Day, {2, 100, 0}, -1, 0, 0, 0},
        {EPeriodKind::Ticks, {0, today, -1}, -1, 0, 452, 0},
        {EPeriodKind::Ticks, {2, -1, 100}, -1, 352, 100, 352},
        {EPeriodKind::Ticks, {2, today, 352}, 252, 252, 100, 352},
        {EPeriodKind::Ticks, {2, today, 352}, -5, 0, 352, 352},
        {EPeriodKind::Ticks, {2, today, 0}, 0, 0, 0, 0},
    };
    for (const auto& [kind, request, start, first, count, position] : cases) {
        SCOPED_TRACE(testing::Message() << "kind " << int(kind) << " from " << request.From << " count "
                                        << request.Count << " start " << start);
        const TAnswer answer = AnswerHistory(copper, kind, request, start, Now);
        const bool bar = kind == EPeriodKind::Day;
        const int size = bar ? datacenter::TKLineBar::WireSize : datacenter::TTickRecord::WireSize;
        EXPECT_EQ(answer.Position, position);
        EXPECT_EQ(answer.Records, (bar ? allBars : allTicks).mid(first * size, count * size));
    }
}

TEST(Answers, TwentyTradingDaysOfTicksAreKept) {
    const TMarketFormula& copper = *Book().Find({1, QStringLiteral("cu03")});
    const auto size = [&](int daysAgo) {
        const auto day = static_cast<qint32>(Tuesday - daysAgo * 86400);
        return AnswerHistory(copper, EPeriodKind::Ticks, {0, day, -1}, -1, Now).Records.size() / 30;
    };
    EXPECT_EQ(size(1), 1441);
    EXPECT_EQ(size(2), 0);  // a Sunday
    EXPECT_EQ(size(25), 1441);
    EXPECT_EQ(size(28), 0);
    EXPECT_EQ(size(-1), 0);

    // Before the first trade the latest ticks are those of the day before.
    const TAnswer early = AnswerHistory(copper, EPeriodKind::Ticks, {2, -1, 10}, -1, Tuesday + 8 * 3600);
    EXPECT_EQ(early.Position, 1431);
}

TEST(Answers, SundayOfAJoinedWeekendIsItsSaturday) {
    TMarketBook book;
    datacenter::TProductTradeTime times;
    times.TradeDays.fill(1);
    times.TradeJoint = true;
    times.Sessions[0] = {0, 150};
    book.SetTradeTime(1, times);
    const TMarketFormula& copper = *book.Find({1, QStringLiteral("cu03")});
    const auto day = [&](int daysAgo) {
        const auto from = static_cast<qint32>(Tuesday - daysAgo * 86400);
        return AnswerHistory(copper, EPeriodKind::Minutes, {0, from, -1}, -1, Now).Records;
    };
    EXPECT_EQ(day(2).size(), 151 * 26);
    EXPECT_EQ(day(2), day(3));
}

TEST(Answers, NewsPagesFollowEachOther) {
    const struct {
        qint32 From;
        int Count;
        qint32 Position;
    } pages[] = {{-1, 50, 70}, {120, 50, 20}, {70, 20, 0}, {20, 0, 0}};
    for (const qint32 category : {-1, 3}) {
        QString next;
        for (const auto& [from, count, position] : pages) {
            const TAnswer answer = AnswerNews(category, {2, from, 50}, Now);
            const auto items = datacenter::ReadRecords<datacenter::TNewsItem>(answer.Records).value();
            EXPECT_EQ(int(items.size()), count) << from;
            EXPECT_EQ(answer.Position, position) << from;
            const int step = category < 0 ? 1 : 25;
            if (!next.isEmpty() && count > 0) {
                EXPECT_EQ(items.back().Key.toInt() + step, next.toInt());
            }
            if (count > 0) next = items.front().Key;
        }
    }
}
