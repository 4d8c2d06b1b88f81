#pragma once

#include "foundation/TextTables.h"

/// Every text of the quote table that the user may change, in User\PriceConst.xml.
namespace quotetable {

enum EPriceText : int {
#define PRICE_TEXT(key, text) key,
#include "quotetable/model/PriceTexts.def"
#undef PRICE_TEXT
    PriceTextCount
};

/// The text to be shown. It has the same placeholders as the built-in one.
const QString& PriceText(EPriceText id);

/// Reads the user's texts when the program starts, and adds missing ones to the file, so that it lists all of
/// them. If a text has wrong placeholders or can't be used as a name, the built-in one is shown, but the file
/// keeps it. A damaged file isn't changed.
void LoadPriceConst(const QString& file);
/// Path of User\PriceConst.xml.
QString PriceConstFile();

using foundation::FormatText;

namespace detail {
inline QString ToText(const QString& text) {
    return text;
}
inline QString ToText(int number) {
    return QString::number(number);
}
}  // namespace detail

template <typename... TArguments>
QString FormatPriceText(EPriceText id, const TArguments&... arguments) {
    return FormatText(PriceText(id), {detail::ToText(arguments)...});
}

}  // namespace quotetable
