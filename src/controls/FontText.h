#pragma once

#include "controls/Colors.h"

/// Fonts in settings files: 128 letters that hold colour, size, weight, style and family.
namespace controls {

inline constexpr int FontTextLength = 128;

QString FontToText(const TColorFont& font);

/// A text of any other length gives the user-interface font at 9 points; the colour then stays.
void TextToFont(const QString& text, TColorFont& font);

/// For the title row: with `useDefault` the built-in font counts instead of the text, and a text of another
/// length changes nothing. A family that isn't installed gives way to the user-interface font at 14 points.
void TextToFontOrDefault(const QString& text, TColorFont& font, bool useDefault);

}  // namespace controls
