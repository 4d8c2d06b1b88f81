#pragma once

#include <QString>

/// Numbers as people enter them.
namespace foundation {

/// Each sign as a keyboard without an input method gives it: full-width digits, and "。" for the point.
QString PlainSigns(QString text);

/// The number that the text means, in digits with an optional point: blanks, a line break, thousands
/// separators and a unit are no part of it. Empty when it isn't clear: "20,5" may be 20.5 or 205.
QString PlainNumber(const QString& text);

}  // namespace foundation
