// Tests the requests to the servers of the two page sets, byte for byte, and how their answers are
// understood.

#include <gtest/gtest.h>

#include <thread>

#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "standin/FaultyServer.h"
#include "support/WaitFor.h"
#include "trading/sets/ZssClient.h"
#include "trading/sets/ZyqClient.h"

using namespace trading;
using standin::TFault;

namespace {

class SetClientsTest : public testing::Test {
protected:
    SetClientsTest() {
        EXPECT_TRUE(Server.Listen());
        platform::TServerAddress address;
        address.Host = QStringLiteral("127.0.0.1");
        address.Port = Server.GetPort();
        Session = TPageSetSession(address, 500000, 12345);
        Session.SetUser(QStringLiteral("u1"), QStringLiteral("pw"));
    }

    /// The answer to every request.
    QString Reply = QStringLiteral("好");
    standin::TFaultyServer Server{
        standin::LineRules([this](const QByteArray&) { return platform::ToGbk(Reply) + "\r\n"; })};
    TPageSetSession Session;
};

const TPlacedOrder Order{{},
                         QStringLiteral("u1"),
                         QStringLiteral("BJ01"),
                         EBuySell::Buy,
                         EOpenClose::Close,
                         QStringLiteral("10.5"),
                         2};

}  // namespace

TEST_F(SetClientsTest, EveryRequestHasItsLine) {
    const QString code = QStringLiteral("BJ01"), begin = QStringLiteral("20260102"),
                  end = QStringLiteral("20260103"), price = QStringLiteral("10.5");
    const QDate today = foundation::BeijingTime().date();
    const QByteArray day = today.toString(QStringLiteral("yyyyMMdd")).toLatin1(),
                     next = today.addDays(1).toString(QStringLiteral("yyyyMMdd")).toLatin1();
    TPlacedOrder market = Order;
    market.Price = MarketPriceText;
    const std::pair<std::function<TTradeAnswer()>, QByteArray> cases[] = {
        {[&] { return ZssQueryEntrusts(Session); }, "11|u1||"},
        {[&] { return ZssQueryTodayDeals(Session); }, "12|u1|0"},
        {[&] { return ZssQueryHistoryDeals(Session, {}, begin, end); }, "120|u1||20260102|20260103|"},
        {[&] { return ZssQueryHoldings(Session); }, "13|u1|"},
        {[&] { return ZssQueryFunds(Session); }, "14|u1|"},
        {[&] { return ZssQueryDeliveryQuota(Session); }, "43|u1|"},
        {[&] { return ZssQueryGainLoss(Session); }, "130|u1|"},
        {[&] { return ZssCancelGainLoss(Session, QStringLiteral("7")); }, "131|7|u1|pw"},
        {[&] { return ZssSetGainLoss(Session, code, 3, EBuySell::Sell, price, QStringLiteral("9")); },
         "132|BJ01|3|2|u1|10.5|9|" + next},
        {[&] { return ZssPlaceOrder(Session, Order); }, "1|BJ01|2|10.5|1|2||u1|pw|" + day + "|||"},
        {[&] { return ZssPlaceOrder(Session, market); }, "1|BJ01|2|0|1|2||u1|pw|" + day + "|||"},
        {[&] { return ZssQueryMaxAmount(Session, code, EOpenClose::Open, EBuySell::Sell, price); },
         "200|u1|pw|BJ01|1|2|10.5"},
        {[&] { return Session.CancelEntrust(QStringLiteral("12345")); }, "2|u1|pw|12345"},
        {[&] {
             return Session.ChangePassword(QStringLiteral("old"), EPasswordKind::Fund, QStringLiteral("new"));
         },
         "5|2|u1|old|new"},
        {[&] { return Session.QueryTransfers(QStringLiteral("1"), begin, end); },
         "24|u1|20260102|20260103|1|"},
        {[&] { return ZyqQueryEntrusts(Session, QStringLiteral("123456789ABC")); }, "11|u1||123456789ABC|"},
        {[&] { return ZyqQueryTodayDeals(Session, true); }, "12|u1|pw|1||||500"},
        {[&] { return ZyqQueryHoldings(Session, code, EBuySell::Sell, false); }, "13|u1|pw|0|BJ01|2|||500"},
        {[&] { return ZyqQueryHoldings(Session, {}, EBuySell::None, true); }, "13|u1|pw|1|||||500"},
        {[&] { return ZyqQueryHistoryDeals(Session, {}, begin, end); },
         "120|u1|pw|||||20260102|20260103|500"},
        {[&] { return ZyqQueryFunds(Session); }, "14|u1|pw"},
        {[&] { return ZyqQueryMaxAmount(Session, code, price, EBuySell::Sell, EOpenClose::Open); },
         "200|u1|pw|BJ01|1|2|10.5|0"},
        {[&] { return ZyqPlaceOrder(Session, Order); }, "1|BJ01|2|10.5|1|2||u1|pw|0"},
        {[&] { return ZyqApplyDelivery(Session, code, EBuySell::Buy, QStringLiteral("0"), 3); },
         "420|u1|pw|BJ01|1|0|3|"},
        {[&] {
             return ZyqQueryDeliveries(Session, {}, QStringLiteral("买入"), QStringLiteral("保证金仓"),
                                       begin);
         },
         platform::ToGbk(QStringLiteral("421|u1|pw||买入|保证金仓|20260102|20260102|"))},
        {[&] { return ZyqQueryDeliveryPositions(Session, 0); }, "422|u1|pw|"},
    };
    for (const auto& [ask, line] : cases) {
        ask();
        EXPECT_EQ(Server.GetRequests().last().trimmed(), line);
    }
    // The bank's password is sent as digits, which are different each time.
    TMoneyTransfer transfer{
        123456, 2, QStringLiteral("1"), QStringLiteral("memo"), QStringLiteral("fund"), QStringLiteral("ab")};
    Session.BankTransfer(transfer);
    const QByteArrayList fields = Server.GetRequests().last().trimmed().split('|');
    EXPECT_EQ(fields.first(7), QByteArrayList({"25", "u1", "pw", "fund", "123456", "2", "1"}));
    EXPECT_EQ(fields[7].size(), 12);
    EXPECT_EQ(fields.mid(8), QByteArrayList({"memo", ""}));

    const qsizetype sent = Server.GetRequests().size();
    transfer.Memo = QStringLiteral("a|b");
    EXPECT_EQ(Session.BankTransfer(transfer).Fate, EFate::NotSent);
    EXPECT_EQ(Server.GetRequests().size(), sent);
}

