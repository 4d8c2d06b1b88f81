#include "trading/TradingDay.h"

#include <gtest/gtest.h>

#include "datacenter/Records.h"

using namespace trading;

TEST(TradingDayTest, AMomentBelongsToOneDayOfTheCounterAndOneOfItsMarket) {
    datacenter::TProductTradeTime night;  // from nine in the evening to half past two
    night.Sessions = {{{0, 150}, {540, 900}, {1260, 1440}}};
    datacenter::TProductTradeTime oneSession = night;  // the same, told as one session
    oneSession.Sessions = {{{540, 900}, {1260, 150}}};
    datacenter::TProductTradeTime evening;
    evening.Sessions = {{{540, 900}, {1260, 1380}}};
    constexpr int Friday = 9, Saturday = 10, Monday = 12, Tuesday = 13;
    const struct {
        int Day, Hour;
        int Counter, Night, Evening;
    } cases[] = {
        {Friday, 14, Friday, Friday, Friday},    {Friday, 22, Monday, Friday, Friday},
        {Saturday, 1, Monday, Friday, Monday},   {Saturday, 10, Monday, Monday, Monday},
        {Monday, 10, Monday, Monday, Monday},    {Monday, 22, Tuesday, Monday, Monday},
        {Monday, 23, Tuesday, Monday, Tuesday},  {Tuesday, 2, Tuesday, Monday, Tuesday},
        {Tuesday, 3, Tuesday, Tuesday, Tuesday},
    };
    for (const auto& [day, hour, counter, ofNight, ofEvening] : cases) {
        const QDateTime moment(QDate(2026, 1, day), QTime(hour, 10), Qt::UTC);
        EXPECT_EQ(TradingDay(moment).day(), counter) << day << ' ' << hour;
        for (const auto& times : {night, oneSession})
            EXPECT_EQ(MarketDay(times, moment).day(), ofNight) << day << ' ' << hour;
        EXPECT_EQ(MarketDay(evening, moment).day(), ofEvening) << day << ' ' << hour;
    }
}
