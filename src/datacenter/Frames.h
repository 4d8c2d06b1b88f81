#pragma once

#include <QByteArray>

#include <optional>

#include "foundation/ByteReader.h"

/// Frames and blocks of the login server and the quote servers, used by the terminal and by the stand-in
/// exchange.
namespace datacenter {

constexpr quint32 MaxFrameBody = 16u << 20;
constexpr quint32 MaxUnpacked = 64u << 20;
constexpr quint8 PushChannel = 0;
constexpr quint8 ReplyChannel = 16;

/// First payload byte. An answer has the number of its request plus 100.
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

/// What KindFile asks for.
enum EServerFile : quint8 { CodeTableFile = 0, MarketListFile = 1 };

struct TFrame {
    quint8 Channel = PushChannel;
    quint32 Time = 0;  // server time in UTC seconds since 1900, or the request marker
    QByteArray Payload;
};

QByteArray EncodeFrame(const TFrame& frame);

/// Cuts frames off a growing buffer.
class TFrameReader {
public:
    /// False once a frame broke the rules: the socket has to be closed. Later calls stay false.
    bool Append(QByteArrayView bytes);
    /// The next whole frame, if there is one.
    std::optional<TFrame> Next();
    bool IsBroken() const { return broken_; }
    void Reset();

private:
    void CheckHeader();

    QByteArray buffer_;
    qsizetype read_ = 0;
    bool broken_ = false;
};

/// u32 uncompressed length, then a zlib stream with nothing behind it.
QByteArray PackBlock(const QByteArray& bytes);
/// std::nullopt for a block that lies about its size, is damaged or would exceed the limit.
std::optional<QByteArray> UnpackBlock(QByteArrayView block, quint32 limit = MaxUnpacked);

using foundation::TByteReader;
using foundation::TByteWriter;

/// Header "QL", version, number of blocks, length of all blocks; then tag, length and data of each block.
enum ELoginTag : quint16 { AccountTag = 1, VersionTag = 2, MachineTag = 3, AnswerTag = 129 };
/// First byte of the answer's block: how the document behind it is written.
enum EAnswerForm : char { PlainForm = 0, Base64Form = 1, DesForm = 2 };
struct TLoginBlock {
    quint16 Tag = 0;
    QByteArray Data;
};
QByteArray EncodeLoginBlocks(const QList<TLoginBlock>& blocks);
/// Length of the whole message once its header is there: 0 while more bytes are needed, -1 when it is none.
qint64 LoginMessageLength(QByteArrayView bytes);
std::optional<QList<TLoginBlock>> DecodeLoginBlocks(QByteArrayView message);

}  // namespace datacenter
