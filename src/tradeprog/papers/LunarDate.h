#pragma once

#include <QDate>
#include <QString>

#include <optional>

namespace tradeprog::papers {

struct TLunarDate {
    int Year = 0, Month = 0, Day = 0;
    bool IsLeap = false;  // the month that repeats the one before
};

/// From 1990-01-27 to 2051-02-10; nothing for other days.
std::optional<TLunarDate> ToLunarDate(const QDate& date);
/// 农历二零一七年六月(闰)初十
QString LunarDateText(const TLunarDate& date);

}  // namespace tradeprog::papers
