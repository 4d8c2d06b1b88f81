#pragma once

#include <QByteArray>

#include <optional>

#include "foundation/ByteReader.h"

/// The binary format of the login server and the quote servers. Used by the terminal and by the stand-in
/// exchange.
namespace datacenter {

constexpr quint32 MaxFrameBody = 16u << 20;
constexpr quint32 MaxUnpacked = 64u << 20;
constexpr quint8 PushChannel = 0;
constexpr quint8 ReplyChannel = 16;

/// First byte of the payload. An answer has the number of its request plus 100.
enum EFrameKind : quint8 {
    KindHeartbeat = 0,
    KindLogin = 1,
    KindNews = 2,
    KindFile = 3,
    KindAllQuotes = 4,
    KindSubscribe = 5,
    KindHistory = 6,
    KindAnswer = 100,
    KindPush = 200,
    KindCodeReset = 201,
    KindFilesChanged = 202,
};

/// The files that can be requested with `KindFile`.
enum EServerFile : quint8 { CodeTableFile = 0, MarketListFile = 1 };

struct TFrame {
    quint8 Channel = PushChannel;
    quint32 Time = 0;  // server time in UTC seconds since 1900, or the request marker
    QByteArray Payload;
};

QByteArray EncodeFrame(const TFrame& frame);

/// Splits received data into frames.
class TFrameReader {
public:
    /// Returns false if the data is invalid: the connection then has to be closed. Later calls also return
    /// false.
    bool Append(QByteArrayView bytes);
    /// The next complete frame, if there is one.
    std::optional<TFrame> Next();
    bool IsBroken() const { return broken_; }
    void Reset();

private:
    void CheckHeader();

    QByteArray buffer_;
    qsizetype read_ = 0;
    bool broken_ = false;
};

/// Compresses: u32 uncompressed length, then a zlib stream.
QByteArray PackBlock(const QByteArray& bytes);
/// Returns std::nullopt if the block is damaged, has another length than it says, or exceeds the limit.
std::optional<QByteArray> UnpackBlock(QByteArrayView block, quint32 limit = MaxUnpacked);

using foundation::TByteReader;
using foundation::TByteWriter;

/// Format of login messages: "QL", version, number of blocks, length of all blocks; then tag, length and data
/// of each block.
enum ELoginTag : quint16 { AccountTag = 1, VersionTag = 2, MachineTag = 3, AnswerTag = 129 };
/// First byte of the answer's block: the encoding of the XML document after it.
enum EAnswerForm : char { PlainForm = 0, Base64Form = 1, DesForm = 2 };
struct TLoginBlock {
    quint16 Tag = 0;
    QByteArray Data;
};
QByteArray EncodeLoginBlocks(const QList<TLoginBlock>& blocks);
/// Length of the whole message: 0 until its header is complete, -1 if it is no login message.
qint64 LoginMessageLength(QByteArrayView bytes);
std::optional<QList<TLoginBlock>> DecodeLoginBlocks(QByteArrayView message);

}  // namespace datacenter
