#pragma once

#include <QByteArray>
#include <QString>

#include <array>

/// The cipher of protected formulas and of one form of the login answer. Texts count as their GBK bytes. It
/// hides texts from a glance and no more; passwords go through platform/Secrets.
namespace foundation {

using TDesKey = std::array<quint8, 8>;

/// Byte (i mod 8) grows by character i, counted from 1: "ABCDEFGH" gives "HABCDEFG".
TDesKey FoldDesKey(const QString& keyText);

/// Blocks of 8 bytes, the last one filled up with zero bytes; empty input still gives one block.
QByteArray DesEncrypt(QByteArrayView bytes, const TDesKey& key);
/// Empty when the length is not a whole number of blocks. Keeps the zero bytes at the end.
QByteArray DesDecrypt(QByteArrayView bytes, const TDesKey& key);

/// Upper-case hexadecimal digits.
QString DesEncryptToHex(const QString& text, const QString& keyText);
/// Up to the first zero byte; empty for anything that is no cipher text.
QString DesDecryptFromHex(const QString& hexText, const QString& keyText);

}  // namespace foundation
