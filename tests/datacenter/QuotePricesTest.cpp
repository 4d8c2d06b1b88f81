#include "datacenter/QuotePrices.h"

#include "CodesFixture.h"

using namespace datacenter;

namespace {

class QuotePricesTest : public TCodesTest {
protected:
    TQuoteRecord& Record(const TQuoteCode& code) {
        return *prices_.GetRecordByIndex(codes_.GetServerIndex(code));
    }
    QString Text(const TQuoteCode& code, int field) { return prices_.GetFieldText(code, field).Text; }

    TQuotePrices prices_{codes_};
};

TQuoteRecord SampleQuote() {
    TQuoteRecord quote;
    quote.Time = TestMorning;
    quote.Open = 3000;
    quote.High = 3050;  // the trade at 3060 was first
    quote.Low = 2990;
    quote.PrevClose = 3010;
    quote.Last = 3060;
    quote.Volume = 12345678;
    quote.Amount = 700;
    quote.OpenInterest = 1001;
    quote.PrevOpenInterest = 1000;
    quote.PrevSettlement = 3000;
    quote.Average = 3000;
    quote.Bid[0] = {3055, 10};
    quote.Ask[0] = {3065, 30};
    quote.Bid[9] = {2900, 7};
    quote.OuterVolume = 300;
    quote.InnerVolume = 100;
    return quote;
}

}  // namespace

TEST_F(QuotePricesTest, FieldTexts) {
    Record(cu04_) = SampleQuote();  // a code with one decimal and whole volumes
    const struct {
        int Field;
        const char* Text;
        int Flag;
    } cases[] = {
        {0, "名cu04", 0},  {1, "CU04", 0},         {2, "cu04", 0},     {3, "10:15:00", 0}, {4, "301.0", 0},
        {5, "300.0", 3},   {6, "300.0", 0},        {7, "306.0", 1},    {8, "299.0", 2},    {9, "306.0", 1},
        {10, "1234万", 0}, {11, "1001", 0},        {12, "700", 0},     {15, "10", 0},      {16, "306.5", 1},
        {18, "--", 0},     {34, "--", 0},          {37, "▲6.0", 1},    {38, "▲2.00%", 1},  {39, "--", 0},
        {40, "1", 0},      {41, "6172839", 0},     {42, "6172838", 0}, {43, "-50.00%", 0}, {44, "-20", 0},
        {45, "50.00%", 0}, {49, "305.5-306.5", 0}, {50, "10-30", 0},   {51, "1.99%", 0},   {54, "--", 0},
        {63, "--", 0},     {93, "名cu04", 0},      {110, "▲6.0", 1},   {111, "▲2.00%", 1}, {192, "290.0", 2},
        {193, "7", 0},     {200, "--", 0},         {-1, "--", 0},
    };
    for (const auto& expected : cases) {
        const TFieldText text = prices_.GetFieldText(cu04_, expected.Field);
        EXPECT_EQ(text.Text, QString::fromUtf8(expected.Text)) << expected.Field;
        EXPECT_EQ(text.Flag, expected.Flag) << expected.Field;
    }

    Record(cu04_).Last = 2940;
    EXPECT_EQ(Text(cu04_, 37), QStringLiteral("▼6.0"));
    EXPECT_EQ(Text(cu04_, 38), QStringLiteral("▼2.00%"));
    Record(cu04_).Last = 3000;
    EXPECT_EQ(Text(cu04_, 38), QStringLiteral("→"));
    Record(cu04_).PrevSettlement = 0;
    EXPECT_EQ(Text(cu04_, 37), QStringLiteral("--"));
    EXPECT_EQ(prices_.GetFieldText(cu04_, 9).Flag, 0);

    Record(apple_).Volume = 25;  // volumes of this market have a decimal
    EXPECT_EQ(Text(apple_, 10), QStringLiteral("2.5"));
    Record(apple_).PrevOpenInterest = 15;
    EXPECT_EQ(Text(apple_, 40), QStringLiteral("-1.5"));
    EXPECT_DOUBLE_EQ(prices_.GetFieldValue(apple_, FieldVolume), 2.5);
    EXPECT_EQ(Text(unknown_, 0), QStringLiteral("--"));
}

