#include "kline/BarStream.h"

#include "foundation/Times.h"

#include <gtest/gtest.h>

using namespace kline;
using datacenter::TKLineBar;

namespace {

std::vector<TKLineBar> BarsAt(std::initializer_list<quint32> times) {
    std::vector<TKLineBar> bars;
    for (const quint32 time : times)
        bars.push_back({.Time = time});
    return bars;
}

std::vector<quint32> AlignedTimes(std::initializer_list<quint32> source,
                                  std::initializer_list<quint32> reference,
                                  datacenter::EPeriodKind kind = datacenter::EPeriodKind::Ticks) {
    std::vector<quint32> times;
    for (const TKLineBar& bar : AlignKLineStream({{}, kind, 1}, BarsAt(source), BarsAt(reference)))
        times.push_back(bar.Time);
    return times;
}

}  // namespace

TEST(BarStreamTest, ACompareCodeGetsTheBarThatWasKnown) {
    using TTimes = std::vector<quint32>;
    EXPECT_EQ(AlignedTimes({5, 20, 25, 60}, {10, 20, 30, 40, 50}), (TTimes{10, 20, 20, 50}));
    EXPECT_EQ(AlignedTimes({5, 35}, {10, 20, 30}), (TTimes{10, 30}));
    EXPECT_EQ(AlignedTimes({5, 35}, {}), (TTimes{0, 0}));
    EXPECT_EQ(AlignedTimes({}, {10}), TTimes());
    EXPECT_EQ(FindBarAtOrBefore(5, {}), -1);
    // Months that begin on the 1st, 2nd and 1st for one code, and a day later or earlier for the other.
    constexpr quint32 day = foundation::SecondsPerDay, february = 31 * day, march = 59 * day;
    EXPECT_EQ(AlignedTimes({0, february + day, march}, {day, february, march + 2 * day},
                           datacenter::EPeriodKind::Month),
              (TTimes{day, february, march + 2 * day}));
}

TEST(BarStreamTest, ACompareCodeHasNoTradesWhileItsMarketIsClosed) {
    const std::vector<TKLineBar> reference{
        {.Time = 10, .Open = 3, .High = 9, .Low = 2, .Close = 5, .Volume = 70, .Amount = 8}};
    const std::vector<TKLineBar> aligned = AlignKLineStream({}, BarsAt({10, 20}), reference);
    EXPECT_EQ(aligned[0].Volume, 70U);
    EXPECT_EQ(aligned[0].High, 9);
    const TKLineBar& closed = aligned[1];
    EXPECT_EQ((std::vector{closed.Open, closed.High, closed.Low, closed.Close}), (std::vector{5, 5, 5, 5}));
    EXPECT_EQ(closed.Volume, 0U);
}
