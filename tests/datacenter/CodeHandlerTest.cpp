#include "CodesFixture.h"

using namespace datacenter;

using CodeHandlerTest = TCodesTest;

TEST_F(CodeHandlerTest, AnswersForKnownAndUnknownCodes) {
    EXPECT_TRUE(codes_.IsValidCode(pear_));
    EXPECT_EQ(codes_.GetServerIndex(pear_), 20001);
    EXPECT_EQ(codes_.GetServerType(pear_), EServerKind::Spot);
    EXPECT_EQ(codes_.GetCodeKind(pear_), 2);
    EXPECT_EQ(codes_.GetPriceDecimals(pear_), 2);
    EXPECT_EQ(codes_.GetVolumeDecimals(pear_), 1);
    EXPECT_EQ(codes_.GetTradeCode(cu03_), QStringLiteral("CU03"));
    EXPECT_EQ(codes_.MakeCodeKey(cu03_, u'|'), QStringLiteral("1|cu03"));

    for (const TQuoteCode& code : {unknown_, TQuoteCode()}) {
        EXPECT_FALSE(codes_.IsValidCode(code));
        EXPECT_EQ(codes_.GetServerIndex(code), -1);
        EXPECT_EQ(codes_.GetCodeKind(code), -1);
        EXPECT_TRUE(codes_.GetCodeName(code).isEmpty());
        EXPECT_TRUE(codes_.MakeCodeKey(code, u'|').isEmpty());
        TProductTradeTime times;
        codes_.GetProductTradeTime(code, times);
        EXPECT_EQ(times.Timezone, 0);
    }
    tables_.SetTable(EServerKind::Spot, MakeTable(5, {}));
    EXPECT_FALSE(codes_.IsValidCode(pear_));
    EXPECT_EQ(codes_.GetPriceDecimals(pear_), 2) << "charts still show its prices";
}

TEST_F(CodeHandlerTest, MarketsAndSubMarkets) {
    EXPECT_EQ(codes_.GetMarketCount(), 3);
    EXPECT_EQ(codes_.GetEnabledMarketId(0), 1);
    EXPECT_EQ(codes_.GetEnabledMarketId(2), -1);
    EXPECT_FALSE(codes_.IsMarketUsed(3));
    EXPECT_EQ(codes_.GetMarketKind(82), 128);
    EXPECT_EQ(codes_.GetMarketCodes(1), (std::vector{cu03_, cu04_}));
    EXPECT_EQ(codes_.GetSubMarketIds(82), (std::vector{0, 2}));
    EXPECT_EQ(codes_.GetSubMarketName(82, 2), QStringLiteral("pears"));
    EXPECT_TRUE(codes_.IsMarketTableLoaded(1));
    EXPECT_FALSE(codes_.IsMarketTableLoaded(5));

    TProductTradeTime times;
    codes_.GetProductTradeTime(pear_, times);
    EXPECT_EQ(times.Sessions[0].Start, 600);
    EXPECT_TRUE(times.WeekendTrade);  // the sub-market doesn't set this, so the market's value counts
    EXPECT_EQ(codes_.ToLocalTime(pear_, TestMorning), TestMorning - 8 * 3600);
    EXPECT_EQ(codes_.ToPcTime(pear_, TestMorning - 8 * 3600), TestMorning);

    QString error;
    EXPECT_FALSE(markets_.SetDocument("<Markets><Market>", &error));
    EXPECT_FALSE(error.isEmpty());
    EXPECT_EQ(codes_.GetMarketCount(), 3);
}

TEST_F(CodeHandlerTest, UsersOwnNames) {
    WriteFile(QStringLiteral("User/CodeNames.ini"), "[Names]\r\n1|cu03=mine\r\nwrong=x\r\n");
    codes_.LoadCodeNames();
    EXPECT_EQ(codes_.GetCodeName(cu03_), QStringLiteral("mine"));
    EXPECT_EQ(codes_.GetCodeName(cu04_), QStringLiteral("名cu04"));
}

TEST_F(CodeHandlerTest, DamagedTablesChangeNothing) {
    const QByteArray good = MakeTable(5, {MakeCode(1, 1, QStringLiteral("al01"))});
    for (const QByteArray& bad : {good.chopped(1), good + 'x', good.left(5), QByteArray(),
                                  MakeTable(5, {MakeCode(8800, 1, QStringLiteral("al01"))})}) {
        const TCodeTables::TLoadResult result = tables_.SetTable(EServerKind::Futures, bad);
        EXPECT_FALSE(result.Ok);
        EXPECT_FALSE(result.Error.isEmpty());
    }
    EXPECT_TRUE(codes_.IsValidCode(cu03_));
    EXPECT_EQ(tables_.GetStamp(EServerKind::Futures), 3u);
}

TEST_F(CodeHandlerTest, UsersSpreadsStayWhenATableIsLoaded) {
    const TQuoteCode spread{ArbitrageMarket, QStringLiteral("TL12")};
    const TCodeFileRecord item = MakeCode(8800, ArbitrageMarket, spread.Code);
    codes_.SetArbitrageCodes({item, MakeCode(10000, ArbitrageMarket, QStringLiteral("TLXX"))});
    codes_.AddArbitrageCodes({MakeCode(8801, ArbitrageMarket, spread.Code, 3)});
    EXPECT_EQ(codes_.GetMarketCodeCount(ArbitrageMarket), 2);
    EXPECT_EQ(codes_.GetPriceDecimals(spread), 0);  // of two records with the same code, the first one counts
    tables_.SetTable(EServerKind::Futures, MakeTable(5, {}));
    EXPECT_FALSE(codes_.IsValidCode(cu03_));
    EXPECT_EQ(codes_.GetServerIndex(spread), 8800);
    EXPECT_FALSE(tables_.FindServerCode(EServerKind::Futures, 8800));
}
