#include "pages/DealRow.h"

#include "datacenter/CodesFixture.h"
#include "datacenter/LiveRecords.h"

using namespace pages;
using datacenter::TTickRecord;

namespace {

const TDealWords Words{QStringLiteral("空"), QStringLiteral("多"), QStringLiteral("双"),
                       QStringLiteral("开"), QStringLiteral("平"), QStringLiteral("换")};

TTickRecord Tick(quint32 volume, qint32 interest, qint32 price, int aboveBid = 1, int belowAsk = 1) {
    TTickRecord tick;
    tick.Time = datacenter::TestMorning;
    tick.Volume = volume;
    tick.OpenInterest = interest;
    tick.Last = price;
    tick.BidOffset = static_cast<qint16>(aboveBid);
    tick.AskOffset = static_cast<qint16>(belowAsk);
    tick.BidVolume = aboveBid == price ? 0 : 7;
    return tick;
}

class DealRowTest : public datacenter::TCodesTest {};

}  // namespace

TEST_F(DealRowTest, NatureAndPartsOfATrade) {
    const struct {
        quint32 Volume;
        qint32 Change;
        int AboveBid, BelowAsk;
        const char* Nature;
        quint32 Opening, Closing;
    } cases[] = {
        {10, 4, 0, 2, "空开", 7, 3},  {10, -4, 2, 0, "多平", 3, 7}, {10, 0, 1, 1, "双换", 5, 5},
        {6, 6, 2, 0, "双开", 6, 0},   {6, -6, 2, 0, "双平", 0, 6},  {10, 12, 2, 0, "多开", 5, 5},
        {5, 0, 0, 1, "空换", 3, 2},    // the parts add up to an odd volume
        {4, 1, 100, 1, "空开", 2, 2},  // without a bid, its distance is the whole price
    };
    const TDealTexts texts(codes_, cu03_, Words);
    for (const auto& item : cases) {
        TDealReader reader(cu03_.Market);
        reader.Start(50, 200);
        const auto deal =
            reader.Take(Tick(50 + item.Volume, 200 + item.Change, 100, item.AboveBid, item.BelowAsk));
        ASSERT_TRUE(deal);
        EXPECT_EQ(texts.Get(*deal, DealNature).Text.toStdString(), item.Nature);
        EXPECT_EQ(deal->Opening, item.Opening) << item.Nature;
        EXPECT_EQ(deal->Closing, item.Closing) << item.Nature;
    }
}

// At a price limit, there is no ask or no bid. Such prices are too far away for the offsets in a tick.
TEST_F(DealRowTest, WordAndArrowNameTheSameSide) {
    const struct {
        qint32 Bid, Ask;
        int Side;
        const char *Word, *Arrow;
    } cases[] = {{70000, 70010, 0, "空换", "↓"}, {69990, 70000, 1, "多换", "↑"},
                 {69990, 70010, 2, "双换", "→"}, {70000, 0, 0, "空换", "↓"},
                 {0, 70000, 1, "多换", "↑"},     {69990, 0, 1, "多换", "↑"},
                 {0, 70010, 0, "空换", "↓"}};
    const TDealTexts texts(codes_, cu03_, Words);
    for (const auto& one : cases) {
        datacenter::TQuoteRecord quote;
        quote.Last = 70000;
        quote.Volume = 5;
        quote.Bid[0] = {one.Bid, one.Bid ? 3U : 0U};
        quote.Ask[0] = {one.Ask, one.Ask ? 3U : 0U};
        const TDeal deal = *TDealReader().Take(datacenter::TickOf(quote));
        EXPECT_EQ(SideOf(deal), one.Side) << one.Bid << " " << one.Ask;
        EXPECT_EQ(texts.Get(deal, DealNature).Text.toStdString(), one.Word);
        EXPECT_EQ(texts.Get(deal, DealArrow).Text.toStdString(), one.Arrow);
    }
}

TEST_F(DealRowTest, ASpreadMayCostNothing) {
    const TDeal deal = *TDealReader(datacenter::ArbitrageMarket).Take(Tick(5, 0, 0, 0, 0));
    const TDealTexts texts(codes_, pear_, Words);
    for (const int field : {DealPrice, DealBid, DealAsk})
        EXPECT_EQ(texts.Get(deal, field).Text, QStringLiteral("0.00"));
}

TEST_F(DealRowTest, OnlyARiseOfTheVolumeIsATrade) {
    TDealReader reader(82);
    EXPECT_FALSE(reader.Take(Tick(0, 10, 100)));  // the header of the day
    EXPECT_EQ(reader.Take(Tick(5, 12, 100))->InterestChange, 2);
    EXPECT_FALSE(reader.Take(Tick(5, 20, 101)));
    EXPECT_EQ(reader.Take(Tick(8, 21, 102))->InterestChange, 1);
    EXPECT_FALSE(reader.Take(Tick(6, 21, 102)));  // arrived late
    EXPECT_EQ(reader.Take(Tick(9, 21, 102))->Volume, 1u);
}

TEST_F(DealRowTest, TextsAndColours) {
    TDealTexts texts(codes_, pear_, Words);  // two decimals, zone 0, one volume decimal
    texts.SetPrevSettlement(100);
    TDealReader reader(82);
    const TDeal deal = *reader.Take(Tick(15, 0, 101, 101, 0));
    EXPECT_EQ(texts.Get(deal, DealPrice).Text, QStringLiteral("1.01"));
    EXPECT_EQ(texts.Get(deal, DealPrice).Color, 1);
    EXPECT_EQ(texts.Get(deal, DealBid).Text, QStringLiteral("--"));
    EXPECT_EQ(texts.Get(deal, DealVolume).Text, QStringLiteral("1.5"));
    EXPECT_EQ(texts.Get(deal, DealTime).Text, QStringLiteral("18:15:00"));
}
