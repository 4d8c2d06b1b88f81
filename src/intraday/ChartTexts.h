#pragma once

#include <QString>

/// The fixed texts of both charts, which the user may change in two files of the User folder. They are read
/// at the first use.
namespace intraday {

namespace daily {
enum EText : int {
#define CHART_TEXT(name, key, text) name,
#include "intraday/DailyTexts.def"
#undef CHART_TEXT
    TextCount
};
}  // namespace daily

namespace tick {
enum EText : int {
#define CHART_TEXT(name, key, text) name,
#include "intraday/TickTexts.def"
#undef CHART_TEXT
    TextCount
};
}  // namespace tick

const QString& Text(daily::EText id);
const QString& Text(tick::EText id);

/// Puts numbers of two digits in the places of "%0.2d", in order.
QString FormatNumbers(const QString& format, std::initializer_list<int> numbers);

/// A line "name=value" of User\TickZbConfig.ini, its name in any case; empty when there is none.
QString GetTickZbConfigValue(const QString& name);

}  // namespace intraday
