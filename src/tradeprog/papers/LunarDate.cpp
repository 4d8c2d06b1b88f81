#include "tradeprog/papers/LunarDate.h"

namespace tradeprog::papers {

namespace {

constexpr int FirstYear = 1990, Months = 12;
const QDate FirstDay(1990, 1, 27);

/// One entry per year. Bits 0 to 11: the months with 30 days; bits 12 to 15: the month that is followed by a
/// leap month, 0 for none; bit 16: the leap month has 30 days.
constexpr quint32 Years[] = {
    0x05F52, 0x00E92, 0x00D26, 0x0352E, 0x00A57, 0x08AD6, 0x0035A, 0x006D5, 0x05B69, 0x00749, 0x00693,
    0x04A9B, 0x0052B, 0x00A5B, 0x02AAE, 0x0056A, 0x07DD5, 0x00BA4, 0x00B49, 0x05D53, 0x00A95, 0x0052D,
    0x0455D, 0x00AB5, 0x09BAA, 0x005D2, 0x00DA5, 0x16E8A, 0x00D4A, 0x00C95, 0x04A9E, 0x00556, 0x00AB5,
    0x02ADA, 0x006D2, 0x06765, 0x00725, 0x0064B, 0x05657, 0x00CAB, 0x0055A, 0x0356E, 0x00B69, 0x0BF52,
    0x00B52, 0x00B25, 0x16D0B, 0x00A4B, 0x004AB, 0x052BB, 0x005AD, 0x00B6A, 0x02DAA, 0x00D92, 0x07EA5,
    0x00D25, 0x00A55, 0x15A4D, 0x004B6, 0x005B5, 0x136D2,
};

const QString Digits = QStringLiteral("零一二三四五六七八九");

QString MonthText(int month) {
    if (month == 1) return QStringLiteral("正");
    if (month == 10) return QStringLiteral("十");
    return month > 10 ? QStringLiteral("十") + Digits[month - 10] : QString(Digits[month]);
}

QString DayText(int day) {
    const int tens = day / 10, rest = day % 10;
    if (day <= 10) return QStringLiteral("初") + (day == 10 ? QStringLiteral("十") : QString(Digits[day]));
    return (tens > 1 ? QString(Digits[tens]) : QString()) + QStringLiteral("十") +
           (rest > 0 ? QString(Digits[rest]) : QString());
}

}  // namespace

std::optional<TLunarDate> ToLunarDate(const QDate& date) {
    qint64 day = FirstDay.daysTo(date);
    if (day < 0) return std::nullopt;
    int year = FirstYear;
    for (const quint32 bits : Years) {
        for (int month = 1; month <= Months; ++month) {
            const int length = bits >> (month - 1) & 1 ? 30 : 29;
            if (day < length) return TLunarDate{year, month, int(day) + 1, false};
            day -= length;
            if (int(bits >> 12 & 15) != month) continue;
            const int leapLength = bits >> 16 & 1 ? 30 : 29;
            if (day < leapLength) return TLunarDate{year, month, int(day) + 1, true};
            day -= leapLength;
        }
        ++year;
    }
    return std::nullopt;
}

QString LunarDateText(const TLunarDate& date) {
    QString year;
    for (const QChar digit : QString::number(date.Year))
        year += Digits[digit.digitValue()];
    return QStringLiteral("农历%1年%2月%3%4")
        .arg(year, MonthText(date.Month), date.IsLeap ? QStringLiteral("(闰)") : QString(),
             DayText(date.Day));
}

}  // namespace tradeprog::papers
