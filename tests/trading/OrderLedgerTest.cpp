#include "trading/OrderLedger.h"

#include "trading/CounterHub.h"
#include "trading/OpenMarket.h"

using namespace trading;

namespace {

const QString Account = QStringLiteral("0012"), Code = QStringLiteral("CU03");
const QString Titles =
    QStringLiteral("状态;委托号;帐户;合约;开平;买卖;价格;数量;成交数量;撤单数量;时间;主场;备注");
const QString Row = QStringLiteral("%1;7;12;CU03;开仓;买入;100;5;%2;0;%3;-;-");
const QString Waiting = Row.arg(QStringLiteral("已报"), QStringLiteral("0"), QStringLiteral("10:00:00"));
const QString Deal = QStringLiteral("1WTH:7,[成交回报],CU03,买入,开仓,CJJG:99.5,CJSL:%1,KHH:0012,|");
const TPlacedOrder Placed{QStringLiteral("7"),   Account, Code, EBuySell::Buy, EOpenClose::Open,
                          QStringLiteral("100"), 5};
constexpr qint64 Minute = 60000, Later = 180 * Minute;

/// A `TOrderLedger` with the lists and reports of a counter, in simulated time.
struct TLedgerDesk {
    explicit TLedgerDesk(ECounterType type) : Type(type) { Ledger.SetAccounts({Account}); }

    bool List(const QStringList& rows, qint64 askedAt, qint64 time = 100) {
        return Ledger.TakeList(Type, Account,
                               ParseAnswerTable(QStringLiteral("成功|%1|%2").arg(Titles, rows.join(u'|'))),
                               askedAt, askedAt + time, Now);
    }
    bool Report(const QString& line, qint64 at) {
        bool isSure = true;
        for (const TOrderReport& report : ParseOrderReports(Type, line))
            isSure = Ledger.TakeReport(report, at, Now);
        return isSure;
    }
    /// State, dealt and cancelled quantity of this row.
    QString Shown(size_t place = 0) const {
        const QStringList cells = Ledger.Get(Ledger.GetListed().at(place)).GetCells();
        return cells.value(TOrderList::State) + cells.value(TOrderList::Dealt) + u'/' +
               cells.value(TOrderList::Cancelled);
    }

    const ECounterType Type;
    QDateTime Now{QDate(2026, 1, 5), QTime(10, 0), Qt::UTC};
    TOpenMarket Hours;
    int Counted = 0;  // the deals that were reported to the listener
    TOrderLedger Ledger{Hours, [this](TLedgerId, int dealt) { Counted += dealt; }};
};

}  // namespace

TEST(OrderIdentityTest, ANumberIsAnOrderWithWhatItSays) {
    const TOrderIdentity order{QStringLiteral("7"), Account, Code,           EBuySell::Buy,
                               EOpenClose::Close,   5,       QTime(21, 0, 3)};
    const auto with = [&](const std::function<void(TOrderIdentity&)>& change) {
        TOrderIdentity other = order;
        change(other);
        return IsSameOrder(order, other);
    };
    EXPECT_TRUE(with([](auto& o) {
        const QString no = o.OrderNo;
        o = {};
        o.OrderNo = no;
    }));
    EXPECT_TRUE(with([](auto& o) { o.Account = QStringLiteral("12"); }));
    EXPECT_TRUE(with([](auto& o) { o.OpenClose = EOpenClose::CloseToday; }));
    EXPECT_FALSE(with([](auto& o) { o.Account = QStringLiteral("u1"); }));
    EXPECT_FALSE(with([](auto& o) { o.Code = QStringLiteral("CU04"); }));
    EXPECT_FALSE(with([](auto& o) { o.BuySell = EBuySell::Sell; }));
    EXPECT_FALSE(with([](auto& o) { o.OpenClose = EOpenClose::Open; }));
    EXPECT_FALSE(with([](auto& o) { o.Quantity = 4; }));
    EXPECT_FALSE(with([](auto& o) { o.Time = QTime(9, 0); }));
    for (const char* text : {"21:00:03", "210003", "2026-01-05 21:00:03", " 21:00:03.250"})
        EXPECT_EQ(ParseOrderTime(QString::fromLatin1(text)), order.Time) << text;
    EXPECT_EQ(ParseOrderTime(QStringLiteral("90003")), QTime(9, 0, 3));
    for (const char* text : {"", "-", "1", "2100033", "250000"})
        EXPECT_FALSE(ParseOrderTime(QString::fromLatin1(text)).isValid()) << text;
}