TEST_F(QuotePricesTest, FieldValues) {
    Record(cu04_) = SampleQuote();
    Record(cu04_).TurnoverBase1 = 1000000;
    EXPECT_DOUBLE_EQ(prices_.GetFieldValue(cu04_, FieldLast), 306);
    EXPECT_DOUBLE_EQ(prices_.GetFieldValue(cu04_, FieldChange), 6);
    EXPECT_DOUBLE_EQ(prices_.GetFieldValue(cu04_, FieldChangePercent), 2);
    EXPECT_DOUBLE_EQ(prices_.GetFieldValue(cu04_, FieldVolume), 12345678);
    EXPECT_DOUBLE_EQ(prices_.GetFieldValue(cu04_, 63), 1000000);
    EXPECT_DOUBLE_EQ(prices_.GetFieldValue(unknown_, FieldLast), 0);
}

TEST_F(QuotePricesTest, ARecordStaysWithItsCode) {
    const TQuoteRecord* record = prices_.GetQuoteRecord(cu03_);
    Record(cu03_).Last = 5;
    tables_.SetTable(EServerKind::Futures, MakeTable(9, {MakeCode(0, 1, QStringLiteral("al01")),
                                                         MakeCode(1, 1, QStringLiteral("cu03"))}));
    EXPECT_EQ(prices_.GetQuoteRecord(cu03_), record);
    EXPECT_EQ(prices_.GetRecordByIndex(1), record);
    EXPECT_EQ(prices_.GetQuoteRecord({1, QStringLiteral("al01")})->Last, 0);
    EXPECT_FALSE(prices_.GetQuoteRecord(cu04_));
}

TEST_F(QuotePricesTest, TitlesAndFixedTextsFromFiles) {
    prices_.LoadFieldFiles();
    EXPECT_EQ(prices_.GetFieldTitle(13), QStringLiteral("均  价"));
    EXPECT_EQ(prices_.GetFieldTitle(93), QString());
    EXPECT_EQ(prices_.GetFieldTitle(201), QStringLiteral("Unknown"));

    WriteFile(QStringLiteral("PriceTitleName.ini"), "0=Name\r\n13= Avg =\r\n999=x\r\nnonsense\r\n");
    WriteFile(QStringLiteral("PriceValue.ini"), "[1|cu03]\r\n58=fixed\r\n9=closed\r\nnote=x\r\n");
    prices_.LoadFieldFiles();
    EXPECT_EQ(prices_.GetFieldTitle(13), QStringLiteral(" Avg ="));
    EXPECT_EQ(prices_.GetFieldTitle(14), QString());
    EXPECT_EQ(Text(cu03_, 58), QStringLiteral("fixed"));
    EXPECT_EQ(Text(cu03_, 9), QStringLiteral("closed"));
    EXPECT_EQ(Text(cu03_, 0), codes_.GetCodeName(cu03_));
    EXPECT_EQ(Text(cu04_, 58), QStringLiteral("--"));

    WriteFile(QStringLiteral("PriceTitleName.xml"), "<Root><F14 value=\"Bid\"/></Root>");
    prices_.LoadFieldFiles();
    EXPECT_EQ(prices_.GetFieldTitle(14), QStringLiteral("Bid"));
}

TEST_F(QuotePricesTest, NarrowPlacesKeepTheLargestNumber) {
    TQuoteRecord record;
    EXPECT_TRUE(TQuotePrices::StoreField(record, FieldLastVolume, 70000));
    EXPECT_EQ(record.LastVolume, 65535);
    EXPECT_FALSE(TQuotePrices::StoreField(record, 195, 1));
    EXPECT_TRUE(TQuotePrices::StoreField(record, 194, 1));
    EXPECT_EQ(record.Ask[9].Price, 1);
}
