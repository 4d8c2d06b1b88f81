#pragma once

#include <QString>
#include <QStringList>

/// The fixed texts of numbers and lists. Prices are integers scaled by 10 to the power of the code's
/// decimals.
namespace foundation {

/// (-5, 2) gives "-0.05". Without `keepZeros` trailing zeros of the fraction go, and the point with them.
QString ScaledIntToText(qint64 value, int decimals, bool keepZeros = true);

/// Half to even, as the whole system rounds.
qint64 RoundHalfEven(double value);
/// A floating value with a fixed number of decimals, rounded half to even on the decimal digits of the value.
QString FixedText(double value, int decimals);

double PowerOf10(int exponent);

/// Items trimmed; empty ones dropped except the final remainder.
QStringList SplitTrimmedText(const QString& text, const QString& delimiter);

/// Items of a list in a settings file: commas and blanks separate them, an item in double quotes stays whole.
QStringList SplitListText(const QString& text);
/// Reads as the same items.
QString JoinListText(const QStringList& items);

/// Item n from 0 of a text split at the separator; empty when there are fewer.
QString ExtractDelimitedField(const QString& text, int n, const QString& separator);

/// v <= 0: |v| + "万", true; else false and the text stays untouched.
bool FormatTenThousands(qint64 value, QString& text);

/// Upper-case initial letters of Chinese characters, other characters kept in upper case, blanks dropped.
QString TextToInitials(const QString& text);

/// A name as a menu shows it: "&" is a character like any other.
QString MenuText(QString name);

}  // namespace foundation
