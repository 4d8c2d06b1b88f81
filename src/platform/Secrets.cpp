#include "platform/Secrets.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QLockFile>
#include <QStandardPaths>

#include <memory>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

namespace platform {

namespace {

constexpr int KeySize = 32;
constexpr int NonceSize = 12;
constexpr int TagSize = 16;
constexpr QFileDevice::Permissions OnlyOwner = QFileDevice::ReadOwner | QFileDevice::WriteOwner;

const QString Mark = QStringLiteral("{AES}");

/// Secret bytes, which are erased from memory with the object.
struct TKey {
    QByteArray Bytes;

    TKey() = default;
    TKey(const TKey&) = delete;
    TKey& operator=(const TKey&) = delete;
    ~TKey() { OPENSSL_cleanse(Bytes.data(), size_t(Bytes.size())); }
};

bool RandomBytes(QByteArray& bytes, int size) {
    bytes.resize(size);
    return RAND_bytes(reinterpret_cast<uchar*>(bytes.data()), size) == 1;
}

/// Reads the key, which is empty if there is no file. False if there is one that can't be read now: it must
/// not be replaced, as the saved passwords need it.
bool ReadKey(const QString& path, TKey& key) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return !file.exists() && !QFileInfo(path).isSymLink();
    key.Bytes = file.read(KeySize + 1);
    return file.error() == QFile::NoError;
}

/// Gets the user's key, and creates it at the first use. False if it can't be read or stored.
bool GetKey(TKey& key) {
    const QString folder =
        QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + QStringLiteral("/Quillon");
    const QString path = folder + QStringLiteral("/secret.key");
    if (!ReadKey(path, key)) return false;
    if (key.Bytes.size() == KeySize) return true;

    // Two programs may start at the same time, and must not create different keys.
    QDir().mkpath(folder);
    QLockFile lock(path + QStringLiteral(".lock"));
    if (!lock.tryLock(3000)) return false;
    if (!ReadKey(path, key)) return false;
    if (key.Bytes.size() == KeySize) return true;
    if (!RandomBytes(key.Bytes, KeySize)) return false;
    QFile::remove(path);  // a key of another size is useless
    QFile file(path);
    return file.open(QIODevice::WriteOnly | QIODevice::NewOnly, OnlyOwner) &&
           file.write(key.Bytes) == KeySize && file.flush();
}

using TContext = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

uchar* Data(QByteArray& bytes, qsizetype offset = 0) {
    return reinterpret_cast<uchar*>(bytes.data()) + offset;
}

}  // namespace

QString ProtectText(const QString& text) {
    TKey key;
    QByteArray result;
    if (text.isEmpty() || !GetKey(key) || !RandomBytes(result, NonceSize)) return {};

    TKey plain;
    plain.Bytes = text.toUtf8();
    const int size = int(plain.Bytes.size());
    result.resize(NonceSize + size + TagSize);
    const TContext context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int length = 0;
    const bool done =
        EVP_EncryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Data(key.Bytes), Data(result)) == 1 &&
        EVP_EncryptUpdate(context.get(), Data(result, NonceSize), &length, Data(plain.Bytes), size) == 1 &&
        EVP_EncryptFinal_ex(context.get(), Data(result, NonceSize + length), &length) == 1 &&
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, TagSize, Data(result, NonceSize + size)) ==
            1;
    return done ? Mark + QString::fromLatin1(result.toBase64()) : QString();
}

QString UnprotectText(const QString& text) {
    if (!text.startsWith(Mark)) return text;
    QByteArray bytes = QByteArray::fromBase64(text.mid(Mark.size()).toLatin1());
    const int size = int(bytes.size()) - NonceSize - TagSize;
    TKey key;
    if (size <= 0 || !GetKey(key)) return {};

    TKey plain;
    plain.Bytes.resize(size);
    const TContext context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int length = 0;
    const bool done =
        EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Data(key.Bytes), Data(bytes)) == 1 &&
        EVP_DecryptUpdate(context.get(), Data(plain.Bytes), &length, Data(bytes, NonceSize), size) == 1 &&
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, TagSize, Data(bytes, NonceSize + size)) ==
            1 &&
        EVP_DecryptFinal_ex(context.get(), Data(plain.Bytes, length), &length) == 1;
    return done ? QString::fromUtf8(plain.Bytes) : QString();
}

}  // namespace platform
