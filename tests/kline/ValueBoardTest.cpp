#include "kline/board/ValueBoard.h"

#include "foundation/Texts.h"
#include "support/ExchangeTest.h"

using namespace kline;
using datacenter::EPeriodKind;
using datacenter::TKLineBar;

namespace {

QDomElement Settings(const QString& text) {
    QDomDocument document;
    document.setContent(text);
    return document.documentElement();
}

class ValueBoardTest : public TExchangeTest {
protected:
    TBoardValues Values(const datacenter::TQuoteCode& code, EPeriodKind kind, const TKLineBar& bar,
                        double previous, double basis = 0) {
        return MakeBoardValues(Market.Services(), code, kind, bar, previous, basis);
    }
};

}  // namespace

TEST_F(ValueBoardTest, FiguresOfABar) {
    Connect(datacenter::TestMorning);
    const int decimals = Market.Services().Codes.GetPriceDecimals(Code);
    const auto scaled = [&](double price) {
        return qint32(std::lrint(price * foundation::PowerOf10(decimals)));
    };
    const TKLineBar bar{.Time = 3918585600,
                        .Open = scaled(3500),
                        .High = scaled(3510),
                        .Low = scaled(3490),
                        .Close = scaled(3465),
                        .OpenInterest = 4000,
                        .Volume = 1000,
                        .Amount = -35,
                        .Settlement = scaled(3480)};
    const TBoardValues values = Values(Code, EPeriodKind::Day, bar, 3500);
    EXPECT_EQ(values["Time"].Text.left(10), "2024-03-05");
    EXPECT_EQ(values["Open"].Kind, TBoardValue::Up);  // as high as the close before
    EXPECT_EQ(values["Low"].Kind, TBoardValue::Down);
    EXPECT_EQ(values["ZD"].Text, foundation::FixedText(-35, decimals));
    EXPECT_EQ(values["ZDF"].Text, "-1.00%");
    EXPECT_EQ(values["ZDF1"].Text, "100.00%");  // without a basis
    EXPECT_EQ(values["Hsl"].Text, "0.25%");
    EXPECT_EQ(values["AcceptMoney"].Text, "35万");
    EXPECT_EQ(values.contains("UnUsed"), Code.Market < 4);
    EXPECT_FALSE(Values(Code, EPeriodKind::MinuteBars, bar, 3500).contains("UnUsed"));
    EXPECT_TRUE(Values({1, QStringLiteral("none")}, EPeriodKind::Day, bar, 3500).isEmpty());
}

TEST(BoardRowsTest, TheNearestDescriptionCounts) {
    const QDomElement settings = Settings(
        QStringLiteral("<Settings><KBoard><kline>"
                       "<Item xmlns='Default'><R Name='a' Value='Open'/></Item><Item xmlns='10:20'><R "
                       "Name='b' Value='Low'/></Item>"
                       "<Item xmlns='30:40'><R Name='c' Value='High'/></Item><Item xmlns='5-*'><R Name='d' "
                       "Value='ZD'/></Item>"
                       "<Item xmlns='5-2'><R Name='e' Value='Time'/></Item></kline></KBoard></Settings>"));
    const std::tuple<int, int, QString> cases[] = {{5, 2, "e"}, {5, 3, "d"}, {35, 1, "c"}, {25, 1, "a"}};
    for (const auto& [market, kind, caption] : cases) {
        const std::vector<TBoardRow> rows = FindBoardRows(settings, QStringLiteral("kline"), market, kind);
        ASSERT_EQ(rows.size(), 1u);
        EXPECT_EQ(rows[0].Caption, caption);
    }
    EXPECT_TRUE(FindBoardRows(settings, QStringLiteral("other"), 5, 2).empty());
}
