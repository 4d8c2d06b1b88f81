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
    pages::TBoardValues Values(const datacenter::TQuoteCode& code, EPeriodKind kind, const TKLineBar& bar,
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
    using EInk = pages::TBoardValue::EInk;
    const pages::TBoardValues values = Values(Code, EPeriodKind::Day, bar, scaled(3500));
    EXPECT_EQ(values["Time"].Text.left(10), "2024-03-05");
    EXPECT_EQ(values["Open"].Ink, EInk::Up);  // equal to the previous close
    EXPECT_EQ(values["Low"].Ink, EInk::Down);
    EXPECT_EQ(values["ZD"].Text, foundation::FixedText(-35, decimals));
    EXPECT_EQ(values["ZDF"].Text, "-1.00%");
    EXPECT_EQ(values["ZD1"].Text, "--");  // without a base value
    EXPECT_EQ(values["ZDF1"].Text, "--");
    EXPECT_EQ(values["Hsl"].Text, "25.00%");
    EXPECT_EQ(values["AcceptMoney"].Text, "35万");
    EXPECT_EQ(values.contains("UnUsed"), Code.Market < 4);
    EXPECT_FALSE(Values(Code, EPeriodKind::MinuteBars, bar, scaled(3500)).contains("UnUsed"));
    EXPECT_TRUE(Values({1, QStringLiteral("none")}, EPeriodKind::Day, bar, 0).isEmpty());
}

TEST_F(ValueBoardTest, AmountsHaveTheDecimalsOfVolumes) {
    datacenter::TProductTradeTime times;
    times.AcceptDot = 2;
    times.Sessions[0] = {5, 1435};
    Exchange.setTradeTime(OtherCode.Market, times);
    Connect(datacenter::TestMorning);
    for (const auto& [amount, text] : {std::pair(3407260, "34072.60"), {-35, "3500.00"}})
        EXPECT_EQ(Values(OtherCode, EPeriodKind::Day, {.Amount = amount}, 0)["AcceptMoney"].Text, text);
}

/// Gives the tests access to the rows that a board finds.
class TRowsBoard : public pages::TBoardWindow {
public:
    using TBoardWindow::ERanges;
    using TBoardWindow::TBoardWindow;
    using TBoardWindow::Values;

    QString RowsOf(const QDomElement& items, const datacenter::TCodeHandler& codes, quint16 market,
                   ERanges ranges) {
        TakeRows(FindItem(items, codes, {market, QStringLiteral("1")}, ranges));
        QString captions;
        for (const TRow& row : Rows)
            captions += row.Caption;
        return captions;
    }

private:
    void FitRows() override {}
};

TEST_F(ValueBoardTest, TheNearestDescriptionCounts) {
    // The kind of an unknown code is -1.
    const QDomElement items = Settings(QStringLiteral(
        "<kline><Item xmlns='Default'><R Name='a'/></Item><Item xmlns='10:20'><R Name='b'/></Item>"
        "<Item xmlns='30:40'><R Name='c'/></Item><Item xmlns='5-*'><R Name='d'/></Item>"
        "<Item xmlns='6-*'><R Name='f'/></Item><Item xmlns='5--1'><R Name='e'/></Item></kline>"));
    using ERanges = TRowsBoard::ERanges;
    const std::tuple<quint16, ERanges, QString> cases[] = {
        {5, ERanges::All, "e"},  {6, ERanges::All, "f"},    {12, ERanges::First, "b"},
        {35, ERanges::All, "c"}, {35, ERanges::First, "a"}, {25, ERanges::All, "a"}};
    QWidget page;
    TRowsBoard board(&page);
    for (const auto& [market, ranges, rows] : cases)
        EXPECT_EQ(board.RowsOf(items, Market.Services().Codes, market, ranges), rows) << market;
    board.Values.insert(QStringLiteral("Open"), {QStringLiteral("1")});
    EXPECT_EQ(board.RowsOf({}, Market.Services().Codes, 5, ERanges::All), QString());
    EXPECT_TRUE(board.Values.isEmpty()) << "of the code before";
}
