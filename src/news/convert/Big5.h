#pragma once

#include <QByteArray>
#include <QString>

/// Converts text between GBK and BIG5, and with that between simplified and traditional characters. A code
/// that the other code page lacks stays as it is.
namespace news {

QByteArray GbkCodeToBig5(int code);
QByteArray Big5CodeToGbk(int code);

/// An incomplete character at the end is dropped.
QByteArray ConvertGbkToBig5(QByteArrayView text);
QByteArray ConvertBig5ToGbk(QByteArrayView text);

/// Replaces simplified characters by traditional ones, as `ConvertGbkToBig5` does, for texts on the screen.
QString ToTraditional(const QString& text);
/// Replaces traditional characters by simplified ones, for texts that the user types.
QString ToSimplified(const QString& text);

}  // namespace news
