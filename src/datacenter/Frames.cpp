#include "datacenter/Frames.h"

#include <QList>
#include <QtEndian>

#include <zlib.h>

#include <algorithm>

namespace datacenter {

namespace {

constexpr qsizetype FrameHeaderSize = 10;
constexpr qsizetype LoginHeaderSize = 8;
constexpr qsizetype LoginBlockHeaderSize = 6;
constexpr quint8 LoginVersion = 1;
constexpr quint32 MaxLoginMessage = 1u << 20;
constexpr quint64 BestZlibRatio = 1032;  // the most bytes that a deflate stream can yield per byte

}  // namespace

QByteArray EncodeFrame(const TFrame& frame) {
    TByteWriter writer;
    writer.U32(static_cast<quint32>(frame.Payload.size()))
        .U8(frame.Channel)
        .U8(frame.Channel)
        .U32(frame.Time);
    return writer.Bytes(frame.Payload).Result();
}

bool TFrameReader::Append(QByteArrayView bytes) {
    if (broken_) return false;
    if (read_ > 0) {
        buffer_.remove(0, read_);
        read_ = 0;
    }
    buffer_.append(bytes);
    CheckHeader();
    return !broken_;
}

std::optional<TFrame> TFrameReader::Next() {
    if (broken_ || buffer_.size() - read_ < FrameHeaderSize) return std::nullopt;
    const char* header = buffer_.constData() + read_;
    const auto body = static_cast<qsizetype>(qFromLittleEndian<quint32>(header));
    if (buffer_.size() - read_ - FrameHeaderSize < body) return std::nullopt;

    TFrame frame{static_cast<quint8>(header[4]), qFromLittleEndian<quint32>(header + 6),
                 QByteArray(header + FrameHeaderSize, body)};
    read_ += FrameHeaderSize + body;
    CheckHeader();
    return frame;
}

void TFrameReader::Reset() {
    buffer_.clear();
    read_ = 0;
    broken_ = false;
}

void TFrameReader::CheckHeader() {
    if (buffer_.size() - read_ < FrameHeaderSize) return;
    const char* header = buffer_.constData() + read_;
    const auto body = qFromLittleEndian<quint32>(header);
    broken_ = body == 0 || body > MaxFrameBody || header[4] != header[5];
}

QByteArray PackBlock(const QByteArray& bytes) {
    uLongf packedSize = compressBound(static_cast<uLong>(bytes.size()));
    QByteArray block(4 + static_cast<qsizetype>(packedSize), Qt::Uninitialized);
    qToLittleEndian<quint32>(static_cast<quint32>(bytes.size()), block.data());
    compress(reinterpret_cast<Bytef*>(block.data() + 4), &packedSize,
             reinterpret_cast<const Bytef*>(bytes.constData()), static_cast<uLong>(bytes.size()));
    block.truncate(4 + static_cast<qsizetype>(packedSize));
    return block;
}

std::optional<QByteArray> UnpackBlock(QByteArrayView block, quint32 limit) {
    if (block.size() < 4) return std::nullopt;
    const auto size = qFromLittleEndian<quint32>(block.data());
    const QByteArrayView stream = block.sliced(4);
    if (size > limit || size > static_cast<quint64>(stream.size()) * BestZlibRatio) return std::nullopt;

    // One byte more than announced, so that a longer stream is noticed even if the announced size is 0.
    QByteArray bytes(static_cast<qsizetype>(size) + 1, Qt::Uninitialized);
    uLongf unpacked = static_cast<uLongf>(bytes.size());
    uLong used = static_cast<uLong>(stream.size());
    const int result = uncompress2(reinterpret_cast<Bytef*>(bytes.data()), &unpacked,
                                   reinterpret_cast<const Bytef*>(stream.data()), &used);
    if (result != Z_OK || unpacked != size || used != static_cast<uLong>(stream.size())) return std::nullopt;
    bytes.truncate(static_cast<qsizetype>(size));
    return bytes;
}

QByteArray EncodeLoginBlocks(const QList<TLoginBlock>& blocks) {
    TByteWriter body;
    for (const TLoginBlock& block : blocks)
        body.U16(block.Tag).U32(static_cast<quint32>(block.Data.size())).Bytes(block.Data);
    TByteWriter message;
    message.Bytes("QL").U8(LoginVersion).U8(static_cast<quint8>(blocks.size()));
    return message.U32(static_cast<quint32>(body.Result().size())).Bytes(body.Result()).Result();
}

qint64 LoginMessageLength(QByteArrayView bytes) {
    // Data in another format is refused by its first bytes, without waiting for a whole header.
    const QByteArrayView magic("QL\x01");
    const qsizetype known = std::min(bytes.size(), magic.size());
    if (bytes.first(known) != magic.first(known)) return -1;
    if (bytes.size() < LoginHeaderSize) return 0;
    const auto length = qFromLittleEndian<quint32>(bytes.data() + 4);
    return length > MaxLoginMessage - LoginHeaderSize ? -1 : LoginHeaderSize + qint64(length);
}

std::optional<QList<TLoginBlock>> DecodeLoginBlocks(QByteArrayView message) {
    if (LoginMessageLength(message) != message.size()) return std::nullopt;
    TByteReader reader(message.sliced(LoginHeaderSize));
    QList<TLoginBlock> blocks;
    for (int left = static_cast<quint8>(message[3]); left > 0 && reader.Left() >= LoginBlockHeaderSize;
         --left) {
        const quint16 tag = reader.U16();
        const quint32 length = reader.U32();
        blocks.append({tag, reader.Bytes(length).toByteArray()});
    }
    if (!reader.Ok() || reader.Left() > 0 || blocks.size() != static_cast<quint8>(message[3]))
        return std::nullopt;
    return blocks;
}

}  // namespace datacenter
