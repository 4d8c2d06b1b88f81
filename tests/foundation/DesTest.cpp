#include "foundation/Des.h"

#include <gtest/gtest.h>

using namespace foundation;

TEST(Des, KnownTextsBothWays) {
    const QString key = QStringLiteral("ABCDEFGH");
    EXPECT_EQ(QByteArray(reinterpret_cast<const char*>(FoldDesKey(key).data()), 8), "HABCDEFG");
    const std::pair<QString, QString> cases[] = {
        {QString(), QStringLiteral("6A75BE685B5637A1")},
        {QStringLiteral("ma5"), QStringLiteral("BB3230F6B9296438")},
        {QStringLiteral("均价"), QStringLiteral("707C5E0C9E447DD6")},
        {QStringLiteral("12345678"), QStringLiteral("EF07A071FB5861D7")},
    };
    for (const auto& [text, cipher] : cases) {
        EXPECT_EQ(DesEncryptToHex(text, key), cipher);
        EXPECT_EQ(DesDecryptFromHex(cipher, key), text);
        EXPECT_EQ(DesDecryptFromHex(cipher.toLower(), key), text);
    }
    const QString longText = QStringLiteral("A:=MA(CLOSE,5);{均线}").repeated(50);
    EXPECT_EQ(DesDecryptFromHex(DesEncryptToHex(longText, key), key), longText);
}

TEST(Des, BadCipherTextsAreEmpty) {
    for (const char* text : {"", "6A", "6A75BE685B5637A", "6A75BE685B5637AX", "6A75 BE68 5B56 37A1"})
        EXPECT_EQ(DesDecryptFromHex(QLatin1String(text), QStringLiteral("k")), QString()) << text;
}
