#include <gtest/gtest.h>

#include <QDateTime>

#include "foundation/Times.h"
#include "views/years/Years.h"

namespace views {
namespace {

datacenter::TKLineBar Day(int year, int month, int day, qint32 close) {
    datacenter::TKLineBar bar;
    bar.Time = foundation::ToSec1900(QDateTime(QDate(year, month, day), QTime(0, 0), Qt::UTC));
    bar.Open = bar.High = bar.Low = bar.Close = close;
    return bar;
}

TEST(YearsTest, EveryDayHasItsPlace) {
    const std::vector<datacenter::TKLineBar> bars{Day(2023, 1, 4, 10), Day(2023, 1, 6, 12),
                                                  Day(2024, 2, 28, 20), Day(2024, 2, 29, 21),
                                                  Day(2024, 3, 4, 19)};
    const std::vector<TYear> traded = SplitYears(bars, false, 20240310);
    ASSERT_EQ(traded.size(), 2u);
    EXPECT_EQ(traded[0].Points.size(), 2u);
    EXPECT_EQ(traded[1].High, 21);

    const std::vector<TYear> years = SplitYears(bars, true, 20240310);
    const std::vector<TYearPoint>& first = years[0].Points;
    ASSERT_EQ(first.size(), 365u);
    EXPECT_EQ(years[0].First, 3u);  // no value before the first trading day
    EXPECT_FALSE(first[3].Reference);
    EXPECT_EQ(first[4].Bar.Close, 10);  // no trades on January 5th, so the last close counts
    EXPECT_EQ(first[4].Date, 20230105);
    EXPECT_EQ(first[5].Bar.Close, 12);
    EXPECT_EQ(first[5].Reference, 10);
    const std::vector<TYearPoint>& second = years[1].Points;
    EXPECT_EQ(years[1].First, 0u);
    EXPECT_EQ(second.front().Bar.Close, 20);   // that of the first trading day
    EXPECT_EQ(second.back().Date, 20240304);   // ends with the last bar, not today
    EXPECT_EQ(second.size(), 31u + 28 + 4);    // February 29th is left out
    EXPECT_EQ(second.front().Reference, 12);   // the last close of the previous year
    EXPECT_EQ(second[31 + 28].Bar.Close, 21);  // without a trade on March 1st, the last close before it
}

TEST(YearsTest, OneBarMakesAYear) {
    EXPECT_EQ(SplitYears({Day(2024, 1, 2, 5)}, true, 20240102).size(), 1u);
    EXPECT_TRUE(SplitYears({}, true, 20240102).empty());
}

}  // namespace
}  // namespace views
