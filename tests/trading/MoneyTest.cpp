#include "trading/Money.h"

#include "trading/PasswordField.h"

using namespace trading;

TEST(MoneyTest, YuanBecomeFenWithoutFloatingPoint) {
    const struct {
        const char* Text;
        qint64 Fen;
        bool IsExact;
    } cases[] = {
        {"0.29", 29, true},      {"1234.56", 123456, true}, {"12.345", 1234, false},
        {"12.3400", 1234, true}, {".5", 50, true},          {"7.", 700, true},
        {"-0.01", -1, true},     {"0.009", 0, false},       {"90071992547409.93", 9007199254740993, true}};
    for (const auto& [text, fen, isExact] : cases) {
        const std::optional<TFen> read = ReadFen(QString::fromLatin1(text));
        ASSERT_TRUE(read) << text;
        EXPECT_EQ(read->Value, fen) << text;
        EXPECT_EQ(read->IsExact, isExact) << text;
    }
    for (const char* text : {"", ".", "-", "1e3", "1,000", "1.2.3", "0x10", "99999999999999999999"})
        EXPECT_FALSE(ReadFen(QString::fromLatin1(text))) << text;
}

TEST(MoneyTest, CapitalNumerals) {
    const struct {
        qint64 Fen;
        QString Text;
    } cases[] = {{0, QStringLiteral("零元整")},
                 {1, QStringLiteral("壹分")},
                 {10, QStringLiteral("壹角整")},
                 {101, QStringLiteral("壹元零壹分")},
                 {120, QStringLiteral("壹元贰角整")},
                 {100005, QStringLiteral("壹仟元零伍分")},
                 {123456, QStringLiteral("壹仟贰佰叁拾肆元伍角陆分")},
                 {1000000, QStringLiteral("壹万元整")},
                 {2000300, QStringLiteral("贰万零叁元整")},
                 {100000001, QStringLiteral("壹佰万元零壹分")},
                 {1020304050, QStringLiteral("壹仟零贰拾万叁仟零肆拾元伍角整")},
                 {100000000000, QStringLiteral("壹拾亿零元整")},
                 {-150, QStringLiteral("负壹元伍角整")}};
    for (const auto& [fen, text] : cases)
        EXPECT_EQ(MoneyToCapitalText(fen), text) << fen;
}

TEST(MoneyTest, TheServerCanReadAScrambledPassword) {
    constexpr quint32 C1 = 123456, C2 = 54321;
    const QString field = ScramblePasswordField(QStringLiteral("银行aZ09"), C1, C2);
    ASSERT_EQ(field.size(), 6 + 3 * 8);
    const quint32 seed = field.first(6).toUInt();
    EXPECT_GE(seed, 100000u);
    quint32 key = seed;
    QByteArray password;
    for (qsizetype i = 6; i < field.size(); i += 3) {
        const quint32 byte = field.mid(i, 3).toUInt();
        password += char(byte ^ (key >> 8 & 0xFF));
        key = (key + byte) * (seed + C1) + C2;
    }
    EXPECT_EQ(password, QByteArray("\xD2\xF8\xD0\xD0"
                                   "aZ09"));
    EXPECT_NE(ScramblePasswordField(QStringLiteral("aZ09"), C1, C2),
              ScramblePasswordField(QStringLiteral("aZ09"), C1, C2));
    EXPECT_EQ(ScramblePasswordField({}, C1, C2).size(), 6);
}
