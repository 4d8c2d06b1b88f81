#pragma once

#include <QDateTime>
#include <QString>

#include <functional>

/// Times are unsigned seconds since 1900-01-01 00:00 on the clock of a market or of this computer.
/// `TDateTime` counts days since 1899-12-30.
namespace foundation {

using TSec1900 = quint32;
using TDateTime = double;

constexpr quint32 SecondsPerDay = 86400;

/// Drops the milliseconds. 2024-03-05 10:15:00 gives 3918622500.
TSec1900 DateTimeToSec1900(TDateTime dateTime);
TDateTime Sec1900ToDateTime(TSec1900 seconds);

TSec1900 ToSec1900(const QDateTime& wallClock);
/// Returns the time in the form of UTC, so that no daylight saving time changes it.
QDateTime FromSec1900(TSec1900 seconds);

constexpr quint32 Sec1900ToDayNumber(TSec1900 seconds) {
    return seconds / SecondsPerDay;
}
constexpr TSec1900 Sec1900DayStart(TSec1900 seconds) {
    return seconds - seconds % SecondsPerDay;
}

/// The date as the integer yyyymmdd.
int Sec1900ToYmd(TSec1900 seconds);
/// The time as "yyyy/mm/dd HH:nn:ss" if `separated`, else as "yyyymmddHHnnss".
QString Sec1900ToText(TSec1900 seconds, bool separated);

/// 1 for Monday to 7 for Sunday.
int DayOfWeek(TSec1900 seconds);

/// This computer's offset from UTC in seconds, positive in the east. Some zones differ by half an hour.
int GetPcUtcOffset();
/// This computer's time. Tests can replace the clock; an empty function restores it.
TSec1900 PcNow();
void SetPcClock(std::function<TSec1900()> clock);
/// The time in Beijing, whatever this computer's time zone is: for trading lists, logs and preset dates.
TSec1900 BeijingNow();
QDateTime BeijingTime();

/// Waits, and handles pending events every 100 ms.
void WaitWithMessages(int milliseconds);

}  // namespace foundation