TEST_F(SetClientsTest, AnAnswerIsGoodByItsOwnWords) {
    const struct {
        const char16_t* Text;
        bool Table, Maximum, Act;
    } cases[] = {
        {u"0|标题|1;失败", true, true, false},  // a cell of the table isn't the result
        {u"错误：帐户或密码错误", false, false, false}, {u"失败|", false, false, false},
        {u"没有持仓记录", true, true, false},  // means that there are no rows
        {u"请重新登录", false, false, false},           {u"12", true, true, false},
        {u"下单成功,委托号为:12345", true, true, true}, {u"", false, false, false},
    };
    for (const auto& [text, table, maximum, act] : cases) {
        Reply = QString::fromUtf16(text);
        Session.SetUser(Session.GetUser(), Session.GetPassword());
        EXPECT_EQ(ZssQueryFunds(Session).Ok, table) << Reply.toStdString();
        EXPECT_EQ(ZssQueryMaxAmount(Session, {}, EOpenClose::Open, EBuySell::Buy, {}).Ok, maximum)
            << Reply.toStdString();
        EXPECT_EQ(ZyqPlaceOrder(Session, Order).Ok, act) << Reply.toStdString();
    }
    EXPECT_EQ(ZyqPlaceOrder(Session, Order).Fate, EFate::Unknown);
    Reply = QStringLiteral("0|a;c|1#0|b;c|2");
    EXPECT_EQ(ZyqQueryDeliveryPositions(Session, 1).Text, QStringLiteral("0|b;c|2"));
    EXPECT_EQ(ZyqQueryDeliveryPositions(Session, 2).Text, QString());
    Reply = QStringLiteral("系统忙，请稍候再试");
    EXPECT_EQ(ZyqQueryDeliveryPositions(Session, 1).Text, Reply);

    const std::pair<const char16_t*, const char16_t*> numbers[] = {{u"下单成功,委托号为:12345", u"12345"},
                                                                   {u"委托成功,委托号为12345", u"12345"},
                                                                   {u"成功，编号为：77|更多", u"77"},
                                                                   {u"下单成功", u""}};
    for (const auto& [answer, number] : numbers)
        EXPECT_EQ(ReadOrderNo(QString::fromUtf16(answer)), QString::fromUtf16(number));
}

TEST_F(SetClientsTest, ARefusedPasswordIsNotAskedWithAgainUnlessTheRefusalWasAboutAnotherOne) {
    const TPageSetSession held = Session;
    Reply = QStringLiteral("密码错误");
    Session.BankTransfer({});
    Session.ChangePassword(QStringLiteral("old"), EPasswordKind::Fund, QStringLiteral("new"));
    ZssQueryHoldings(Session);
    EXPECT_EQ(Server.GetRequests().size(), 3);
    EXPECT_EQ(ZssQueryHoldings(held).Text, Reply);
    EXPECT_EQ(ZssQueryBill(held, {}, {}, nullptr).Text, Reply);
    EXPECT_EQ(Server.GetRequests().size(), 3);
    ZssPlaceOrder(held, Order);  // the user's own
    Session.SetUser(QStringLiteral("u1"), QStringLiteral("new"));
    ZssQueryHoldings(Session);
    EXPECT_EQ(Server.GetRequests().size(), 5);
}

TEST_F(SetClientsTest, AnOrderGoesBeforeTheQuestionsAndTheOneThatItBrokeOffIsAskedAgain) {
    Server.SetFault({TFault::EKind::Delay, 200}, {}, 1);
    std::vector<std::thread> requests;
    const auto start = [&](std::function<void()> ask) {
        requests.emplace_back(std::move(ask));
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
    };
    start([&] { ZyqQueryFunds(Session); });
    for (int i = 0; i < 3; ++i)
        start([&] { ZyqQueryTodayDeals(Session, true); });
    start([copy = Session] { ZyqPlaceOrder(copy, Order); });
    for (std::thread& request : requests)
        request.join();
    const QByteArrayList lines = Server.GetRequests();
    ASSERT_EQ(lines.size(), 6);
    EXPECT_EQ(lines.count(lines[0]), 2);
    EXPECT_TRUE(lines[1].startsWith("1|BJ01|")) << lines.join().toStdString();
}
