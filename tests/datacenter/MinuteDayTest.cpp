#include "datacenter/MinuteDay.h"

#include <gtest/gtest.h>

#include "datacenter/MarketFixture.h"

using namespace datacenter;
using foundation::TSec1900;

namespace {

constexpr TSec1900 Tuesday = TestMorning - TestMorning % 86400;

constexpr TSec1900 At(int hour, int minute) {
    return Tuesday + TSec1900(hour) * 3600 + TSec1900(minute) * 60;
}

TMinuteRecord Minute(TSec1900 time, qint32 last, quint32 volume) {
    TMinuteRecord record;
    record.Time = time;
    record.Last = last;
    record.Volume = volume;
    record.SignedVolume = 1;
    return record;
}

const TMinuteRecord Header = Minute(0, 95, 0);

TProductTradeTime Sessions(std::initializer_list<std::pair<int, int>> list) {
    TProductTradeTime times;
    size_t i = 0;
    for (const auto& [start, stop] : list)
        times.Sessions[i++] = {quint16(start), quint16(stop)};
    return times;
}

const TProductTradeTime Office = Sessions({{540, 690}, {810, 900}});

}  // namespace

TEST(MinuteDay, EveryMinuteHasItsPlace) {
    const std::vector source{Header, Minute(At(9, 2), 100, 5), Minute(At(9, 5), 101, 9),
                             Minute(At(9, 5), 7, 7)};
    const TMinuteDay day(Office, source, At(9, 6));
    EXPECT_EQ(day.Header().Last, 95);
    const std::vector<TMinuteRecord>& minutes = day.Minutes();
    ASSERT_EQ(minutes.size(), 7u) << "up to the market's time";
    EXPECT_EQ(minutes[0].Last, 100) << "the line begins at the left edge";
    EXPECT_EQ(minutes[0].Volume, 0u);
    EXPECT_EQ(minutes[3].Last, 100);
    EXPECT_EQ(minutes[3].SignedVolume, 0) << "nothing was traded in between";
    EXPECT_EQ(minutes[5].Last, 101) << "the first of two records for a minute";
    for (size_t i = 0; i < minutes.size(); ++i)
        EXPECT_EQ(minutes[i].Time, At(9, int(i)));
}

TEST(MinuteDay, EndsWhereItsDayEnds) {
    const std::vector source{Header, Minute(At(9, 0), 100, 5)};
    const struct {
        const char* Case;
        std::vector<TMinuteRecord> Source;
        TSec1900 Now;
        TAlignContext Context;
        size_t Count;
    } cases[] = {
        {"nothing", {}, At(10, 0), {}, 0},
        {"a header alone", {Header}, At(10, 0), {}, 0},
        {"in the break", source, At(12, 0), {}, 151},
        {"after the close", source, At(20, 0), {}, 242},
        {"an earlier day", source, At(9, 0), {.CompleteDay = true}, 242},
        {"late trades", {Header, Minute(At(9, 0), 1, 1), Minute(At(15, 3), 2, 2)}, At(16, 0), {}, 245},
        {"early trades", {Header, Minute(At(8, 57), 1, 1)}, At(9, 0), {}, 4},
    };
    for (const auto& one : cases)
        EXPECT_EQ(TMinuteDay(Office, one.Source, one.Now, one.Context).Minutes().size(), one.Count)
            << one.Case;
}

TEST(MinuteDay, ALiveMinuteCostsItsSlots) {
    TMinuteDay day(Office, std::vector{Header, Minute(At(9, 0), 100, 5)}, At(9, 3));
    EXPECT_EQ(day.Take(Minute(At(9, 6), 103, 9)), 4);
    EXPECT_EQ(day.Take(Minute(At(9, 6), 104, 12)), 6);
    EXPECT_EQ(day.Take(Minute(At(9, 2), 99, 6)), 2) << "the server went back";
    EXPECT_EQ(day.Minutes().size(), 3u);
    EXPECT_EQ(day.Take(Minute(At(12, 0), 99, 7)), -1) << "outside the sessions";
    EXPECT_EQ(day.FollowClock(At(9, 2) + 59), -1);
    EXPECT_EQ(day.FollowClock(At(9, 5)), 3) << "minutes without a trade";
    EXPECT_EQ(day.Minutes().size(), 6u);
    EXPECT_EQ(day.Take(Minute(At(9, 4), 98, 7)), 4) << "it was still on its way";
    EXPECT_EQ(TMinuteDay().FollowClock(At(9, 0)), -1);
    EXPECT_EQ(TMinuteDay().Take(Minute(At(9, 0), 1, 1)), -1);
}

TEST(MinuteDay, KnowsNights) {
    const TMinuteDay night(
        Sessions({{1260, 150}, {540, 690}}),
        std::vector{Header, Minute(At(21, 0), 1, 1), Minute(At(24, 30), 2, 2), Minute(At(33, 5), 3, 3)},
        At(33, 5));
    ASSERT_EQ(night.Minutes().size(), 337u);
    EXPECT_EQ(night.Minutes()[210].Last, 2);
    EXPECT_EQ(night.Axis()[331], At(33, 0)) << "the day after";

    // On the Saturday itself, the line ends with the night session.
    TProductTradeTime joining = Sessions({{0, 150}, {540, 690}});
    joining.TradeJoint = true;
    const TSec1900 saturday = Tuesday + 4 * 86400;
    const std::vector source{Header, Minute(saturday + 3600, 1, 1)};
    EXPECT_EQ(TMinuteDay(joining, source, saturday + 10 * 3600).Minutes().size(), 151u);

    // A weekend lies between the night session and the morning.
    TAlignContext context;
    context.TradingDay = Tuesday + 2 * 86400;
    context.JoinEnd = At(2, 40);
    const TMinuteDay joined(
        Sessions({{0, 150}, {540, 690}}),
        std::vector{Header, Minute(At(0, 0), 1, 1), Minute(context.TradingDay + 9 * 3600, 2, 2)},
        context.TradingDay + 9 * 3600, context);
    ASSERT_EQ(joined.Minutes().size(), 152u);
    EXPECT_EQ(joined.Minutes()[150].Time, At(2, 30));
    EXPECT_EQ(joined.Minutes()[151].Time, context.TradingDay + 9 * 3600);
    EXPECT_EQ(joined.Minutes()[151].Last, 2);
}