TEST(OrderLedgerTest, NumbersOfTheFirstCounterBecomeWordsAndItsReportsAreTotals) {
    TLedgerDesk desk(ECounterType::One);
    desk.List({QStringLiteral("a;7;0012;CU03;1;2;100;5;0;0;093001;-;-;0;0;0")}, 100);
    EXPECT_EQ(desk.Ledger.Get(desk.Ledger.GetListed()[0]).GetCells().mid(0, 6).join(u' '),
              QStringLiteral("已报 7 0012 CU03 开仓 卖出"));
    const QString report = QStringLiteral("100000%1|%2|0012|CU03|1|2|100|5|%3|0|%4|||99.5|");
    const auto tell = [&](const char* state, int no, int dealt, const char* time) {
        return desk.Report(
            report.arg(QString::fromLatin1(state)).arg(no).arg(dealt).arg(QString::fromLatin1(time)),
            60 * Minute);  // long after the order, which its time identifies
    };
    // Just before the list was requested, which may lack the deal.
    EXPECT_TRUE(desk.Report(report.arg(QLatin1Char('p')).arg(7).arg(1).arg(QStringLiteral("093001")), 50));
    EXPECT_EQ(desk.Shown(), QStringLiteral("部成1/0"));
    EXPECT_TRUE(tell("p", 7, 2, "093001"));
    EXPECT_TRUE(tell("p", 7, 2, "093001"));
    EXPECT_EQ(desk.Shown(), QStringLiteral("部成2/0"));
    EXPECT_FALSE(tell("c", 8, 5, "093001"));
    EXPECT_FALSE(tell("c", 7, 5, "093002"));
    EXPECT_EQ(desk.Counted, 2);
    tell("c", 7, 5, "093001");
    tell("a", 7, 0, "093001");  // arrives late
    EXPECT_EQ(desk.Shown(), QStringLiteral("已成5/0"));
    EXPECT_EQ(desk.Ledger.Get(TLedgerId(0)).GetCells().mid(TOrderList::DealPrice),
              (QStringList{QStringLiteral("99.5"), {}, {}}))
        << "the fee and the profit are those of the deals before";
}

TEST(OrderLedgerTest, ANewOrderNamesItsAccountAsTheListsDo) {
    TLedgerDesk desk(ECounterType::Two);
    desk.List({Waiting}, 100);
    TPlacedOrder next = Placed;
    next.OrderNo = QStringLiteral("8");
    desk.Ledger.Claim(next, 200, 300, desk.Now);
    ASSERT_EQ(desk.Ledger.GetListed().size(), 2u);
    for (const TLedgerId order : desk.Ledger.GetListed())
        EXPECT_EQ(desk.Ledger.Get(order).GetCells()[TOrderList::Account], QStringLiteral("12"));
    desk.List({QString(Waiting).replace(QStringLiteral(";7;12;CU03;"), QStringLiteral(";007;12;CU03 ;"))},
              400);
    EXPECT_EQ(desk.Ledger.Count(), 2) << "the number and the code may be padded";
}

