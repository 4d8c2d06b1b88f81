#include "trading/CounterHub.h"
#include "trading/OrderList.h"

using namespace trading;
using EReport = TOrderList::EReport;

namespace {

const QString Titles =
    QStringLiteral("状态;委托号;帐户;合约;开平;买卖;价格;数量;成交数量;撤单数量;时间;主场;备注");

const QString Account = QStringLiteral("0012");

bool Load(TOrderList& list, ECounterType type, const QString& rows, qint64 askedAt = 100) {
    return list.Replace(type, Account, ParseAnswerTable(QStringLiteral("成功|%1|%2").arg(Titles, rows)),
                        askedAt, askedAt + 100);
}

TOrderList MakeList(ECounterType type, const QString& row) {
    TOrderList list;
    Load(list, type, row);
    return list;
}

EReport Apply(TOrderList& list, ECounterType type, const QString& line, qint64 time = 3000) {
    EReport last = EReport::NoOrder;
    for (const TOrderReport& report : ParseOrderReports(type, line))
        last = list.ApplyReport(report, time);
    return last;
}

QString State(const TOrderList& list) {
    return list.Rows()[0].Cell(TOrderList::State) + list.Rows()[0].Cell(TOrderList::Dealt);
}

const QString WordRow = QStringLiteral("已报;7;0012;CU03;开仓;买入;100;5;0;0;1;-;-");
const QString Deal = QStringLiteral("1WTH:7,[成交回报],CU03,买入,开仓,CJJG:99.5,CJSL:%1,KHH:u1,|");

}  // namespace

TEST(OrderListTest, NumbersOfTheFirstCounterBecomeWordsAndItsReportsAreTotals) {
    TOrderList list = MakeList(ECounterType::One, QStringLiteral("a;7;0012;CU03;1;2;100;5;0;0;1;-;-;0;0;0"));
    EXPECT_EQ(list.Rows()[0].Cells.mid(0, 6).join(u' '), QStringLiteral("已报 7 0012 CU03 开仓 卖出"));
    const QString report = QStringLiteral("100000%1|%2|u1|CU03|1|2|100|5|%3|0|093001|||99.5|");
    Apply(list, ECounterType::One, report.arg(QChar(u'p')).arg(7).arg(2));
    EXPECT_EQ(State(list), QStringLiteral("部成2"));
    EXPECT_EQ(Apply(list, ECounterType::One, report.arg(QChar(u'c')).arg(8).arg(5)), EReport::NoOrder);
    Apply(list, ECounterType::One, report.arg(QChar(u'c')).arg(7).arg(5));
    Apply(list, ECounterType::One, report.arg(QChar(u'a')).arg(7).arg(0));  // late
    EXPECT_EQ(State(list), QStringLiteral("已成5"));
    EXPECT_EQ(list.Rows()[0].Cell(TOrderList::DealPrice), QStringLiteral("99.5"));
}

TEST(OrderListTest, DealsOfTheOtherCountersAddUpOnce) {
    TOrderList list = MakeList(ECounterType::Two, WordRow);
    EXPECT_EQ(Apply(list, ECounterType::Two, Deal.arg(2), 50),
              EReport::Ended);  // before the list was asked for
    EXPECT_EQ(Apply(list, ECounterType::Two, Deal.arg(2), 150), EReport::Unsure);  // perhaps contained
    EXPECT_EQ(State(list), QStringLiteral("已报0"));
    Apply(list, ECounterType::Two, Deal.arg(2));
    EXPECT_EQ(State(list), QStringLiteral("部成2"));
    Apply(list, ECounterType::Two, QStringLiteral("1WTH:7,[撤单废单],CU03,买入,开仓,KHH:u1,|"));
    EXPECT_EQ(State(list), QStringLiteral("部成2"));
    // Cut in the number: three or thirty?
    Apply(list, ECounterType::Two, QStringLiteral("1WTH:7,[成交回报],CU03,买入,开仓,CJJG:99.5,CJSL:3"));
    EXPECT_EQ(list.Rows()[0].Cell(TOrderList::Dealt), QStringLiteral("2"));
    Apply(list, ECounterType::Two, Deal.arg(1) + Deal.arg(2));
    EXPECT_EQ(State(list), QStringLiteral("已成5"));
}

TEST(OrderListTest, ADealThatCameJustBeforeTheCancelStillCounts) {
    TOrderList list = MakeList(ECounterType::Three, WordRow);
    EXPECT_TRUE(TOrderList::CanCancel(list.Rows()[0]));
    list.SetCancelled(QStringLiteral("7"), Account);
    EXPECT_EQ(State(list), QStringLiteral("已撤0"));
    EXPECT_EQ(list.Rows()[0].Cell(TOrderList::Cancelled), QStringLiteral("5"));
    EXPECT_FALSE(TOrderList::CanCancel(list.Rows()[0]));
    Apply(list, ECounterType::Three, Deal.arg(2));
    EXPECT_EQ(State(list), QStringLiteral("部撤2"));
    EXPECT_EQ(list.Rows()[0].Cell(TOrderList::Cancelled), QStringLiteral("3"));
}

TEST(OrderListTest, AnOlderListHidesNothingNewer) {
    TOrderList list = MakeList(ECounterType::Two, WordRow);
    const qint64 asked = TCounterHub::Now() - 10000;
    TPlacedOrder order{
        QStringLiteral("8"),   Account, QStringLiteral("CU03"), EBuySell::Buy, EOpenClose::Open,
        QStringLiteral("100"), 5};
    list.AddPlaced(ECounterType::Two, order, {});
    list.AddPlaced(ECounterType::Two, order, {});
    list.SetCancelled(QStringLiteral("7"), Account);
    Apply(list, ECounterType::Two, Deal.arg(2), asked + 5000);
    EXPECT_TRUE(Load(list, ECounterType::Two, WordRow, asked));
    ASSERT_EQ(list.Rows().size(), 2u);
    EXPECT_EQ(State(list), QStringLiteral("已报0"));
    EXPECT_EQ(list.Rows()[1].Cell(TOrderList::State) + list.Rows()[1].Cell(TOrderList::Dealt),
              QStringLiteral("部撤2"));
    EXPECT_FALSE(Load(list, ECounterType::Two, WordRow, asked + 4950));  // contained or not?
    // A list that was asked for later decides.
    EXPECT_TRUE(Load(list, ECounterType::Two, WordRow, TCounterHub::Now() + 1));
    EXPECT_EQ(list.Rows().size(), 1u);
}

TEST(OrderListTest, AccountsAreFoundDespiteLostZeros) {
    const QStringList accounts{QStringLiteral("0012"), QStringLiteral("u2"), QStringLiteral("7"),
                               QStringLiteral("007")};
    EXPECT_EQ(FindAccount(accounts, QStringLiteral("12")), 0);
    EXPECT_EQ(FindAccount(accounts, QStringLiteral("7")), 2);
    EXPECT_EQ(FindAccount(accounts, QStringLiteral("07")), -2);
    EXPECT_EQ(FindAccount(accounts, QStringLiteral("u3")), -1);
}

TEST(OrderListTest, OrderNumberEndsAsTheCounterWritesIt) {
    const QString answer = QStringLiteral("下单成功,委托号为123");
    EXPECT_EQ(ExtractOrderNo(ECounterType::One, answer + QStringLiteral("|x|")), QStringLiteral("123"));
    EXPECT_EQ(ExtractOrderNo(ECounterType::One, answer), QString());
    EXPECT_EQ(ExtractOrderNo(ECounterType::Two, answer), QStringLiteral("123"));
}
