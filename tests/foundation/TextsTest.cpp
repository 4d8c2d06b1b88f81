#include "foundation/Texts.h"

#include <gtest/gtest.h>

#include <limits>

using namespace foundation;

TEST(Texts, ScaledIntegers) {
    const struct {
        qint64 Value;
        int Decimals;
        bool KeepZeros;
        const char* Text;
    } cases[] = {
        {-5, 2, true, "-0.05"},    {0, 0, true, "0"},
        {0, 2, true, "0.00"},      {0, 2, false, "0"},
        {12345, 0, true, "12345"}, {12345, 2, true, "123.45"},
        {100, 2, true, "1.00"},    {100, 2, false, "1"},
        {-150, 2, false, "-1.5"},  {1000, 0, false, "1000"},
        {7, -3, true, "7"},        {std::numeric_limits<qint64>::min(), 18, true, "-9.223372036854775808"}};
    for (const auto& c : cases)
        EXPECT_EQ(ScaledIntToText(c.Value, c.Decimals, c.KeepZeros), QLatin1String(c.Text)) << c.Value;
}

TEST(Texts, FixedDecimalsRoundHalfToEvenAsSeen) {
    const struct {
        double Value;
        int Decimals;
        const char* Text;
    } cases[] = {{2.675, 2, "2.68"},
                 {2.665, 2, "2.66"},
                 {1.005, 2, "1.00"},
                 {0.125, 2, "0.12"},
                 {0.5, 0, "0"},
                 {1.5, 0, "2"},
                 {9.995, 2, "10.00"},
                 {99.96, 1, "100.0"},
                 {-0.004, 2, "0.00"},
                 {-1.239, 2, "-1.24"},
                 {0.05, 1, "0.0"},
                 {0.051, 1, "0.1"},
                 {0.96, 0, "1"},
                 {1e-9, 2, "0.00"},
                 {1234567, 2, "1234567.00"},
                 {1e17, 0, "100000000000000000"},
                 {0, 3, "0.000"},
                 {0.07, 4, "0.0700"},
                 {0.0095, 3, "0.010"},
                 {0.099, 2, "0.10"}};
    for (const auto& c : cases)
        EXPECT_EQ(FixedText(c.Value, c.Decimals), QLatin1String(c.Text)) << c.Value;
}

TEST(Texts, RoundHalfEven) {
    EXPECT_EQ(RoundHalfEven(2.5), 2);
    EXPECT_EQ(RoundHalfEven(-3.5), -4);
    EXPECT_EQ(RoundHalfEven(1e300), std::numeric_limits<qint64>::max());
    EXPECT_EQ(RoundHalfEven(std::nan("")), 0);
    EXPECT_EQ(PowerOf10(-2), 0.01);
    EXPECT_EQ(PowerOf10(3), 1000.0);
}

TEST(Texts, Lists) {
    const QString comma = QStringLiteral(",");
    EXPECT_EQ(SplitTrimmedText(QStringLiteral(" a, ,b ,"), comma),
              QStringList({QStringLiteral("a"), QStringLiteral("b"), QString()}));
    EXPECT_EQ(ExtractDelimitedField(QStringLiteral("a@@b@@"), 1, QStringLiteral("@@")), QStringLiteral("b"));
    EXPECT_EQ(ExtractDelimitedField(QStringLiteral("a@@b"), 2, QStringLiteral("@@")), QString());
    EXPECT_EQ(ExtractDelimitedField(QStringLiteral("a@@b"), 0, QStringLiteral("@@")), QStringLiteral("a"));
    EXPECT_EQ(ExtractDelimitedField(QStringLiteral("a"), -1, comma), QString());
}

TEST(Texts, SmallOnes) {
    QString text = QStringLiteral("old");
    EXPECT_FALSE(FormatTenThousands(3, text));
    EXPECT_EQ(text, QStringLiteral("old"));
    EXPECT_TRUE(FormatTenThousands(-12, text));
    EXPECT_EQ(text, QStringLiteral("12万"));
}

TEST(Texts, Initials) {
    const struct {
        QString Name;
        QString Initials;
    } cases[] = {{QStringLiteral("果品一"), QStringLiteral("GPY")},
                 {QStringLiteral("重庆 银行"), QStringLiteral("CQYH")},
                 {QStringLiteral("长江ab１"), QStringLiteral("CJAB1")},
                 {QStringLiteral("人参·西藏"), QStringLiteral("RS·XZ")},
                 {QStringLiteral("镕基"), QStringLiteral("镕J")}};
    for (const auto& c : cases)
        EXPECT_EQ(TextToInitials(c.Name), c.Initials);
}
