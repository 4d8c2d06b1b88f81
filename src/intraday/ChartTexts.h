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

/// Converts the name of a pane or line from a settings file to the user's text, or back with `toFile`. Files
/// have the built-in texts, so that they stay valid when the user changes one.
QString ConvertName(const QString& name, bool toFile = false);

/// Replaces each "%0.2d" of the format by the next number, with two digits.
QString FormatNumbers(const QString& format, std::initializer_list<int> numbers);

/// The value for `name` in User\TickZbConfig.ini, in upper or lower case; empty if there is none.
QString GetTickZbConfigValue(const QString& name);

}  // namespace intraday
