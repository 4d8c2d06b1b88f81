#include <gtest/gtest.h>

#include <QDate>

#include "platform/Gbk.h"
#include "platform/LineClient.h"
#include "standin/counter/TradeCounter.h"
#include "standin/till/TillServer.h"

using namespace standin;

namespace {

/// One trade server and the questions of a client. $D stands for today, $T for tomorrow.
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
    /// The rows of a table, each split into its cells.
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
/// "654321" behind a seed of 123456.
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
                                "25|demo|demo|demo|1|2|1|||",                // not the fund password
                                "25|demo|demo|123456|1|2|4|123456000000||",  // not the bank's
                                "25|demo|demo|123456|150000001|2|1|||",      // more than there is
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

// Every table has the columns that the page set shows, with the orders of one morning in them.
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
    counter.FollowMarket(market, Morning, true);  // a half of the market order, then the rest
    counter.FollowMarket(market, Morning, true);
    holds(QStringLiteral("132|CU03|3|2|demo|60000|40000|$T"), done);
    holds(QStringLiteral("132|CU03|9|2|demo|60000|40000|$T"), QStringLiteral("持仓不足"));
    holds(QStringLiteral("132|CU03|1|2|demo|50000|40000|$T"), done);  // reached already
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
