#include "platform/Gbk.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(Gbk, ConvertsBothWays) {
    const QString text = QStringLiteral("果品A1 镕€·");
    EXPECT_EQ(ToGbk(text), QByteArray("\xB9\xFB\xC6\xB7\x41\x31\x20\xE9\x46\x80\xA1\xA4"));
    EXPECT_EQ(FromGbk(ToGbk(text)), text);
    EXPECT_EQ(GbkLength(text), 12);
}

TEST(Gbk, EveryCharacterOfTheCodePageComesBack) {
    for (int lead = 0x81; lead <= 0xFE; ++lead) {
        for (int trail = 0x40; trail <= 0xFE; ++trail) {
            if (trail == 0x7F) continue;
            QByteArray pair(2, char(lead));
            pair[1] = char(trail);
            ASSERT_EQ(ToGbk(FromGbk(pair)), pair) << lead << " " << trail;
        }
    }
}

TEST(Gbk, SurvivesBrokenInput) {
    EXPECT_EQ(FromGbk(QByteArray("a\xB9")), QStringLiteral("a\uFFFD"));
    EXPECT_EQ(FromGbk(QByteArray("\xB9 b")), QStringLiteral("\uFFFD b"));
    EXPECT_EQ(ToGbk(QStringLiteral("x\U0001F34Ey")), QByteArray("x?y"));
    EXPECT_EQ(ToGbk(QString(QChar(0xD83C))), QByteArray("?"));
    EXPECT_TRUE(FromGbk({}).isEmpty());
}

TEST(Gbk, CutsBetweenCharacters) {
    EXPECT_EQ(CutToGbkBytes(QStringLiteral("a果品"), 4), QStringLiteral("a果"));
    EXPECT_EQ(CutToGbkBytes(QStringLiteral("a果品"), 5), QStringLiteral("a果品"));
    EXPECT_EQ(ToGbkField(QStringLiteral("果品"), 3), QByteArray("\xB9\xFB\0", 3));
    EXPECT_EQ(ToGbkField(QStringLiteral("果品"), 4), QByteArray("\xB9\xFB\xC6\xB7"));
    EXPECT_EQ(FromGbkField(QByteArrayView("\xB9\xFB\0\xC6", 4)), QStringLiteral("果"));
    EXPECT_EQ(FromGbkField(QByteArrayView("\xB9\xFB\xC6\xB7", 4)), QStringLiteral("果品"));
}
