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

/// The text of this run. Its placeholders are always those of the built-in text.
const QString& PriceText(EPriceText id);

/// Reads the file once at the program's start and adds the texts that it lacks, so that it always lists all
/// of them. A text whose placeholders don't fit its use is left alone in the file, and the built-in one is
/// shown. A damaged file is kept as it is and not written.
void LoadPriceConst(const QString& file);
/// User\PriceConst.xml.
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
