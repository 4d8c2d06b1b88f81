#include <gtest/gtest.h>

#include <QDate>

#include "platform/Gbk.h"
#include "platform/LineClient.h"
#include "standin/counter/CounterCodes.h"
#include "standin/counter/TradeCounter.h"
#include "standin/till/TillServer.h"

using namespace standin;

namespace {

/// A trade server and its client. In requests and expected texts, $D stands for today and $T for tomorrow.
template <typename TServer>
class TClient {
public:
    explicit TClient(TServer& server) : server_(server) { EXPECT_TRUE(server.Listen()); }

    QString Ask(QString line, bool isLong = false) {
        const QDate today = CounterNow().date();
        line.replace(QStringLiteral("$D"), today.toString(QStringLiteral("yyyyMMdd")));
        line.replace(QStringLiteral("$T"), today.addDays(1).toString(QStringLiteral("yyyyMMdd")));
        platform::TLineRequest request;
        request.Server.Host = QStringLiteral("127.0.0.1");
        request.Server.Port = server_.GetTradePort();
        request.Bytes = platform::ToGbk(line) + "\r\n";
        request.ReadTimeout = 2000;
        if (isLong) request.Form = platform::EAnswerForm::LengthPrefixed;
        Raw = platform::SendLineRequest(request).Bytes;
        return platform::FromGbk(Raw);
    }
    /// Returns the rows of a table, split into cells.
    QList<QStringList> AskTable(const QString& line) {
        QList<QStringList> rows;
        for (const QString& row : Ask(line).split(u'|', Qt::SkipEmptyParts).mid(2))
            rows += row.split(u';');
        return rows;
    }

    QByteArray Raw;

private:
    TServer& server_;
};

constexpr TSec1900 Morning = 3918622500 - 8 * 3600;  // 2024-03-05 10:15 at the exchange, as UTC
/// "654321", encoded with the seed 123456.
const QString BankPassword = QStringLiteral("123456212166068065045129");

}  // namespace

TEST(TillServerTest, MoneyGoesToTheBankAndBack) {
    const TMarketBook market;
    TTillServer server(market);
    TClient client(server);
    const auto available = [&] {
        return client.Ask(QStringLiteral("14|demo|demo|")).section(u';', -1).toDouble();
    };
    EXPECT_DOUBLE_EQ(available(), 1000000);
    EXPECT_TRUE(
        client.Ask(QStringLiteral("25|demo|demo|123456|1234|2|1|||")).contains(QStringLiteral("成功")));
    EXPECT_DOUBLE_EQ(available(), 999987.66);
    const QString fromBank4 = QStringLiteral("25|demo|demo|123456|50001234|1|4|") + BankPassword;
    EXPECT_TRUE(client.Ask(fromBank4 + QStringLiteral("|note|")).contains(QStringLiteral("成功")));
    EXPECT_DOUBLE_EQ(available(), 1500000);

    for (const char* refused : {"25|demo|demo|123456|1|1|1|||",              // the bank account is empty
                                "25|demo|demo|demo|1|2|1|||",                // wrong fund password
                                "25|demo|demo|123456|1|2|4|123456000000||",  // wrong bank password
                                "25|demo|demo|123456|150000001|2|1|||",      // more than the account has
                                "25|demo|demo|123456|0|2|1|||"})
        EXPECT_FALSE(client.Ask(QString::fromLatin1(refused)).contains(QStringLiteral("成功"))) << refused;
    EXPECT_DOUBLE_EQ(available(), 1500000);

    const auto past = client.AskTable(QStringLiteral("24|demo|$D|$D|1|"));
    ASSERT_EQ(past.size(), 2);
    EXPECT_EQ(past[0].size(), 10);
    EXPECT_EQ(past[0][4], QStringLiteral("500012.34"));
    EXPECT_TRUE(client.AskTable(QStringLiteral("24|demo|$T|$T|1|")).isEmpty());
}

