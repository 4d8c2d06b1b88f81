#pragma once

#include <QByteArray>
#include <QString>

/// Conversion between QString, which the programs use, and GBK, which only files, sockets and fixed-size
/// record fields hold.
namespace platform {

QString FromGbk(QByteArrayView bytes);

/// Converts a text to GBK. Characters that GBK lacks become "?".
QByteArray ToGbk(const QString& text);

/// The length of a text in GBK bytes, in which all length limits of files and records are given.
int GbkLength(const QString& text);

/// The longest beginning of the text that fits into `maxBytes` GBK bytes, cut between characters.
QString CutToGbkBytes(const QString& text, int maxBytes);

/// Makes a fixed-size field: the text, cut if it is too long, and zero bytes up to `size`.
QByteArray ToGbkField(const QString& text, int size);

/// Reads a fixed-size field up to the first zero byte or the end.
QString FromGbkField(QByteArrayView field);

bool IsInGbk(char32_t character);

}  // namespace platform
