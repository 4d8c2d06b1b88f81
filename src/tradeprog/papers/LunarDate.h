#pragma once

#include <QDate>
#include <QString>

#include <optional>

namespace tradeprog::papers {

struct TLunarDate {
    int Year = 0, Month = 0, Day = 0;
    bool IsLeap = false;  // a leap month, which repeats the number of the month before
};

/// Converts dates from 1990-01-27 to 2051-02-10; nothing for others.
std::optional<TLunarDate> ToLunarDate(const QDate& date);
/// Example: 农历二零一七年六月(闰)初十
QString LunarDateText(const TLunarDate& date);

}  // namespace tradeprog::papers
