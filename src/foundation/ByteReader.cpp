#include "foundation/ByteReader.h"

#include <QtEndian>

#include "platform/Gbk.h"

namespace foundation {

TByteWriter& TByteWriter::U8(quint8 value) {
    bytes_.append(static_cast<char>(value));
    return *this;
}

TByteWriter& TByteWriter::U16(quint16 value) {
    const quint16 little = qToLittleEndian(value);
    bytes_.append(reinterpret_cast<const char*>(&little), sizeof little);
    return *this;
}

TByteWriter& TByteWriter::U32(quint32 value) {
    const quint32 little = qToLittleEndian(value);
    bytes_.append(reinterpret_cast<const char*>(&little), sizeof little);
    return *this;
}

TByteWriter& TByteWriter::ShortText(const QString& text) {
    const QByteArray gbk = platform::ToGbk(platform::CutToGbkBytes(text, 255));
    return U8(static_cast<quint8>(gbk.size())).Bytes(gbk);
}

TByteWriter& TByteWriter::Bytes(QByteArrayView bytes) {
    bytes_.append(bytes);
    return *this;
}

QByteArrayView TByteReader::Bytes(qsizetype count) {
    if (!ok_ || count < 0 || count > Left()) {
        ok_ = false;
        at_ = bytes_.size();
        return {};
    }
    at_ += count;
    return bytes_.sliced(at_ - count, count);
}

quint8 TByteReader::U8() {
    const QByteArrayView bytes = Bytes(1);
    return bytes.isEmpty() ? 0 : static_cast<quint8>(bytes[0]);
}

quint16 TByteReader::U16() {
    const QByteArrayView bytes = Bytes(2);
    return bytes.isEmpty() ? 0 : qFromLittleEndian<quint16>(bytes.data());
}

quint32 TByteReader::U32() {
    const QByteArrayView bytes = Bytes(4);
    return bytes.isEmpty() ? 0 : qFromLittleEndian<quint32>(bytes.data());
}

QString TByteReader::ShortText() {
    const quint8 length = U8();
    return platform::FromGbk(Bytes(length));
}

}  // namespace foundation
