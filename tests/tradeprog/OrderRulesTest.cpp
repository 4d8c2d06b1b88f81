#include <gtest/gtest.h>

#include "tradeprog/core/Settings.h"
#include "tradeprog/order/ClientOrders.h"
#include "tradeprog/order/OrderDraft.h"
#include "tradeprog/order/PriceFollower.h"

namespace tradeprog {
namespace {

const TCodeTable& Codes() {
    static const TCodeTable codes(QStringLiteral(
        "查询成功|t|0;RB05;螺纹;3740;3060;1;钢材|1;cu03;铜;0;0;x;|junk||2;LW07;;5.5;4.5;2;果"));
    return codes;
}

TEST(TradingDayTest, BeginsAtTheCheckPoint) {
    const auto day = [](int date, int hour, int minute) {  // 4 January 2027 is a Monday
        return GetTradingDay({QDate(2027, 1, date), QTime(hour, minute)}, 1730)
            .toString(QStringLiteral("MMdd"));
    };
    EXPECT_EQ(day(4, 9, 0), QStringLiteral("0101"));
    EXPECT_EQ(day(4, 17, 17), QStringLiteral("0101"));
    EXPECT_EQ(day(4, 17, 18), QStringLiteral("0104"));
    EXPECT_EQ(day(9, 20, 0), QStringLiteral("0108"));
}

TEST(OrderDraftTest, ListsTheExchangesProductsFirst) {
    EXPECT_EQ(Codes().Listed().join(u' '), QStringLiteral("RB05 LW07 cu03"));
    EXPECT_EQ(Codes().Find(QStringLiteral("lw07"))->Name, QStringLiteral("LW07"));
}

TEST(OrderDraftTest, RefusesWhatMustNotGoOut) {
    const TOrderDraft good{QStringLiteral("rb05"), EBuySell::Sell, EOpenClose::CloseToday,
                           QStringLiteral("3500"), QStringLiteral("5")};
    using EKind = TOrderProblem::EKind;
    struct TCase {
        std::function<void(TOrderDraft&)> Change;
        const char* Problem;
        EKind Kind = EKind::Mistaken;
    };
    for (const TCase& test : {
             TCase{[](TOrderDraft&) {}, ""},
             {[](TOrderDraft& order) { order.Code = QStringLiteral("rb06"); }, "合约[rb06]不存在"},
             {[](TOrderDraft& order) { order.Side = EBuySell::None; }, "买卖方向没有指定"},
             {[](TOrderDraft& order) { order.OpenClose = EOpenClose::None; }, "订货转让方向没有指定"},
             {[](TOrderDraft& order) { order.Quantity = QStringLiteral("0"); }, "数量没有指定"},
             {[](TOrderDraft& order) { order.Quantity = QStringLiteral("99999999"); },
              "数量过大，最多9999999"},
             {[](TOrderDraft& order) { order.Price = QString(); }, "价格没有指定"},
             {[](TOrderDraft& order) { order.Price = QStringLiteral("0.0"); }, "价格不能为0"},
             {[](TOrderDraft& order) { order.Price = QStringLiteral("3741"); }, "价格超出涨跌停板",
              EKind::OutsideLimits},
             {[](TOrderDraft& order) { order.Price = QStringLiteral("3059.5"); }, "价格超出涨跌停板",
              EKind::OutsideLimits},
             {[](TOrderDraft& order) { order.PositionNo = QStringLiteral("7"); }, "无可转让数量",
              EKind::Hopeless},
             {[](TOrderDraft& order) { order.PositionNo = QStringLiteral("7"), order.Closable = 4; },
              "可转让数量不足"},
         }) {
        TOrderDraft order = good;
        test.Change(order);
        const auto problem = CheckOrder(order, Codes(), {});
        EXPECT_EQ(problem ? problem->Text : QString(), QString::fromUtf8(test.Problem));
        EXPECT_EQ(problem ? problem->Kind : EKind::Mistaken, test.Kind) << test.Problem;
    }

    TOrderDraft order = good;
    order.Code = QStringLiteral("cu03");
    order.Price = QStringLiteral("0.00001");
    ASSERT_FALSE(CheckOrder(order, Codes(), {}));
    EXPECT_EQ(order.Price, QStringLiteral("0.00001"));
    order = good;
    order.Price = QStringLiteral("3500.");
    order.Quantity = QStringLiteral("05");
    ASSERT_FALSE(CheckOrder(order, Codes(), {}));
    EXPECT_EQ(OrderLine(order, QStringLiteral("u"), QStringLiteral("p")),
              QStringLiteral("1|RB05|5|3500|2|4||u|p|0|"));
    EXPECT_TRUE(OrderConfirmText(order).contains(QStringLiteral("转今订")));
    order.PositionNo = QStringLiteral("77");
    order.OpenClose = EOpenClose::Close;
    EXPECT_EQ(OrderLine(order, QStringLiteral("u"), QStringLiteral("p")),
              QStringLiteral("1|RB05|5|3500|2|2||u|p|0||1|77|"));
}

TEST(OrderDraftTest, TheQuotesLimitsHold) {
    const auto problemAt = [](const char* price, const TClientQuotes& quotes) {
        TOrderDraft order{QStringLiteral("RB05"), EBuySell::Buy, EOpenClose::Open, QString::fromLatin1(price),
                          QStringLiteral("1")};
        const auto problem = CheckOrder(order, Codes(), quotes);
        return problem ? problem->Text : QString();
    };
    TClientQuotes quotes;
    // Without limits, so those of the code table count.
    quotes.Take(TClientQuote(QStringLiteral("RB05,,,4000")));
    EXPECT_EQ(problemAt("3700", quotes), QString());
    QStringList quote(19);
    quote[0] = QStringLiteral("RB05");
    quote[TClientQuote::LimitUp] = QStringLiteral("4400");
    quote[TClientQuote::LimitDown] = QStringLiteral("3800");
    quotes.Take(TClientQuote(quote.join(u',')));
    EXPECT_EQ(problemAt("4300", quotes), QString());
    EXPECT_EQ(problemAt("3700", quotes), QStringLiteral("价格超出涨跌停板"));
}

TEST(ClientQuoteTest, KnowsNoNumberThatNoMarketHas) {
    for (const char* volume : {"9e301", "-9e301", "inf", "nan", "x", ""})
        EXPECT_EQ(TClientQuote(QStringLiteral("RB05,,,,,%1").arg(QString::fromLatin1(volume)))
                      .Count(TClientQuote::BidVolume1),
                  0)
            << volume;
}

/// The texts of the price box after each step, with "*" while it follows the market's price.
TEST(PriceFollowerTest, KnowsWhosePriceItIs) {
    const struct {
        const char *Steps, *Shown;
    } tests[] = {
        // A typed price stays. Space replaces it with the market's price, and a second Space makes the box
        // follow the market.
        {"enter type:50 market:101 space market:103 space space market:105", "0 50 50 101 101 103 103* 105*"},
        {"auto market:101 market:102 type:7 market:103", "0 101* 102* 7 7"},
        {"auto market:101 space market:102", "0 101* 101 101"},
        // If the quotes are lost, a price that only followed the market is removed.
        {"auto market:101 market: market:102", "0 101* 0 102*"},
        {"auto market:101 leave market: market:102", "0 101* 101 101 101"},
        {"enter type:90 space market:101 market:102", "0 90 0 101 101"},
        {"next enter market:101 market:102", "0 0 101 101"},
        {"next type:9 market:101", "0 9 9"},
    };
    for (const auto& test : tests) {
        TPriceFollower follower;
        QString text = QStringLiteral("0"), market;
        bool hasFocus = true;
        QStringList shown;
        for (const QString& step : QString::fromLatin1(test.Steps).split(u' ')) {
            const QString value = step.section(u':', 1);
            if (step == u"enter" || step == u"auto") follower.Enter(step == u"auto");
            if (step == u"leave") hasFocus = false;
            if (step == u"next") follower.TakeNext();
            if (step == u"space") text = follower.Toggle(text, market);
            if (step.startsWith(u"market")) market = value;
            if (step.startsWith(u"type")) follower.SetByUser(), text = value;
            text = follower.Update(text, market, hasFocus);
            shown.append(text + (follower.IsFollowing() ? QStringLiteral("*") : QString()));
        }
        EXPECT_EQ(shown.join(u' '), QString::fromLatin1(test.Shown)) << test.Steps;
    }
}

/// An order for 5 lots, with the state, the dealt and the cancelled quantity after some reports.
TEST(ClientOrdersTest, FollowReports) {
    const QString fill = QStringLiteral("委托号:12, [成交回报]a,b,c,价格:100,手数:%1&x"),
                  cancel = QStringLiteral("委托号:12, [撤单成功]撤单手数:%1&x"),
                  accepted = QStringLiteral("委托号:12, [下单成功]主场单号:34&x");
    struct TCase {
        QStringList Reports;
        const char* Row;
    };
    for (const TCase& test : {
             TCase{{accepted}, "已报 0 0"},
             TCase{{fill.arg(QStringLiteral("9223372036854775807"))}, "未报 0 0"},  // a damaged report
             {{accepted, fill.arg(2)}, "部成 2 0"},
             {{fill.arg(2), accepted}, "部成 2 0"},
             {{fill.arg(2), fill.arg(3)}, "已成 5 0"},
             {{fill.arg(QStringLiteral("5.00"))}, "已成 5 0"},
             {{fill.arg(2), cancel.arg(3)}, "已撤 2 3"},
             {{fill.arg(1), cancel.arg(2)}, "部撤 1 2"},
             {{QStringLiteral("委托号:12, [撤单废单]:已成交&x"), fill.arg(5)}, "已成 5 0"},
             {{QStringLiteral("委托号:12, [下单废单]:资金不足&x"), fill.arg(5)}, "废单 0 0"},
             // Perhaps the same report twice, so the list is loaded again.
             {{fill.arg(2), fill.arg(2)}, "部成 2 0"},
             {{fill.arg(3), fill.arg(4)}, "部成 3 0"},  // more than the order's quantity
             {{QStringLiteral("委托号:13, [成交回报]a,b,c,价格:100,手数:2&x"), QStringLiteral("别的")},
              "未报 0 0"},
         }) {
        TClientOrders orders;
        orders.AddPlaced({QStringLiteral("RB05"), EBuySell::Buy, EOpenClose::Open, QStringLiteral("3500"),
                          QStringLiteral("5")},
                         QStringLiteral("12"), QTime(10, 0));
        for (const QString& text : test.Reports)
            if (const auto report = ParseOrderReport(text)) orders.ApplyReport(*report);
        EXPECT_EQ(QStringList({orders.State(0), orders.Cell(0, QStringLiteral("成交数量")),
                               orders.Cell(0, QStringLiteral("撤单数量"))})
                      .join(u' '),
                  QString::fromUtf8(test.Row));
    }
}

TEST(ClientTableTest, ShowsEachValueUnderItsTitle) {
    const struct {
        const char *Own, *Titles, *Cells, *Shown;
    } tests[] = {
        {"a;b;c", "a;b;c;d", "1;2;3;4", "1;2;3"},
        {"a;b;c", "a;new;b;c", "1;2;3;4", "1;3;4"},
        {"a;b;c", "a;;b;c", "1;2;3;4", "1;3;4"},
        {"a;b;c", "a;c", "1;2", "1;-;2"},
        {"a;b;c", "c;a;b", "1;2;3", "2;3;1"},
        {"a;b;c", "a;B;c", "1;2;3", "1;2;3"},  // the same title in other words
        {"a;b;c", "a;B;C;d", "1;2;3;4", "1;2;3"},
        {"a;b;c", "a;new;B;c", "1;2;3;4", "1;-;4"},  // ambiguous, so the value is left out
        {"a;sum;b;sum", "a;sum;b;sum", "1;2;3;4", "1;2;3;4"},
        {"a;sum;b;sum", "a;sum;b", "1;2;3", "1;2;3;-"},
    };
    for (const auto& test : tests) {
        const auto text = [](const char* part) { return QString::fromLatin1(part); };
        const TClientTable table =
            ReadClientTable(QStringLiteral("成功|%1|%2").arg(text(test.Titles), text(test.Cells)));
        EXPECT_EQ(RowsUnder(text(test.Own).split(u';'), table).at(0).join(u';'), text(test.Shown))
            << test.Titles;
    }
}

TEST(ClientOrdersTest, StayAsShownUntilANewerList) {
    const TOrderDraft order{QStringLiteral("RB05"), EBuySell::Buy, EOpenClose::Open, QStringLiteral("3500"),
                            QStringLiteral("5")};
    const auto list = [](const QStringList& rows) {
        return ReadClientTable(QStringLiteral("成功|状态;委托号;委托数量|") + rows.join(u'|'));
    };
    const QString first = QStringLiteral("已报;11;5"), second = QStringLiteral("已报;12;5");
    const auto shown = [](const TClientOrders& orders) {
        QStringList rows;
        for (int row = 0; row < int(orders.Table().Rows.size()); ++row)
            rows.append(orders.OrderNo(row) + orders.State(row));
        return rows.join(u' ');
    };
    TClientOrders orders;
    orders.Load(list({first}), 0);
    const int asked = orders.GetChange();
    orders.AddPlaced(order, QStringLiteral("12"), {});
    orders.SetCancelled(QStringLiteral("11"));
    EXPECT_FALSE(orders.Load(list({first}), asked));  // the server sent this list before both changes
    EXPECT_EQ(shown(orders), QStringLiteral("12未报 11已撤"));
    EXPECT_TRUE(orders.Load(list({second, first}), orders.GetChange()));
    EXPECT_EQ(shown(orders), QStringLiteral("12已报 11已报"));
    orders.AddPlaced(order, QStringLiteral("12"), {});  // the answer arrives after a list that has the order
    EXPECT_EQ(shown(orders), QStringLiteral("12已报 11已报"));

    orders.Load(list({QStringLiteral("已成;0012;5")}), orders.GetChange());
    orders.AddPlaced(order, QStringLiteral("12"), {});
    EXPECT_EQ(shown(orders), QStringLiteral("0012已成"));
    orders.Load(list({QStringLiteral("已报;14;5.00")}), orders.GetChange());
    orders.ApplyReport(*ParseOrderReport(QStringLiteral("委托号:14, [成交回报]a,b,c,价格:100,手数:5&x")));
    EXPECT_EQ(shown(orders), QStringLiteral("14已成"));

    // A cancelled order stays in its place, so that the next one doesn't move under the mouse.
    const QString third = QStringLiteral("已报;13;5");
    orders.Load(list({third, second, first}), orders.GetChange());
    for (const char* cancelled : {"12", "11"})
        orders.SetCancelled(QLatin1String(cancelled));
    for (int times = 0; times < 2; ++times) {
        orders.Load(list({third}), orders.GetChange(), true);
        EXPECT_EQ(shown(orders), QStringLiteral("13已报 12已撤 11已撤"));
    }
    orders.Load(list({third}), orders.GetChange());
    EXPECT_EQ(shown(orders), QStringLiteral("13已报"));

    // A dealt order that the server has forgotten is yesterday's.
    orders.Load(list({third, QStringLiteral("已成;12;5")}), orders.GetChange(), true);
    orders.Load(list({third}), orders.GetChange(), true);
    EXPECT_EQ(shown(orders), QStringLiteral("13已报"));

    // Order numbers start again: the answer to today's order 12 arrives while yesterday's is still listed.
    const trading::TOrderIdentity yesterdays{QStringLiteral("12"), {}, QStringLiteral("rb05"), EBuySell::Buy,
                                             EOpenClose::Open,     5};
    orders = {};
    orders.AddPlaced(order, QStringLiteral("0012"), {});
    EXPECT_EQ(orders.StateOf(yesterdays), QStringLiteral("未报"));
    TOrderDraft other = order;
    other.Side = EBuySell::Sell;
    orders.AddPlaced(other, QStringLiteral("12"), {});
    EXPECT_EQ(orders.Table().Rows.size(), 1u);
    EXPECT_EQ(orders.StateOf(yesterdays), QString());
}

TEST(ClientOrdersTest, CountDealsAfterTheCancelWasTaken) {
    TClientOrders orders;
    orders.AddPlaced({QStringLiteral("RB05"), EBuySell::Buy, EOpenClose::Open, QStringLiteral("3500"),
                      QStringLiteral("5")},
                     QStringLiteral("12"), QTime(10, 0));
    orders.SetCancelled(QStringLiteral("12"));
    EXPECT_EQ(orders.State(0), QStringLiteral("已撤"));
    orders.ApplyReport(*ParseOrderReport(QStringLiteral("委托号:12, [成交回报]a,b,c,价格:100,手数:2&x")));
    orders.ApplyReport(*ParseOrderReport(QStringLiteral("委托号:12, [撤单成功]撤单手数:3&x")));
    EXPECT_EQ(orders.Cell(0, QStringLiteral("成交数量")), QStringLiteral("2"));
    EXPECT_EQ(orders.Cell(0, QStringLiteral("撤单数量")), QStringLiteral("3"));
}

}  // namespace
}  // namespace tradeprog
