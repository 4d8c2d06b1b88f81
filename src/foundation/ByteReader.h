#pragma once

#include <QByteArray>
#include <QString>

namespace foundation {

/// Writes little-endian numbers and short texts one after the other.
class TByteWriter {
public:
    TByteWriter& U8(quint8 value);
    TByteWriter& U16(quint16 value);
    TByteWriter& U32(quint32 value);
    TByteWriter& I32(qint32 value) { return U32(static_cast<quint32>(value)); }
    /// Writes a length byte, then the text in GBK, cut to 255 bytes.
    TByteWriter& ShortText(const QString& text);
    TByteWriter& Bytes(QByteArrayView bytes);
    const QByteArray& Result() const { return bytes_; }

private:
    QByteArray bytes_;
};

/// Reads what TByteWriter writes. Reading past the end gives zeros, and `Ok` is false from then on.
class TByteReader {
public:
    explicit TByteReader(QByteArrayView bytes) : bytes_(bytes) {}
    quint8 U8();
    quint16 U16();
    quint32 U32();
    qint32 I32() { return static_cast<qint32>(U32()); }
    QString ShortText();
    QByteArrayView Bytes(qsizetype count);
    QByteArrayView Rest() { return Bytes(Left()); }
    qsizetype Left() const { return bytes_.size() - at_; }
    bool Ok() const { return ok_; }

private:
    QByteArrayView bytes_;
    qsizetype at_ = 0;
    bool ok_ = true;
};

}  // namespace foundation
