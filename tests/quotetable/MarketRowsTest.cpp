#include "quotetable/model/MarketRows.h"

#include "quotetable/model/Categories.h"
#include "quotetable/model/SortRows.h"
#include "quotetable/ModelFixture.h"

namespace quotetable {
namespace {

class MarketRowsTest : public TQuoteTableTest {
protected:
    MarketRowsTest() {
        LoadCodes({{1, "A"}, {1, "B"}, {1, "C"}, {1, "D"}, {1, "X", {}, 3}, {1, "Y", {}, 3}});
        sector_.SubMarkets = {{1, 3}};
        sector_.SubMarketCodes = {{Code(1, "X").Code, 3}, {Code(1, "Y").Code, 3}};
        sector_.Codes = {Code(1, "A"), Code(5, "hidden"), Code(1, "B")};
    }
    std::string Rows() const { return Texts(BuildMarketRows(sector_, data_).Codes); }

    const TDataFacade data_{Services()};
    TMarketInfo sector_;
};

TEST_F(MarketRowsTest, EditsASectorAroundCodesThatAreNotShown) {
    EXPECT_EQ(Rows(), "X Y A B");
    EXPECT_TRUE(InsertSectorCodes(sector_, {Code(1, "D"), Code(1, "X"), Code(1, "C")}, Code(1, "B")));
    EXPECT_EQ(Rows(), "X Y A C D B") << "a block stands last first, without codes that are shown already";
    EXPECT_TRUE(sector_.Modified);
    EXPECT_TRUE(DeleteSectorCode(sector_, Code(1, "C")));
    EXPECT_TRUE(InsertSectorCodes(sector_, {Code(1, "C")}, Code(1, "Y")));
    EXPECT_EQ(Rows(), "X Y C A D B") << "in front of whole sub-markets is in front of all own codes";
    EXPECT_TRUE(SwapSectorCodes(sector_, Code(1, "A"), Code(1, "D")));
    EXPECT_TRUE(
        ImportSectorCodes(sector_, {Code(1, "A"), {{1, QStringLiteral("Z")}, 3}, Code(1, "E")}, false));
    EXPECT_EQ(Texts(sector_.Codes), "C D hidden A B E");
    EXPECT_TRUE(ClearSector(sector_, data_));
    EXPECT_EQ(Rows(), "");
    sector_.Id = 1;
    EXPECT_FALSE(InsertSectorCodes(sector_, {Code(1, "A")}, {}));
}

TEST_F(MarketRowsTest, CodesOfAWholeSubMarketBecomeSingleOnes) {
    // Otherwise the deleted code would come back with the next code table.
    TMarketInfo ordered = sector_;
    EXPECT_TRUE(DeleteSectorCode(sector_, Code(1, "X")));
    RefreshMarketCodes(sector_, data_);
    EXPECT_EQ(Rows(), "Y A B");
    sector_ = ordered;
    EXPECT_TRUE(StoreSectorOrder(sector_, {Code(1, "B"), Code(1, "X"), Code(1, "A"), Code(1, "Y")}));
    RefreshMarketCodes(sector_, data_);
    EXPECT_EQ(Rows(), "B X A Y");
}

TEST_F(MarketRowsTest, ShowsTheChosenSubMarketsOfAMarket) {
    TMarketInfo market;
    market.Id = 1;
    RefreshMarketCodes(market, data_);
    market.SubMarketFlags.set(3);
    EXPECT_EQ(Texts(BuildMarketRows(market, data_).Codes), "X Y");
}

TEST_F(MarketRowsTest, OpensAndMovesCategories) {
    TMarketInfo market;
    market.Id = 1;
    RefreshMarketCodes(market, data_);
    ASSERT_TRUE(BuildSubMarketCategories(market, data_));
    TMarketTypeInfo& types = market.Types;
    types.Grouped = true;
    types.SubMarketCodes = {Code(1, "A")};
    types.RootMarkets[1].Expanded = true;
    const TMarketRows rows = BuildMarketRows(market, data_);
    EXPECT_EQ(Texts(rows.Codes), "A A X Y");
    ASSERT_EQ(rows.Nodes.size(), 2u);
    EXPECT_EQ(rows.Nodes[0].Row, 1) << "behind the codes of whole sub-markets";
    EXPECT_EQ(rows.Nodes[1].Row, 2);

    EXPECT_TRUE(SwapRootMarketCodes(types, Code(1, "A"), Code(1, "X")));
    EXPECT_EQ(Texts(types.Codes), "X Y A B C D");
    EXPECT_EQ(types.RootMarkets[1].First, 2);
    EXPECT_TRUE(SwapRootMarketCodes(types, Code(1, "B"), Code(1, "A")))
        << "the other code heads the category now";
    EXPECT_FALSE(SwapRootMarketCodes(types, Code(1, "X"), Code(1, "C"))) << "a head stays in its category";
    EXPECT_EQ(Texts(types.Codes), "X Y B A C D");

    LoadCodes({{1, "D"}, {1, "Y", {}, 3}});
    EXPECT_FALSE(VerifyCategories(types, data_));
    EXPECT_EQ(Texts(types.Codes), "X Y B A C D") << "codes that a table lacks may return";
    EXPECT_EQ(Texts(BuildMarketRows(market, data_).Codes), "Y D");
}

TEST_F(MarketRowsTest, SortsByValueAndText) {
    Quote(1, "A").Last = 950;
    Quote(1, "B").Last = 1020;
    Quote(1, "C").Bid[5].Price = 950;
    Quote(1, "D").Bid[5].Price = 1020;
    Quote(1, "A").Bid[0].Price = 950;
    Quote(1, "B").Bid[0].Price = 1020;
    constexpr int bid6 = 176, bidAndAsk = 49;
    const auto sorted = [this](int column, ESortDirection direction) {
        TPriceCodes rows{Code(1, "A"), Code(1, "B"), Code(1, "C"), Code(1, "D")};
        SortRowsByColumn(rows, column, direction, data_);
        return Texts(rows);
    };
    EXPECT_EQ(sorted(9, ESortDirection::Descending), "B A C D");
    EXPECT_EQ(sorted(9, ESortDirection::Ascending), "A B C D") << "what has no price stays last";
    EXPECT_EQ(sorted(bid6, ESortDirection::Ascending), "C D A B");
    EXPECT_EQ(sorted(bidAndAsk, ESortDirection::Descending), "B A C D")
        << "10.20-0.00 is more than 9.50-0.00";
    EXPECT_EQ(sorted(0, ESortDirection::Descending), "D C B A");
    WriteFile("PriceValue.ini", QStringLiteral("[1|A]\n81=9.5\n[1|B]\n81=10.2%\n[1|D]\n81=新\n"));
    Services().Prices.LoadFieldFiles();
    EXPECT_EQ(sorted(81, ESortDirection::Descending), "B A D C") << "numbers from a file";
}

}  // namespace
}  // namespace quotetable
