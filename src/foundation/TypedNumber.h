#pragma once

#include <QString>

/// Functions for numbers that the user types or pastes.
namespace foundation {

/// Replaces full-width characters, which input methods produce, by ordinary ones, and "。" by the decimal
/// point.
QString PlainSigns(QString text);

/// Returns the number in a text as digits with an optional point; blanks, thousands separators and a unit are
/// dropped. Empty if the text is ambiguous: "20,5" may be 20.5 or 205.
QString PlainNumber(const QString& text);

}  // namespace foundation
