#pragma once

#include "controls/Colors.h"

/// Fonts in settings files: 128 letters that hold colour, size, weight, style and family.
namespace controls {

inline constexpr int FontTextLength = 128;

QString FontToText(const TColorFont& font);

/// Reads a font. A text of another length gives the user-interface font at 9 points and keeps the colour.
void TextToFont(const QString& text, TColorFont& font);

/// Reads the font of a title row. With `useDefault`, the built-in font is used instead of the text. A text of
/// another length changes nothing. A family that isn't installed is replaced by the user-interface font at 14
/// points.
void TextToFontOrDefault(const QString& text, TColorFont& font, bool useDefault);

}  // namespace controls
