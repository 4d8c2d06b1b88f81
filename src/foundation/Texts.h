#pragma once

#include <QString>
#include <QStringList>

#include <optional>

/// Conversion of numbers and lists to text. Prices are integers, multiplied by 10 to the power of the code's
/// decimals.
namespace foundation {

/// Converts a scaled price: (-5, 2) gives "-0.05". Without `keepZeros`, zeros at the end of the fraction are
/// dropped, and the point if nothing follows it.
QString ScaledIntToText(qint64 value, int decimals, bool keepZeros = true);

/// Rounds to the nearest integer, and halves to the even one, as all of the system does.
qint64 RoundHalfEven(double value);
/// Converts a number with this many decimals. Halves are rounded to even as the user sees them: 2.675 counts
/// as exactly that, though no double is.
QString FixedText(double value, int decimals);

double PowerOf10(int exponent);

/// Returns the number in a text, also in "1,500"; nullopt for other texts, for "inf" and for "nan".
std::optional<double> ReadNumber(QString text);

/// Splits a text and trims the items. Empty items are dropped, except for the last one.
QStringList SplitTrimmedText(const QString& text, const QString& delimiter);

/// Splits a list from a settings file at commas and blanks; an item in double quotes stays whole.
QStringList SplitListText(const QString& text);
/// Joins items to a text that `SplitListText` splits into the same items.
QString JoinListText(const QStringList& items);

/// Returns item n, counted from 0, of a text that is split at the separator; empty if there are fewer.
QString ExtractDelimitedField(const QString& text, int n, const QString& separator);

/// Converts an amount that a record stores in units of ten thousand, as a negative number: -12 gives "12万".
/// Returns false, and leaves `text` unchanged, for a positive value, which is the amount itself.
bool FormatTenThousands(qint64 value, QString& text);

/// Replaces Chinese characters by the initials of their pinyin, as capitals. Other characters become upper
/// case, blanks are dropped.
QString TextToInitials(const QString& text);

/// Makes a name fit for a menu, where a single "&" would mark a shortcut.
QString MenuText(QString name);

}  // namespace foundation