TEST(OrderLedgerTest, QuantitiesMayHaveDecimalsAndSeparators) {
    for (const auto& [dealt, lots] : {std::pair("5.00", 5), {"3.0", 3}, {"1,500", 1500}, {"", 0}}) {
        TLedgerDesk desk(ECounterType::Two);
        desk.List({Row.arg(QStringLiteral("部成"), QString::fromUtf8(dealt), QStringLiteral("10:00:00"))
                       .replace(QStringLiteral(";5;"), QStringLiteral(";2000.00;"))},
                  100);
        EXPECT_EQ(desk.Ledger.Get(desk.Ledger.GetListed().at(0)).Dealt, lots);
    }
}

TEST(OrderLedgerTest, DealsOfTheOtherCountersAddUpOnce) {
    TLedgerDesk desk(ECounterType::Two);
    desk.List({Waiting, Waiting}, 100);
    EXPECT_EQ(desk.Ledger.GetListed().size(), 1u);
    EXPECT_TRUE(desk.Report(Deal.arg(2), -2000));  // long before the list was requested
    EXPECT_FALSE(desk.Report(Deal.arg(2), 50));    // just before the request, but the list may lack it
    EXPECT_FALSE(desk.Report(Deal.arg(2), 150));   // the list may contain it
    EXPECT_EQ(desk.Shown(), QStringLiteral("已报0/0"));
    EXPECT_TRUE(desk.Report(Deal.arg(2), 3000));
    EXPECT_EQ(desk.Shown(), QStringLiteral("部成2/0"));
    // The same report again, or another deal; the list will tell.
    EXPECT_FALSE(desk.Report(Deal.arg(2), 3100));
    desk.Report(QStringLiteral("1WTH:7,[撤单废单],CU03,买入,开仓,KHH:0012,|"), 3200);
    EXPECT_EQ(desk.Shown(), QStringLiteral("部成2/0"));
    // Cut within the quantity, which may have been 3 or 30.
    desk.Report(QStringLiteral("1WTH:7,[成交回报],CU03,买入,开仓,CJJG:99.5,CJSL:3"), 3300);
    EXPECT_EQ(desk.Counted, 2);
    EXPECT_TRUE(desk.Report(Deal.arg(3), 3400));
    EXPECT_EQ(desk.Shown(), QStringLiteral("已成5/0"));
    EXPECT_EQ(desk.Counted, 5);
}

TEST(OrderLedgerTest, ADealHasItsReportsPriceWhereverItWasCounted) {
    const QString dealt = Row.arg(QStringLiteral("部成"), QStringLiteral("2"), QStringLiteral("10:00:00"));
    for (const bool isListedFirst : {false, true}) {
        TLedgerDesk desk(ECounterType::Two);
        desk.List({isListedFirst ? dealt : Waiting}, 100);
        EXPECT_FALSE(desk.Report(Deal.arg(2), 250));  // the list may contain it
        desk.List({dealt}, 5000);
        EXPECT_EQ(desk.Ledger.Get(TLedgerId(0)).Turnover, 2 * 99.5) << isListedFirst;
    }
}

TEST(OrderLedgerTest, ADealThatOnlyAListTellsOfHadThePriceOfTheOthers) {
    TLedgerDesk desk(ECounterType::Two);
    desk.List({Waiting}, 100);
    desk.Report(Deal.arg(2), 3000);
    desk.List({Row.arg(QStringLiteral("部成"), QStringLiteral("4"), QStringLiteral("10:00:00"))}, 5000);
    EXPECT_EQ(desk.Ledger.Get(TLedgerId(0)).Turnover, 4 * 99.5);
}

