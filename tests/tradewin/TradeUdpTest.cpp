#include "tradewin/TradeUdp.h"

#include <QNetworkDatagram>

#include "datacenter/CodesFixture.h"
#include "platform/Gbk.h"
#include "platform/HttpClient.h"
#include "standin/StandInExchange.h"
#include "tradewin/OrderProgramFile.h"

using namespace tradewin;
using datacenter::TQuoteCode;

namespace {

/// A stand-in exchange, and a program that listens on the port in the settings file.
class TradeUdpTest : public datacenter::TProgramFolderTest {
protected:
    void SetUp() override {
        ASSERT_TRUE(listener_.bind(QHostAddress::LocalHost));
        WriteFile(QStringLiteral("委托程序.ini"),
                  platform::ToGbk(QStringLiteral("[行情]\r\nPort=%1\r\n").arg(listener_.localPort())));
        exchange_.setNow(datacenter::TestMorning);
        ASSERT_TRUE(exchange_.start());
        datacenter::TLoginServer server;
        server.Host = QStringLiteral("127.0.0.1");
        server.Port = exchange_.ports().Login;
        data_.SetTimings(datacenter::QuickTimings());
        data_.Login(server, QStringLiteral("demo"), QStringLiteral("demo"),
                    [this](const auto&) { data_.Start(); });
        ASSERT_TRUE(WaitFor(
            [this] { return data_.Services().Codes.GetMarketCodeCount(82) > 0 && data_.IsConnected(); }));
    }
    QByteArray Receive() {
        return WaitFor([this] { return listener_.hasPendingDatagrams(); })
                   ? listener_.receiveDatagram().data()
                   : QByteArray();
    }
    void Drop() {
        while (listener_.hasPendingDatagrams())
            listener_.receiveDatagram();
    }

    standin::StandInExchange exchange_;
    datacenter::TMarketData data_;
    QUdpSocket listener_;
    const TQuoteCode apple_{82, QStringLiteral("0101")};
};

}  // namespace

TEST_F(TradeUdpTest, ADatagramIsExactToTheByte) {
    datacenter::TMarketServices& services = data_.Services();
    datacenter::TQuoteRecord& quote =
        *services.Prices.GetRecordByIndex(services.Codes.GetServerIndex(apple_));
    quote = {};
    quote.State = 0x2D;
    quote.Open = 0x2E;
    quote.High = 0x32;
    quote.Low = 0x36;
    quote.PrevClose = 0x3A;
    quote.Last = 0x3E;
    quote.Amount = 0x42;
    quote.Average = 0x46;
    quote.PrevSettlement = 0x4A;
    quote.Bid[0] = {0x4E, 0x52};
    quote.Ask[0] = {-1, 0x5A};
    quote.OuterVolume = 0x5E;
    quote.InnerVolume = 0x62;
    quote.LastVolume = 0x1266;
    quote.PrevOpenInterest = 0x12345668;
    // Each value is different, so that a wrong position is noticed.
    const QByteArray expected = QByteArray::fromHex(
        "5200"
        "02"
        "04"
        "30313031"
        "00000000000000000000000000000000"
        "06"
        "b9fbc6b7d2bb"
        "0000000000000000000000000000"
        "2d"
        "2e000000"
        "32000000"
        "36000000"
        "3a000000"
        "3e000000"
        "42000000"
        "46000000"
        "4a000000"
        "4e000000"
        "52000000"
        "ffffffff"
        "5a000000"
        "5e000000"
        "62000000"
        "6612"
        "68563412");
    ASSERT_EQ(expected.size(), 108);
    EXPECT_EQ(BuildQuoteDatagram(services, apple_).toHex(), expected.toHex());

    const auto endProxy = qScopeGuard([] { platform::SetHttpProxy({}, 0); });
    platform::SetHttpProxy(QStringLiteral("127.0.0.1"), 9);  // must not be used for this computer
    TotherTardeUdpData bridge(services);
    datacenter::TDailyHQ change;
    change.Code = apple_;
    bridge.OnRealHQ(change);
    EXPECT_EQ(Receive().toHex(), expected.toHex());
    change.Code = {1, QStringLiteral("cu03")};
    bridge.OnRealHQ(change);
    EXPECT_FALSE(listener_.waitForReadyRead(100)) << "another market";
}

TEST_F(TradeUdpTest, RepeatsLivingPricesOnly) {
    TotherTardeUdpData bridge(data_.Services());
    EXPECT_EQ(bridge.GetCodes().size(), 12);
    bridge.OnQuotesUpdated();
    EXPECT_FALSE(listener_.waitForReadyRead(100)) << "nothing is subscribed yet";
    data_.Services().Center.Subscribe({apple_});
    ASSERT_TRUE(WaitFor([this] { return data_.Services().Center.IsLive(apple_); }));
    EXPECT_EQ(Receive().mid(3, 5), QByteArray("\4"
                                              "0101"))
        << "by itself, within a second";
    exchange_.stop();
    ASSERT_TRUE(WaitFor([this] { return !data_.Services().Center.IsLive(apple_); }));
    Drop();
    bridge.OnQuotesUpdated();
    EXPECT_FALSE(listener_.waitForReadyRead(100));
}

TEST(OrderProgramFileTest, PortAndMarket) {
    const QTemporaryDir folder;
    platform::SetAppFolder(folder.path());
    const struct {
        const char* Text;
        int Port, Market;
    } cases[] = {
        {"", 9106, 82},
        {"[a]\r\nport=5000\r\n[b]\r\nmid=5\r\nMID=6\r\n", 5000, 5},
        {"Port=0\nMID=-1", 9106, 82},
        {"Port=65536\nMID=x", 9106, 82},
        {" Port=1\nPort =2", 9106, 82},
    };
    for (const auto& [text, port, market] : cases) {
        platform::WriteFileSafely(platform::AppPath(QStringLiteral("委托程序.ini")), text);
        const TOrderProgramFile file = ReadOrderProgramFile();
        EXPECT_EQ(file.Port, port) << text;
        EXPECT_EQ(file.Market, market) << text;
    }
    platform::WriteFileSafely(platform::AppPath(QStringLiteral("委托程序.ini")),
                              platform::ToGbk(QStringLiteral("[委托程序]\r\n路径=https://host/orders")));
    EXPECT_EQ(ReadOrderProgramFile().Path, QStringLiteral("https://host/orders"));
    platform::SetAppFolder({});
}