TEST(TillServerTest, PapersAndPasswords) {
    const TMarketBook market;
    TTillServer server(market);
    TClient client(server);
    const QString bill = client.Ask(QStringLiteral("20|demo|demo|$D|$D|0|"), true);
    EXPECT_TRUE(bill.startsWith(QStringLiteral("查询账单成功{\\rtf1"))) << bill.toStdString();
    client.Ask(QStringLiteral("20|demo|demo|$D|$D|1|"), true);
    EXPECT_TRUE(client.Raw.startsWith("\x1f\x8b\x08"));
    EXPECT_EQ(client.Ask(QStringLiteral("400|")).size(), 14);
    EXPECT_TRUE(client.Ask(QStringLiteral("401|"), true).contains(QStringLiteral("CU03")));
    EXPECT_EQ(client.Ask(QStringLiteral("500|demo|demo|")),
              CounterNow().date().toString(QStringLiteral("yyyyMMdd")));
    const QStringList info = client.Ask(QStringLiteral("250|demo")).split(u'|');
    ASSERT_EQ(info.size(), 3);
    EXPECT_EQ(info[1].count(u';'), info[2].count(u';'));

    EXPECT_TRUE(client.Ask(QStringLiteral("5|2|demo|demo|new|")).contains(QStringLiteral("成功")));
    EXPECT_FALSE(client.Ask(QStringLiteral("5|1|demo|demo|new|")).contains(QStringLiteral("成功")));
    EXPECT_TRUE(client.Ask(QStringLiteral("14|demo|demo|")).contains(u'错'));
    EXPECT_FALSE(client.Ask(QStringLiteral("14|demo|new|")).contains(u'错'));
}

// The tables have to have the columns of the page set, with the orders of one morning.
TEST(MakerCounterTest, OneMorning) {
    const TMarketBook market;
    TTradeCounter counter(MakerCounter, market);
    TClient client(counter);
    counter.FollowMarket(market, Morning, false);
    const auto holds = [&](const QString& line, const QString& word) {
        const QString answer = client.Ask(line);
        EXPECT_TRUE(answer.contains(word)) << line.toStdString() << ": " << answer.toStdString();
    };
    const QString done = QStringLiteral("成功");
    EXPECT_GT(client.Ask(QStringLiteral("200|demo|demo|CU03|1|1|0")).toInt(), 0);
    holds(QStringLiteral("200|demo|wrong|CU03|1|1|0"), QStringLiteral("错"));
    EXPECT_EQ(client.Ask(QStringLiteral("1|CU03|4|0|1|1||demo|demo|$D|||")),
              QStringLiteral("下单成功,委托号为:40001"));
    holds(QStringLiteral("1|CU03|4|50000|1|1||demo|demo|$D|||"), done);
    holds(QStringLiteral("2|demo|demo|40002"), done);
    counter.FollowMarket(market, Morning, true);  // half of the market order, then the rest
    counter.FollowMarket(market, Morning, true);
    holds(QStringLiteral("132|CU03|3|2|demo|60000|40000|$T"), done);
    holds(QStringLiteral("132|CU03|9|2|demo|60000|40000|$T"), QStringLiteral("持仓不足"));
    holds(QStringLiteral("132|CU03|1|2|demo|50000|40000|$T"), done);  // the price is there already
    counter.FollowMarket(market, Morning, true);

    const struct {
        const char* Line;
        int Rows, Cells;
    } tables[] = {{"11|demo||", 3, 11},        {"12|demo|0", 3, 8},
                  {"13|demo|", 1, 7},          {"14|demo|", 12, 2},
                  {"43|demo|", 1, 6},          {"130|demo|", 2, 8},
                  {"120|demo||$D|$D|", 3, 10}, {"120|demo||$D|$D|CU04", 0, 0},
                  {"24|demo|$D|$D|1|", 0, 0}};
    for (const auto& [line, count, cells] : tables) {
        const auto rows = client.AskTable(QString::fromLatin1(line));
        ASSERT_EQ(rows.size(), count) << line;
        for (const QStringList& row : rows)
            EXPECT_EQ(row.size(), cells) << line;
    }
    EXPECT_EQ(client.AskTable(QStringLiteral("13|demo|"))[0][2], QStringLiteral("3"));
    holds(QStringLiteral("131|1|demo|demo"), done);
    holds(QStringLiteral("131|1|demo|demo"), QStringLiteral("失败"));
    holds(QStringLiteral("25|demo|demo|123456|100|2|1|123456|note|"), done);
    holds(QStringLiteral("5|2|demo|123456|new"), done);
    holds(QStringLiteral("25|demo|demo|123456|100|2|1|123456||"), QStringLiteral("失败"));
    EXPECT_TRUE(client.Ask(QStringLiteral("20|demo|demo|$D|$D|0|"), true).contains(QStringLiteral("CU03")));
    counter.SetAnswer(20, QString(250, u'x'));
    EXPECT_EQ(client.Ask(QStringLiteral("20|demo|demo|$D|$D|0|"), true), QString(250, u'x'));
    holds(QStringLiteral("11|demo|"), QStringLiteral("字段数"));
}