TEST(OrderLedgerTest, ADealThatCameJustBeforeTheCancelStillCounts) {
    TLedgerDesk desk(ECounterType::Three);
    desk.List({Waiting}, 100);
    EXPECT_TRUE(desk.Ledger.Get(TLedgerId(0)).CanCancel());
    desk.Ledger.NoteCancel(desk.Ledger.Get(TLedgerId(0)), 1000);
    EXPECT_EQ(desk.Shown(), QStringLiteral("已撤0/5"));
    EXPECT_FALSE(desk.Ledger.Get(TLedgerId(0)).CanCancel());
    desk.Report(Deal.arg(2), 1100);
    EXPECT_EQ(desk.Shown(), QStringLiteral("部撤2/3"));
    // Only a list that was requested later counts.
    desk.List({Waiting}, 900);
    EXPECT_EQ(desk.Shown(), QStringLiteral("部撤2/3"));
    desk.List({Row.arg(QStringLiteral("部成"), QStringLiteral("2"), QStringLiteral("10:00:00"))}, 1200);
    EXPECT_EQ(desk.Shown(), QStringLiteral("部成2/0"));
    desk.Report(QStringLiteral("1WTH:7,[撤单成功],CU03,买入,开仓,KHH:0012,|"), 2000);
    EXPECT_EQ(desk.Shown(), QStringLiteral("部撤2/3"));
}

TEST(OrderLedgerTest, AnOrderWhoseNumberIsReportedForAnotherOneIsNotCancelled) {
    TLedgerDesk desk(ECounterType::Two);
    desk.List({Waiting}, 100);
    desk.Report(QStringLiteral("1WTH:7,[下单成功],CU03,卖出,开仓,KHH:0012,|"), 1000);
    EXPECT_FALSE(desk.Ledger.Get(TLedgerId(0)).CanCancel());
    desk.List({Waiting}, 2000);
    EXPECT_TRUE(desk.Ledger.Get(TLedgerId(0)).CanCancel());
}

TEST(OrderLedgerTest, AnOrderThatWasPlacedMeanwhileStaysOnTop) {
    TLedgerDesk desk(ECounterType::Two);
    desk.List({Waiting}, 100);
    TPlacedOrder order = Placed;
    order.OrderNo = QStringLiteral("8");
    desk.Ledger.Claim(order, 1000, 2000, desk.Now);
    EXPECT_TRUE(desk.List({Waiting}, 1500));
    ASSERT_EQ(desk.Ledger.GetListed().size(), 2u);
    EXPECT_EQ(desk.Ledger.Get(desk.Ledger.GetListed()[0]).OrderNo, order.OrderNo);
    desk.List({Waiting}, 2500);
    EXPECT_EQ(desk.Ledger.GetListed().size(), 1u);
}

TEST(OrderLedgerTest, ANumberThatBeginsAnewIsAnotherOrder) {
    for (const bool isTimed : {true, false}) {
        TLedgerDesk desk(ECounterType::Two);
        const auto list = [&](const char16_t* state, int dealt, const char* time, qint64 askedAt) {
            return desk.List({Row.arg(QString::fromUtf16(state))
                                  .arg(dealt)
                                  .arg(isTimed ? QString::fromLatin1(time) : QStringLiteral("-"))},
                             askedAt);
        };
        const TLedgerId old = desk.Ledger.Claim(Placed, 0, 100, desk.Now);
        list(u"已报", 0, "10:00:00", 1000);
        // Hours later, a deal with this number may belong to another order.
        desk.Now = desk.Now.addSecs(3 * 3600);
        EXPECT_FALSE(desk.Report(Deal.arg(5), Later));
        EXPECT_EQ(desk.Counted, 0);
        if (isTimed) {
            EXPECT_FALSE(list(u"已报", 0, "13:00:00", Later + 1000)) << "no list has that deal yet";
        } else {
            EXPECT_TRUE(list(u"已成", 5, "", Later + 1000));
            EXPECT_EQ(desk.Ledger.Get(old).Dealt, 5) << "its market never closed";
            desk.Hours.ClosedOn = desk.Now.addSecs(60);
            desk.Now = desk.Now.addSecs(3600);
        }
        EXPECT_TRUE(list(u"已成", 5, "13:00:00", Later + 2000));
        EXPECT_EQ(desk.Ledger.Count(), 2);
        EXPECT_EQ(desk.Ledger.Get(old).Dealt, isTimed ? 0 : 5);
        EXPECT_FALSE(desk.Ledger.Get(old).CanCancel()) << "a cancel would mean the new order";
        EXPECT_EQ(desk.Ledger.Get(TLedgerId(1)).Dealt, 5);
    }
}

