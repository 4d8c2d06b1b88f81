#pragma once

#include <QString>

#include <optional>
#include <span>

/// Colour values in formulas: red in the low byte, then green, then blue.
namespace formula {

struct TColorName {
    QStringView Name;  // such as "clRed"
    qint32 Value;
};

std::span<const TColorName> ColorNames();

/// Reads a colour name in any letter case, a decimal number or a $hex one.
std::optional<qint32> TextToColor(QStringView text);
/// The colour's name, or "$" and eight hex digits.
QString ColorToText(qint32 color);

}  // namespace formula