TEST(ForwardCounterTest, OneMorning) {
    const TMarketBook market;
    TTradeCounter counter(ForwardCounter, market);
    TClient client(counter);
    counter.FollowMarket(market, Morning, false);
    EXPECT_EQ(client.Ask(QStringLiteral("1|CU03|4|51000|1|1||demo|demo|0")),
              QStringLiteral("委托成功,委托号为50001"));
    EXPECT_TRUE(client.Ask(QStringLiteral("1|CU03|4|0|1|1||demo|demo|0")).contains(QStringLiteral("失败")));
    counter.FollowMarket(market, Morning, true);
    counter.FollowMarket(market, Morning, true);
    EXPECT_TRUE(client.Ask(QStringLiteral("420|demo|demo|CU03|1|3|1|")).contains(QStringLiteral("成功")));
    EXPECT_FALSE(client.Ask(QStringLiteral("420|demo|demo|CU03|1|3|1|")).contains(QStringLiteral("成功")));

    const struct {
        const char* Line;
        int Rows, Cells;
    } tables[] = {{"11|demo||123456789ABC|", 1, 14},     {"11|demo||8|", 0, 0},
                  {"12|demo|demo|1||||500", 1, 7},       {"12|demo|demo|0||||500", 2, 8},
                  {"13|demo|demo|1|||||500", 1, 8},      {"13|demo|demo|0|CU03|1|||500", 1, 8},
                  {"13|demo|demo|0|CU03|2|||500", 0, 0}, {"14|demo|demo", 1, 13},
                  {"120|demo|demo|||||$D|$D|500", 2, 10}};
    for (const auto& [line, count, cells] : tables) {
        const auto rows = client.AskTable(QString::fromLatin1(line));
        ASSERT_EQ(rows.size(), count) << line;
        for (const QStringList& row : rows)
            EXPECT_EQ(row.size(), cells) << line;
    }
    EXPECT_EQ(client.AskTable(QStringLiteral("421|demo|demo|CU03|买入|保证金仓|$D|$D|"))[0].size(), 8);
    const QStringList parts = client.Ask(QStringLiteral("422|demo|demo|")).split(u'#');
    ASSERT_EQ(parts.size(), 3);
    for (const QString& part : parts)
        EXPECT_EQ(part.section(u'|', 2, 2).count(u';'), 4) << part.toStdString();
    EXPECT_TRUE(
        client.Ask(QStringLiteral("20|demo|demo|$D|$D|0"), true).startsWith(QStringLiteral("查询账单成功")));
}

TEST(CounterHabitsTest, ADayEndsAtItsHour) {
    const auto at = [](const char* text) {
        return QDateTime::fromString(QString::fromLatin1(text), QStringLiteral("yyyy-MM-dd HH:mm"));
    };
    const struct {
        std::optional<int> Hour;
        const char *Before, *Now;
        bool Ends;
    } cases[] = {
        // Within a night session.
        {TCounterHabits().NewDayHour, "2026-12-28 17:59", "2026-12-29 02:30", false},
        {TCounterHabits().NewDayHour, "2026-12-29 02:30", "2026-12-29 09:00", true},
        {6, "2026-12-29 05:59", "2026-12-29 06:00", true},
        {6, "2026-12-29 06:00", "2026-12-30 05:59", false},
        {6, "2026-12-25 20:00", "2026-12-28 05:00", true},  // first call after several days
        {6, "2026-12-29 06:00", "2026-12-29 05:59", false},
        {0, "2026-12-28 23:59", "2026-12-29 00:00", true},
        {18, "2026-12-28 17:59", "2026-12-28 18:00", true},
        {std::nullopt, "2026-12-28 17:59", "2026-12-31 09:00", false},
    };
    for (const auto& [hour, before, now, ends] : cases) {
        SCOPED_TRACE(testing::Message() << hour.value_or(-1) << ": " << before << " to " << now);
        TCounterBook book;
        book.SetCodes(CodesOf(TMarketBook()));
        TCounterOrder order;
        order.User = QStringLiteral("demo");
        order.Code = QStringLiteral("CU03");
        order.Price = order.Quantity = 1;
        QString refusal;
        book.Habits().NewDayHour = 12;  // changing the hour must not end the day
        book.PassTime(at(before));
        ASSERT_TRUE(book.Place(order, refusal)) << refusal.toStdString();
        book.Habits().NewDayHour = hour;
        book.PassTime(at(now));
        EXPECT_EQ(book.Orders(order.User).empty(), ends);
        EXPECT_EQ(book.Place(order, refusal)->No, ends ? 10001 : 10002);
    }
}