TEST(OrderLedgerTest, AnOrderLikeOneOfAnEarlierDayIsAnother) {
    TLedgerDesk desk(ECounterType::Two);
    const QString dealt = Row.arg(QStringLiteral("已成"), QStringLiteral("5"), QStringLiteral("10:00:00"));
    desk.List({dealt}, 1000);
    desk.List({}, 2000);
    desk.List({dealt}, 3000);
    EXPECT_EQ(desk.Counted, 5) << "one list may be odd";
    desk.Now = desk.Now.addDays(1);
    desk.List({}, 4000);
    desk.List({dealt}, 5000);
    EXPECT_EQ(desk.Counted, 10);
}

TEST(OrderLedgerTest, ADealBeforeTheOpeningOutlivesAListThatWasOnItsWay) {
    const struct {
        qint64 DealtAt;
        int Orders;
        const char16_t* Shown;
    } cases[] = {{5050, 1, u"已成5/0"}, {4900, 1, u"已成5/0"}, {3000, 2, u"已报0/0"}};
    for (const auto& [dealtAt, orders, shown] : cases) {
        TLedgerDesk desk(ECounterType::Two);
        desk.Hours.ClosedOn = desk.Now.addSecs(1);
        desk.List({Waiting}, 1000);
        EXPECT_TRUE(desk.Report(Deal.arg(5), dealtAt));
        desk.List({Waiting}, 5000);
        EXPECT_EQ(desk.Shown(), QString::fromUtf16(shown)) << dealtAt;
        EXPECT_EQ(desk.Ledger.Count(), orders) << dealtAt;
    }
}

TEST(OrderLedgerTest, AListOfTheWeekendMakesNoOrderYounger) {
    TLedgerDesk desk(ECounterType::Two);
    const QDateTime friday(QDate(2026, 1, 9), QTime(14, 0), Qt::UTC);
    const QString row = Waiting.chopped(12) + QStringLiteral("14:00:00;-;-");
    desk.Now = friday.addSecs(10);
    desk.List({row}, 1000);
    desk.Now = friday.addDays(2).addSecs(3600);
    desk.List({row}, 1000 + friday.msecsTo(desk.Now));
    EXPECT_EQ(desk.Ledger.Get(desk.Ledger.GetListed().at(0)).PlacedOn(), friday);
}

TEST(OrderLedgerTest, WhatWasReportedSinceThenIsTheOtherOnes) {
    TLedgerDesk desk(ECounterType::Two);
    desk.List({Waiting}, 1000);
    desk.Now = desk.Now.addSecs(5 * 60);
    EXPECT_TRUE(desk.Report(Deal.arg(2), 5 * Minute));
    EXPECT_EQ(desk.Ledger.Get(TLedgerId(0)).Dealt, 2);
    desk.List({Row.arg(QStringLiteral("部成"), QStringLiteral("2"), QStringLiteral("10:04:00"))},
              5 * Minute + 2000);
    EXPECT_EQ(desk.Ledger.Get(TLedgerId(0)).Dealt, 0);
    EXPECT_EQ(desk.Ledger.Get(TLedgerId(1)).Dealt, 2);
    EXPECT_EQ(desk.Counted, 2);

    TLedgerDesk sender(ECounterType::Two);  // the order is known from its answer before it is listed
    sender.List({Waiting}, 1000);
    EXPECT_TRUE(sender.Report(Deal.arg(2), 2 * Minute));
    sender.Ledger.Claim(Placed, 2 * Minute - 500, 2 * Minute + 500, sender.Now);
    EXPECT_EQ(sender.Ledger.Get(TLedgerId(0)).Dealt, 0);
    EXPECT_EQ(sender.Counted, 0);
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
