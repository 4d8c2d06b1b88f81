#include "trading/MarketDay.h"

#include <gtest/gtest.h>

#include "datacenter/Records.h"

using namespace trading;

TEST(MarketDayTest, AMomentBelongsToOneDayOfItsMarket) {
    datacenter::TProductTradeTime night;  // from 21:00 to 02:30
    night.Sessions = {{{0, 150}, {540, 900}, {1260, 1440}}};
    datacenter::TProductTradeTime oneSession = night;  // the same times as a single session
    oneSession.Sessions = {{{540, 900}, {1260, 150}}};
    datacenter::TProductTradeTime evening;
    evening.Sessions = {{{540, 900}, {1260, 1380}}};
    constexpr int Friday = 9, Saturday = 10, Monday = 12, Tuesday = 13;
    const struct {
        int Day, Hour;
        int Night, Evening;
        bool IsNightOpen;
    } cases[] = {
        {Friday, 14, Friday, Friday, true},  {Friday, 22, Friday, Friday, true},
        {Saturday, 1, Friday, Monday, true}, {Saturday, 10, Monday, Monday, false},
        {Monday, 1, Monday, Monday, false},  {Monday, 10, Monday, Monday, true},
        {Monday, 22, Monday, Monday, true},  {Monday, 23, Monday, Tuesday, true},
        {Tuesday, 2, Monday, Tuesday, true}, {Tuesday, 3, Tuesday, Tuesday, false},
    };
    for (const auto& [day, hour, ofNight, ofEvening, isNightOpen] : cases) {
        const QDateTime moment(QDate(2026, 1, day), QTime(hour, 10), Qt::UTC);
        for (const auto& times : {night, oneSession}) {
            EXPECT_EQ(MarketDay(times, moment).day(), ofNight) << day << ' ' << hour;
            EXPECT_EQ(IsOpen(times, moment), isNightOpen) << day << ' ' << hour;
        }
        EXPECT_EQ(MarketDay(evening, moment).day(), ofEvening) << day << ' ' << hour;
    }
}

TEST(MarketDayTest, AMarketClosesBetweenItsSessions) {
    datacenter::TProductTradeTime allDay;
    allDay.Sessions = {{{5, 1435}}};
    allDay.WeekendTrade = true;
    datacenter::TProductTradeTime always = allDay;
    always.Sessions = {{{0, 1440}}};
    const QDateTime saturday(QDate(2026, 1, 10), QTime(17, 50), Qt::UTC);
    EXPECT_FALSE(HasClosed(allDay, saturday, saturday.addSecs(3600)));
    EXPECT_TRUE(HasClosed(allDay, saturday, saturday.addSecs(8 * 3600)));
    EXPECT_FALSE(HasClosed(always, saturday, saturday.addDays(3)));
    EXPECT_FALSE(HasClosed(allDay, saturday.addDays(1), saturday)) << "the clock was set back";
    datacenter::TProductTradeTime withBreak;
    withBreak.Sessions = {{{540, 690}, {810, 900}, {1260, 1380}}};
    const QDateTime monday(QDate(2026, 1, 12), QTime(11, 20), Qt::UTC);
    EXPECT_FALSE(HasClosed(withBreak, monday, monday.addSecs(3 * 3600))) << "orders live on over noon";
    EXPECT_TRUE(HasClosed(withBreak, monday, monday.addSecs(10 * 3600)));
}

TEST(MarketDayTest, ATimeOfDayIsThatOfTheNextTradingDay) {
    datacenter::TProductTradeTime times;
    times.Sessions = {{{540, 690}, {810, 900}, {1260, 1380}}};
    constexpr int Thursday = 8, Friday = 9, Saturday = 10, Monday = 12;
    const struct {
        int Day;
        QTime Now, Time;
        int Meant;
    } cases[] = {
        {Friday, {10, 0}, {9, 30}, Friday},      {Friday, {8, 0}, {9, 30}, Friday},
        {Friday, {13, 40}, {9, 30}, Monday},     {Thursday, {20, 53}, {9, 30}, Friday},
        {Friday, {22, 50}, {9, 45}, Monday},     {Friday, {22, 50}, {22, 55}, Friday},
        {Thursday, {16, 0}, {15, 59}, Thursday}, {Saturday, {11, 0}, {13, 25}, Monday},
    };
    for (const auto& [day, now, time, meant] : cases)
        EXPECT_EQ(MomentMeant(times, time, {{2026, 1, day}, now, Qt::UTC}).date().day(), meant)
            << day << ' ' << now.hour() << ' ' << time.hour();
}

TEST(MarketDayTest, AnOrderLapsesWhenNoCounterCanHaveItAnyMore) {
    datacenter::TProductTradeTime byDay;
    byDay.Sessions = {{{540, 690}, {810, 900}}};
    datacenter::TProductTradeTime byNight = byDay;
    byNight.Sessions = {{{0, 150}, {540, 690}, {810, 900}, {1260, 1440}}};
    datacenter::TProductTradeTime allDay;
    allDay.Sessions = {{{5, 1435}}};
    constexpr int Friday = 9, Saturday = 10, Monday = 12, Tuesday = 13, Wednesday = 14;
    struct TMoment {
        int Day, Hour, Minute;
        operator QDateTime() const { return {QDate(2026, 1, Day), QTime(Hour, Minute), Qt::UTC}; }
    };
    const struct {
        const datacenter::TProductTradeTime& Times;
        TMoment Placed, Named, Now;
        bool HasLapsed;
    } cases[] = {
        {byDay, {Monday, 14, 0}, {Monday, 14, 55}, {Tuesday, 9, 0}, true},
        {byDay, {Friday, 14, 0}, {Friday, 15, 5}, {Monday, 9, 0}, true},
        {byDay, {Monday, 14, 0}, {Tuesday, 8, 59}, {Tuesday, 9, 0}, false},
        {byDay, {Monday, 16, 0}, {Monday, 16, 0}, {Tuesday, 9, 0}, false},
        {byDay, {Saturday, 10, 0}, {Saturday, 10, 0}, {Monday, 9, 0}, false},
        {byDay, {Tuesday, 8, 50}, {Tuesday, 8, 50}, {Tuesday, 9, 0}, false},
        {byDay, {Tuesday, 12, 0}, {Tuesday, 12, 0}, {Tuesday, 13, 30}, false},
        {byNight, {Monday, 14, 0}, {Monday, 14, 55}, {Monday, 21, 0}, false},
        {byNight, {Monday, 14, 0}, {Monday, 23, 0}, {Tuesday, 9, 0}, true},
        {byNight, {Monday, 22, 0}, {Monday, 23, 0}, {Tuesday, 9, 0}, false},
        {byNight, {Friday, 22, 0}, {Friday, 23, 0}, {Monday, 9, 0}, false},
        {byNight, {Tuesday, 1, 0}, {Tuesday, 1, 0}, {Tuesday, 21, 0}, true},
        {allDay, {Monday, 23, 50}, {Monday, 23, 50}, {Tuesday, 0, 5}, false},
        {allDay, {Monday, 23, 50}, {Monday, 23, 50}, {Wednesday, 0, 5}, true},
    };
    for (const auto& [times, placed, named, now, hasLapsed] : cases)
        EXPECT_EQ(HasLapsed(times, placed, named, now), hasLapsed)
            << placed.Day << ' ' << placed.Hour << " to " << now.Day << ' ' << now.Hour;
}
