#pragma once

#include <QByteArray>
#include <QString>

/// Text is QString inside the programs; GBK exists only at the edge: files, sockets, fixed-size record
/// fields.
namespace platform {

QString FromGbk(QByteArrayView bytes);

/// A character that GBK lacks becomes "?".
QByteArray ToGbk(const QString& text);

/// Bytes that the text takes in GBK; the unit of every length limit in files and records.
int GbkLength(const QString& text);

/// The longest beginning of the text that fits into `maxBytes` GBK bytes, cut between characters.
QString CutToGbkBytes(const QString& text, int maxBytes);

/// A fixed-size field: the cut text's bytes, filled up with zero bytes to `size`.
QByteArray ToGbkField(const QString& text, int size);

/// A fixed-size field read back: up to the first zero byte or the end.
QString FromGbkField(QByteArrayView field);

bool IsInGbk(char32_t character);

}  // namespace platform
