#include "foundation/Times.h"

#include <QCoreApplication>
#include <QThread>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <ctime>

namespace foundation {

namespace {

constexpr qint64 MillisecondsPerDay = 86400000;
/// Seconds from 1899-12-30 to 1900-01-01.
constexpr qint64 DayZeroSeconds = 2 * qint64(SecondsPerDay);
constexpr qint64 UnixSeconds = 2208988800;
constexpr qint64 FirstJulianDay = 2415021;  // 1900-01-01

std::function<TSec1900()>& Clock() {
    static std::function<TSec1900()> clock;
    return clock;
}

/// Returns this computer's offset from UTC in seconds. The clock is read for every quote, and asking the
/// system takes microseconds. The offset changes only on full minutes, so it is asked for once a minute.
std::atomic<quint64> cachedOffset = 0;  // minute since 1970 and offset, 32 bits each

qint32 OffsetFromUtc(qint64 unixSeconds) {
    const auto minute = quint32(unixSeconds / 60);
    quint64 cached = cachedOffset;
    if (quint32(cached >> 32) != minute) {
        const qint32 offset = QDateTime::fromSecsSinceEpoch(unixSeconds).offsetFromUtc();
        cached = quint64(minute) << 32 | quint32(offset);
        cachedOffset = cached;
    }
    return qint32(quint32(cached));
}

}  // namespace

TSec1900 DateTimeToSec1900(TDateTime dateTime) {
    if (!(std::abs(dateTime) < 1e9)) return 0;
    // Few times of day are exact as a double, so the value is rounded to the millisecond before it is cut to
    // the second.
    const qint64 milliseconds = std::llround(dateTime * double(MillisecondsPerDay));
    const qint64 seconds = (milliseconds - (milliseconds % 1000 + 1000) % 1000) / 1000;
    return TSec1900(seconds - DayZeroSeconds);
}

TDateTime Sec1900ToDateTime(TSec1900 seconds) {
    return double(seconds + DayZeroSeconds) / SecondsPerDay;
}

TSec1900 ToSec1900(const QDateTime& wallClock) {
    const qint64 days = wallClock.date().toJulianDay() - FirstJulianDay;
    return TSec1900(days * SecondsPerDay + wallClock.time().msecsSinceStartOfDay() / 1000);
}

QDateTime FromSec1900(TSec1900 seconds) {
    return QDateTime::fromSecsSinceEpoch(qint64(seconds) - UnixSeconds, Qt::UTC);
}

int Sec1900ToYmd(TSec1900 seconds) {
    const QDate date = QDate::fromJulianDay(FirstJulianDay + Sec1900ToDayNumber(seconds));
    return date.year() * 10000 + date.month() * 100 + date.day();
}

QString Sec1900ToText(TSec1900 seconds, bool separated) {
    const int ymd = Sec1900ToYmd(seconds);
    const int secondOfDay = int(seconds % SecondsPerDay);
    char text[20];
    char* out = text;
    const auto put = [&out](int number, int digits, char separator) {
        for (int i = digits - 1; i >= 0; --i, number /= 10)
            out[i] = char('0' + number % 10);
        out += digits;
        if (separator) *out++ = separator;
    };
    put(ymd / 10000, 4, separated ? '/' : '\0');
    put(ymd / 100 % 100, 2, separated ? '/' : '\0');
    put(ymd % 100, 2, separated ? ' ' : '\0');
    put(secondOfDay / 3600, 2, separated ? ':' : '\0');
    put(secondOfDay / 60 % 60, 2, separated ? ':' : '\0');
    put(secondOfDay % 60, 2, '\0');
    return QString::fromLatin1(text, out - text);
}

int DayOfWeek(TSec1900 seconds) {
    return int(Sec1900ToDayNumber(seconds) % 7) + 1;  // 1900-01-01 was a Monday
}

int GetPcUtcOffset() {
    return OffsetFromUtc(std::time(nullptr));
}

TSec1900 PcNow() {
    if (Clock()) return Clock()();
    const qint64 now = std::time(nullptr);
    return TSec1900(now + OffsetFromUtc(now) + UnixSeconds);
}

void SetPcClock(std::function<TSec1900()> clock) {
    Clock() = std::move(clock);
    cachedOffset = 0;
}

TSec1900 BeijingNow() {
    constexpr int BeijingOffset = 8 * 3600;
    return PcNow() + TSec1900(BeijingOffset - GetPcUtcOffset());
}

QDateTime BeijingTime() {
    return FromSec1900(BeijingNow());
}

void WaitWithMessages(int milliseconds) {
    while (milliseconds > 0) {
        const int step = std::min(milliseconds, 100);
        QThread::msleep(ulong(step));
        QCoreApplication::processEvents();
        milliseconds -= step;
    }
}

}  // namespace foundation
