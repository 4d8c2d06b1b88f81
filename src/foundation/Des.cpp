#include "foundation/Des.h"

#include "platform/Gbk.h"

#include <algorithm>
#include <memory>

#include <openssl/evp.h>

namespace foundation {

namespace {

constexpr qsizetype BlockSize = 8;

/// Encrypts or decrypts. `blocks` must be a whole number of blocks.
QByteArray Run(QByteArrayView blocks, const TDesKey& key, bool encrypt) {
    // Triple DES with three equal keys is plain DES, which OpenSSL itself no longer offers.
    std::array<quint8, 24> tripleKey;
    for (int i = 0; i < 24; ++i)
        tripleKey[i] = key[i % 8];

    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  &EVP_CIPHER_CTX_free);
    QByteArray result(blocks.size(), '\0');
    int length = 0;
    const bool done =
        EVP_CipherInit_ex(context.get(), EVP_des_ede3_ecb(), nullptr, tripleKey.data(), nullptr,
                          encrypt ? 1 : 0) == 1 &&
        EVP_CIPHER_CTX_set_padding(context.get(), 0) == 1 &&
        EVP_CipherUpdate(context.get(), reinterpret_cast<uchar*>(result.data()), &length,
                         reinterpret_cast<const uchar*>(blocks.data()), int(blocks.size())) == 1;
    return done ? result : QByteArray();
}

}  // namespace

TDesKey FoldDesKey(const QString& keyText) {
    TDesKey key{};
    const QByteArray bytes = platform::ToGbk(keyText);
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        quint8& target = key[(i + 1) % 8];
        target = quint8(target + quint8(bytes.at(i)));
    }
    return key;
}

QByteArray DesEncrypt(QByteArrayView bytes, const TDesKey& key) {
    QByteArray blocks = bytes.toByteArray();
    const qsizetype blockCount = std::max<qsizetype>((blocks.size() + BlockSize - 1) / BlockSize, 1);
    blocks.append(blockCount * BlockSize - blocks.size(), '\0');
    return Run(blocks, key, true);
}

QByteArray DesDecrypt(QByteArrayView bytes, const TDesKey& key) {
    return bytes.empty() || bytes.size() % BlockSize != 0 ? QByteArray() : Run(bytes, key, false);
}

QString DesEncryptToHex(const QString& text, const QString& keyText) {
    return QString::fromLatin1(DesEncrypt(platform::ToGbk(text), FoldDesKey(keyText)).toHex().toUpper());
}

QString DesDecryptFromHex(const QString& hexText, const QString& keyText) {
    const QByteArray digits = hexText.trimmed().toLatin1().toLower();
    const QByteArray bytes = QByteArray::fromHex(digits);
    if (bytes.toHex() != digits) return {};  // fromHex skips characters that are no digits
    return platform::FromGbkField(DesDecrypt(bytes, FoldDesKey(keyText)));
}

}  // namespace foundation
