#pragma once

#include <QDateTime>
#include <QString>

#include <functional>

/// Times are seconds since 1900-01-01 00:00 of the clock they belong to (a market's or this computer's), as
/// u32. Date-times are days since 1899-12-30 as a double.
namespace foundation {

using TSec1900 = quint32;
using TDateTime = double;

constexpr quint32 SecondsPerDay = 86400;

/// Drops milliseconds; 2024-03-05 10:15:00 gives 3918622500.
TSec1900 DateTimeToSec1900(TDateTime dateTime);
TDateTime Sec1900ToDateTime(TSec1900 seconds);

TSec1900 ToSec1900(const QDateTime& wallClock);
/// The wall clock as a QDateTime without zone rules (UTC spec), so that no daylight switch can move it.
QDateTime FromSec1900(TSec1900 seconds);

constexpr quint32 Sec1900ToDayNumber(TSec1900 seconds) {
    return seconds / SecondsPerDay;
}
constexpr TSec1900 Sec1900DayStart(TSec1900 seconds) {
    return seconds - seconds % SecondsPerDay;
}

/// As the integer yyyymmdd.
int Sec1900ToYmd(TSec1900 seconds);
/// "yyyy/mm/dd HH:nn:ss" with the flag, else "yyyymmddHHnnss".
QString Sec1900ToText(TSec1900 seconds, bool separated);

/// 1 Monday to 7 Sunday.
int DayOfWeek(TSec1900 seconds);

/// Whole hours of this computer's clock east of UTC.
int GetPcTimeZoneHours();
/// This computer's clock now; tests may put another source in its place (an empty function restores the real
/// one).
TSec1900 PcNow();
void SetPcClock(std::function<TSec1900()> clock);
/// The clock of the exchange's day, wherever this computer stands: trading lists, logs and preset dates.
TSec1900 BeijingNow();
QDateTime BeijingTime();

/// Sleeps in steps of 100 ms and lets waiting events be handled after each.
void WaitWithMessages(int milliseconds);

}  // namespace foundation
