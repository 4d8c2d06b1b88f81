#pragma once

#include <QByteArray>
#include <QString>

#include <array>

/// The cipher of protected formulas and of one kind of login answer. Texts are encrypted as GBK bytes. It
/// only keeps a text from being read at a glance; passwords are protected by platform/Secrets.
namespace foundation {

using TDesKey = std::array<quint8, 8>;

/// Makes a key from a text: character i, counted from 1, is added to byte (i mod 8). "ABCDEFGH" gives
/// "HABCDEFG".
TDesKey FoldDesKey(const QString& keyText);

/// Encrypts blocks of 8 bytes; the last one is padded with zero bytes. Empty input gives one block.
QByteArray DesEncrypt(QByteArrayView bytes, const TDesKey& key);
/// Decrypts blocks, and keeps the zero bytes at the end. Empty if the length is not a whole number of blocks.
QByteArray DesDecrypt(QByteArrayView bytes, const TDesKey& key);

/// Encrypts a text, and returns the bytes as upper-case hexadecimal digits.
QString DesEncryptToHex(const QString& text, const QString& keyText);
/// Decrypts a text of hexadecimal digits, up to the first zero byte. Empty if it is not hexadecimal.
QString DesDecryptFromHex(const QString& hexText, const QString& keyText);

}  // namespace foundation
