#include "foundation/Times.h"

#include <gtest/gtest.h>

using namespace foundation;

TEST(Times, DateTimesAndSeconds) {
    const QDateTime moment(QDate(2024, 3, 5), QTime(10, 15, 0, 999));
    EXPECT_EQ(ToSec1900(moment), 3918622500u);
    EXPECT_EQ(FromSec1900(3918622500u).date(), moment.date());
    EXPECT_EQ(DateTimeToSec1900(45356 + (10 * 3600 + 15 * 60) / 86400.0), 3918622500u);
    EXPECT_EQ(DateTimeToSec1900(2), 0u);
    EXPECT_DOUBLE_EQ(Sec1900ToDateTime(0), 2.0);
    // Every second of a day stays the same when it is converted to an inexact double and back.
    for (TSec1900 second = 3918585600u; second < 3918585600u + SecondsPerDay; ++second)
        ASSERT_EQ(DateTimeToSec1900(Sec1900ToDateTime(second)), second);
}

TEST(Times, Texts) {
    EXPECT_EQ(Sec1900ToYmd(3918622500u), 20240305);
    EXPECT_EQ(Sec1900ToText(3918622500u, true), QStringLiteral("2024/03/05 10:15:00"));
    EXPECT_EQ(Sec1900ToText(3918622500u, false), QStringLiteral("20240305101500"));
    EXPECT_EQ(DayOfWeek(3918622500u), 2);
    EXPECT_EQ(Sec1900DayStart(3918622500u), 3918585600u);
    EXPECT_EQ(Sec1900ToDayNumber(3918622500u), 45354u);
}

TEST(Times, TheClockCanBeReplaced) {
    SetPcClock([] { return 5u; });
    EXPECT_EQ(PcNow(), 5u);
    SetPcClock({});
    // The real clock uses this computer's time zone.
    const QByteArray zone = qgetenv("TZ");
    for (const char* name : {"Asia/Shanghai", "Asia/Kolkata", "America/New_York"}) {
        qputenv("TZ", name);
        tzset();
        SetPcClock({});
        const TSec1900 before = ToSec1900(QDateTime::currentDateTime());
        EXPECT_LE(PcNow() - before, 2u) << name;
        EXPECT_EQ(GetPcUtcOffset(), QDateTime::currentDateTime().offsetFromUtc());
    }
    qputenv("TZ", zone);
    tzset();
    SetPcClock({});
}
