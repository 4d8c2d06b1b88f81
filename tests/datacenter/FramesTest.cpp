#include "datacenter/Frames.h"

#include <gtest/gtest.h>

#include "datacenter/Records.h"

using namespace datacenter;

TEST(FramesTest, BytesOnTheWire) {
    const QByteArray heartbeat = EncodeFrame({PushChannel, 0, QByteArray(1, KindHeartbeat)});
    EXPECT_EQ(heartbeat.toHex(), "0100000000000000000000");

    QByteArray request(THisRequest::WireSize, '\0');
    THisRequest{2, -1, 120}.Write(request.data());
    const QByteArray payload = TByteWriter().U8(KindHistory).U8(4).U16(0).Bytes(request).I32(-1).Result();
    EXPECT_EQ(EncodeFrame({ReplyChannel, 7, payload}).toHex(),
              "11000000101007000000060400000"
              "2ffffffff78000000ffffffff");
}

TEST(FramesTest, CutsFramesWhereverTheBytesAreSplit) {
    const QByteArray bytes = EncodeFrame({0, 1, "first"}) + EncodeFrame({16, 2, "second"});
    for (qsizetype split = 0; split <= bytes.size(); ++split) {
        TFrameReader reader;
        QByteArrayList payloads;
        for (const QByteArray& part : {bytes.left(split), bytes.mid(split)}) {
            ASSERT_TRUE(reader.Append(part));
            while (const std::optional<TFrame> frame = reader.Next())
                payloads.append(frame->Payload);
        }
        EXPECT_EQ(payloads, QByteArrayList({"first", "second"})) << split;
    }
}

TEST(FramesTest, GoodFramesBeforeABrokenOneStillCount) {
    TFrameReader reader;
    reader.Append(EncodeFrame({0, 1, "good"}) + QByteArray(10, '\xFF'));
    EXPECT_EQ(reader.Next()->Payload, "good");
    EXPECT_FALSE(reader.Next());
    EXPECT_TRUE(reader.IsBroken());
    EXPECT_FALSE(reader.Append(EncodeFrame({0, 1, "more"})));
    EXPECT_FALSE(reader.Next());
}

TEST(FramesTest, BlocksThatLieAreRefused) {
    const QByteArray content(100000, 'x');
    const QByteArray block = PackBlock(content);
    EXPECT_EQ(UnpackBlock(block), content);
    EXPECT_EQ(UnpackBlock(PackBlock({})), QByteArray());
    EXPECT_FALSE(UnpackBlock(block, 99999));

    const auto withSize = [&](quint32 size) { return TByteWriter().U32(size).Bytes(block.mid(4)).Result(); };
    for (const QByteArray& lie : {withSize(0), withSize(99999), withSize(100001), withSize(MaxUnpacked),
                                  block + 'x', block.chopped(1), block.left(4), QByteArray("ab")})
        EXPECT_FALSE(UnpackBlock(lie)) << lie.left(8).toHex().toStdString() << " of " << lie.size();
}

TEST(FramesTest, LoginMessages) {
    const QByteArray message = EncodeLoginBlocks({{1, "user"}, {129, {}}});
    EXPECT_EQ(LoginMessageLength(message.left(7)), 0);
    EXPECT_EQ(LoginMessageLength(message.left(8)), message.size());
    EXPECT_EQ(LoginMessageLength("HTTP"), -1);
    EXPECT_EQ(LoginMessageLength(QByteArray("QL\x01\x01\xFF\xFF\xFF\xFF", 8)), -1);
    const auto blocks = DecodeLoginBlocks(message);
    ASSERT_TRUE(blocks && blocks->size() == 2);
    EXPECT_EQ(blocks->first().Data, "user");
    QByteArray wrongCount = message;
    wrongCount[3] = 3;
    EXPECT_FALSE(DecodeLoginBlocks(wrongCount));
    EXPECT_FALSE(DecodeLoginBlocks(message.chopped(1)));
}