namespace {

/// The requests for the lists of one kind of server, and the cells that the test reads.
struct TListShape {
    QString Order, Orders, Positions;
    int Time, Quantity;
    bool HasColons;
};

template <typename TServer>
void TryLists(TServer& server, int orderNo, const TListShape& shape) {
    SCOPED_TRACE(orderNo);
    const TMarketBook market;
    server.FollowMarket(market, Morning, false);
    TClient client(server);
    const auto listsTimes = [&](std::optional<ETimeForm> form) {
        server.SetHabits({.OrderTimes = form});
        return client.AskTable(shape.Orders).value(0).value(shape.Time);
    };
    const auto held = [&](bool late) {
        server.SetHabits({.ListsPositionsLate = late});
        const auto rows = client.AskTable(shape.Positions);
        return rows.isEmpty() ? 0 : rows[0].value(shape.Quantity).toInt();
    };
    client.Ask(shape.Order);
    const QString colons = listsTimes(ETimeForm::Colons), plain = listsTimes(ETimeForm::Plain);
    EXPECT_TRUE(QTime::fromString(colons, QStringLiteral("HH:mm:ss")).isValid()) << colons.toStdString();
    EXPECT_EQ(plain, QString(colons).remove(u':'));
    EXPECT_EQ(listsTimes(std::nullopt), shape.HasColons ? colons : plain);

    EXPECT_EQ(held(true), 0);
    ASSERT_TRUE(server.Deal(orderNo, 1, 50000));
    EXPECT_EQ(held(true), 0);
    EXPECT_EQ(held(false), 1);
    ASSERT_TRUE(server.Deal(orderNo, 2, 50000));
    EXPECT_EQ(held(true), 1);
    EXPECT_EQ(held(false), 3);
}

}  // namespace

TEST(CounterHabitsTest, OrderTimesAndLatePositionsOfEveryServer) {
    const TMarketBook market;
    const QString order = QStringLiteral("1|CU03|4|51000|1|1||demo|demo");
    const QString orders = QStringLiteral("11|demo|demo"), positions = QStringLiteral("13|demo|demo");
    const QString states = QStringLiteral("123456789ABC|");
    const TListShape shapes[] = {
        {order, orders, positions, 10, 4, true},
        {order, orders, positions, 10, 4, true},
        {order, orders, positions, 10, 4, true},
        {order + QStringLiteral("|$D|||"), QStringLiteral("11|demo||"), QStringLiteral("13|demo|"), 8, 2,
         false},
        {order + QStringLiteral("|0"), QStringLiteral("11|demo||") + states,
         positions + QStringLiteral("|0|||||500"), 11, 2, true},
    };
    for (int type = 0; type <= ForwardCounter; ++type) {
        TTradeCounter counter(type, market);
        TryLists(counter, 10000 * (type + 1) + 1, shapes[type]);
    }
    TTillServer till(market);
    TryLists(
        till, 1001,
        {order, orders + QStringLiteral("||") + states, positions + QStringLiteral("|0|"), 11, 2, false});
}

TEST(CounterHabitsTest, ALateListUndoesOneDealOnly) {
    TCounterBook book;
    book.SetCodes(CodesOf(TMarketBook()));
    book.Habits().ListsPositionsLate = true;
    TCounterOrder order;
    order.User = QStringLiteral("demo");
    const auto trade = [&](const char* code, int openClose, int quantity) {
        order.Code = QString::fromLatin1(code);
        order.BuySell = order.OpenClose = openClose;  // buys to open, sells to close
        order.Quantity = quantity;
        order.Price = 100;
        QString refusal;
        const TCounterOrder* const placed = book.Place(order, refusal);
        return placed && book.Deal(placed->No, quantity, order.Price);
    };
    const auto listed = [&] {
        QString text;
        for (const TCounterPosition& position : book.ListedPositions(order.User))
            text += QStringLiteral("%1 %2/%3 ")
                        .arg(position.Code)
                        .arg(position.Available())
                        .arg(position.Quantity);
        return text.trimmed();
    };
    ASSERT_TRUE(trade("CU03", ToOpen, 3));
    ASSERT_TRUE(trade("CU04", ToOpen, 2));
    EXPECT_EQ(listed(), QStringLiteral("CU03 3/3"));
    ASSERT_TRUE(trade("CU03", ToClose, 3));
    EXPECT_EQ(listed(), QStringLiteral("CU03 0/3 CU04 2/2"));
    ASSERT_TRUE(trade("CU04", ToClose, 1));
    EXPECT_EQ(listed(), QStringLiteral("CU04 1/2"));
}
