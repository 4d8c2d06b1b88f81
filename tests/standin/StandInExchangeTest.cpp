#include "standin/StandInExchange.h"

#include <gtest/gtest.h>

#include <QTcpSocket>

#include "datacenter/CodeTables.h"
#include "datacenter/Frames.h"
#include "datacenter/QuotePrices.h"
#include "platform/XmlFile.h"
#include "support/WaitFor.h"

using namespace standin;
using datacenter::EServerKind;
using datacenter::TByteReader;
using datacenter::TByteWriter;
using datacenter::TFrame;
using datacenter::TQuoteRecord;

namespace {

constexpr TSec1900 Morning = 3918622500 - 10;  // 2024-03-05 10:14:50

/// A simple client for one connection, which reads it frame by frame.
class TWire {
public:
    TWire(quint16 port, quint8 channel) : channel_(channel) {
        socket_.connectToHost(QHostAddress::LocalHost, port);
        QObject::connect(&socket_, &QTcpSocket::readyRead, [this] {
            reader_.Append(socket_.readAll());
            while (const auto frame = reader_.Next())
                frames_.append(*frame);
        });
        QObject::connect(&socket_, &QTcpSocket::disconnected, [this] { closed_ = true; });
    }

    void Send(quint8 kind, const QByteArray& body = {}) {
        socket_.write(datacenter::EncodeFrame({channel_, 7, static_cast<char>(kind) + body}));
    }
    /// Returns the payload of the next frame, which has to be of this kind.
    QByteArray Next(quint8 kind) {
        if (!WaitFor([this] { return !frames_.isEmpty(); })) return "nothing came";
        const TFrame frame = frames_.takeFirst();
        EXPECT_EQ(static_cast<quint8>(frame.Payload[0]), kind);
        EXPECT_EQ(frame.Channel, channel_);
        lastTime_ = frame.Time;
        return frame.Payload.mid(1);
    }
    QByteArray Ask(quint8 kind, const QByteArray& body = {}) {
        Send(kind, body);
        return Next(kind + datacenter::KindAnswer);
    }
    std::vector<TQuoteRecord> AskQuotes(quint8 kind, const QByteArray& body = {}) {
        return Quotes(Ask(kind, body));
    }
    static std::vector<TQuoteRecord> Quotes(const QByteArray& packed) {
        return datacenter::ReadRecords<TQuoteRecord>(datacenter::UnpackBlock(packed).value()).value();
    }
    bool IsClosed() const { return closed_; }
    bool HasFrames() const { return !frames_.isEmpty(); }
    TSec1900 LastTime() const { return lastTime_; }

private:
    QTcpSocket socket_;
    quint8 channel_;
    datacenter::TFrameReader reader_;
    QList<TFrame> frames_;
    TSec1900 lastTime_ = 0;
    bool closed_ = false;
};

class StandInExchangeTest : public testing::Test {
protected:
    void SetUp() override {
        exchange_.setNow(Morning);
        QString error;
        ASSERT_TRUE(exchange_.start({}, &error)) << error.toStdString();
    }

    QDomElement Login(const QString& user, const QString& password) {
        QTcpSocket socket;
        socket.connectToHost(QHostAddress::LocalHost, exchange_.ports().Login);
        const QByteArray account =
            TByteWriter().ShortText(user).ShortText(password).ShortText(QStringLiteral("Quillon")).Result();
        socket.write(datacenter::EncodeLoginBlocks({{1, account}, {2, "1.0"}, {3, "machine"}}));
        EXPECT_TRUE(WaitFor([&] {
            return socket.state() == QAbstractSocket::UnconnectedState && socket.bytesAvailable() > 0;
        }));
        const auto blocks = datacenter::DecodeLoginBlocks(socket.readAll()).value();
        EXPECT_EQ(blocks[0].Tag, 129);
        return platform::ParseXml(blocks[0].Data.mid(1)).Document.documentElement();
    }

    std::unique_ptr<TWire> Connect(quint8 channel, EServerKind server = EServerKind::Futures) {
        const TPorts ports = exchange_.ports();
        const quint16 port = server == EServerKind::Futures ? ports.Futures : ports.Spot;
        auto wire = std::make_unique<TWire>(port, channel);
        const QString ticket = Login(QStringLiteral("demo"), QStringLiteral("demo")).attribute("Ticket");
        const QByteArray login =
            TByteWriter().ShortText(QStringLiteral("demo")).ShortText(ticket).U8(quint8(server)).Result();
        EXPECT_EQ(wire->Ask(datacenter::KindLogin, login), QByteArray(2, '\0'));
        return wire;
    }
    std::unique_ptr<TWire> ConnectPushes() { return Connect(datacenter::PushChannel); }
    std::unique_ptr<TWire> ConnectReplies() { return Connect(datacenter::ReplyChannel); }

    static QByteArray Indexes(std::initializer_list<quint16> list) {
        TByteWriter writer;
        writer.U16(quint16(list.size()));
        for (const quint16 index : list)
            writer.U16(index);
        return writer.Result();
    }

    StandInExchange exchange_;
};

}  // namespace

TEST_F(StandInExchangeTest, LoginNamesTheServersOrSaysNo) {
    const QDomElement answer = Login(QStringLiteral("demo"), QStringLiteral("demo"));
    EXPECT_EQ(answer.attribute("Result"), "0");
    EXPECT_EQ(answer.attribute("Ticket").size(), 32);
    const QDomElement futures = answer.firstChildElement("Servers").firstChildElement("Server");
    EXPECT_EQ(futures.attribute("Name"), QStringLiteral("期货"));
    EXPECT_EQ(futures.attribute("Port").toInt(), exchange_.ports().Futures);

    const QDomElement refused = Login(QStringLiteral("demo"), QStringLiteral("Demo"));
    EXPECT_EQ(refused.attribute("Result"), "1");
    EXPECT_EQ(refused.attribute("Message"), QStringLiteral("用户名或密码错误"));
    EXPECT_FALSE(refused.hasAttribute("Ticket"));

    TWire stranger(exchange_.ports().Futures, datacenter::PushChannel);
    const QByteArray guess =
        TByteWriter().ShortText(QStringLiteral("demo")).ShortText(QStringLiteral("guess")).U8(0).Result();
    EXPECT_EQ(stranger.Ask(datacenter::KindLogin, guess)[0], 1);
    EXPECT_TRUE(WaitFor([&] { return stranger.IsClosed(); }));
}

TEST_F(StandInExchangeTest, FilesAreReadByTheTerminal) {
    const auto replies = ConnectReplies(), pushes = ConnectPushes();
    const auto load = [&](quint8 file, quint32 held, quint32& stamp) {
        const QByteArray answer =
            replies->Ask(datacenter::KindFile, TByteWriter().U8(file).U32(held).Result());
        TByteReader reader(answer);
        EXPECT_EQ(reader.U8(), file);
        stamp = reader.U32();
        return reader.Left() == 0 ? QByteArray() : datacenter::UnpackBlock(reader.Rest()).value();
    };
    quint32 stamp = 0, again = 0;
    datacenter::TCodeTables tables;
    ASSERT_TRUE(tables.SetTable(EServerKind::Futures, load(0, 0, stamp)).Ok);
    EXPECT_EQ(tables.GetStamp(EServerKind::Futures), stamp);
    ASSERT_EQ(tables.GetItems().size(), 5u);
    EXPECT_EQ(tables.GetItems()[2].Record.Name, QStringLiteral("指数06"));

    datacenter::TMarketList markets;
    ASSERT_TRUE(markets.SetDocument(load(1, 0, stamp)));
    EXPECT_EQ(markets.GetStamp(), stamp);
    ASSERT_TRUE(markets.Find(1) && markets.Find(82) && markets.Find(88));
    EXPECT_EQ(markets.Find(1)->Kind >> 6, 1);
    EXPECT_EQ(markets.Find(1)->TradeTime.Sessions[1].Start, 810);
    EXPECT_EQ(markets.Find(82)->Subs[0].Name, QStringLiteral("果品"));

    EXPECT_TRUE(load(0, stamp, again).isEmpty());
    EXPECT_EQ(exchange_.setExtraCodes(1, 5000), 5000);
    pushes->Next(datacenter::KindFilesChanged);
    ASSERT_TRUE(tables.SetTable(EServerKind::Futures, load(0, stamp, again)).Ok);
    EXPECT_NE(again, stamp);
    EXPECT_EQ(tables.GetItems().size(), 5005u);
    EXPECT_EQ(exchange_.setExtraCodes(1, 20000), 8795);
}

// A terminal that applies every push to its quotes always has the same quotes as a new snapshot.
TEST_F(StandInExchangeTest, PushesTurnOneSnapshotIntoTheNext) {
    exchange_.setNow(Morning - 90 * 60);  // before the start of trading
    const auto pushes = ConnectPushes();
    auto quotes = pushes->AskQuotes(datacenter::KindSubscribe, Indexes({0, 2, 99}));
    ASSERT_EQ(quotes.size(), 2u);
    EXPECT_EQ(quotes[0].Last, 0);

    exchange_.advance(90 * 60 + 10);
    pushes->Send(datacenter::KindHeartbeat);
    TSec1900 lastTime = 0;
    int trades = 0;
    ASSERT_TRUE(WaitFor([&] { return pushes->HasFrames(); }));
    while (lastTime != 3918622500) {
        const QByteArray payload = pushes->Next(datacenter::KindPush);
        TByteReader reader(payload);
        while (reader.Left() > 0 && reader.Ok()) {
            const quint16 index = reader.U16();
            ASSERT_TRUE(index == 0 || index == 2);
            TQuoteRecord& quote = quotes[index / 2];
            const quint32 volume = quote.Volume;
            quote.Time = lastTime = reader.U32();
            for (int left = reader.U8(); left > 0; --left) {
                const quint8 field = reader.U8();
                ASSERT_TRUE(datacenter::TQuotePrices::StoreField(quote, field, reader.I32())) << int(field);
            }
            ASSERT_GT(quote.Volume, volume);
            ++trades;
        }
        ASSERT_TRUE(reader.Ok());
        EXPECT_EQ(pushes->LastTime(), lastTime - 8 * 3600);
    }
    EXPECT_EQ(trades, 2 * 451);
    pushes->Next(datacenter::KindAnswer);

    const auto fresh = pushes->AskQuotes(datacenter::KindSubscribe, Indexes({0, 2}));
    for (int i = 0; i < 2; ++i) {
        // This field is not pushed: terminals compute it.
        quotes[i].OpenInterestChange = fresh[i].OpenInterestChange;
        EXPECT_EQ(datacenter::WriteRecords(std::span<const TQuoteRecord>(&quotes[i], 1)),
                  datacenter::WriteRecords(std::span<const TQuoteRecord>(&fresh[i], 1)));
    }
    EXPECT_EQ(fresh[0].Last, 50540);
}

TEST_F(StandInExchangeTest, NewDaysAndResetsBringAFreshRecord) {
    const auto pushes = ConnectPushes();
    pushes->Ask(datacenter::KindSubscribe, Indexes({1}));
    const auto expectReset = [&] {
        EXPECT_EQ(pushes->Next(datacenter::KindCodeReset), QByteArray("\x01\x00", 2));
        return TWire::Quotes(pushes->Next(datacenter::KindSubscribe + datacenter::KindAnswer))[0];
    };
    exchange_.resetCode({1, QStringLiteral("cu04")});
    EXPECT_EQ(expectReset().Time, Morning);

    exchange_.setNow(Morning - Morning % 86400 + 86390);
    EXPECT_EQ(expectReset().State, 3);
    exchange_.advance(20);
    EXPECT_EQ(expectReset().State, 0);
}

TEST_F(StandInExchangeTest, HistoryAndNewsEchoTheirRequest) {
    const auto replies = ConnectReplies();
    const QByteArray request = QByteArray::fromHex("0400 00 02 ffffffff 78000000 ffffffff");
    const QByteArray answer = replies->Ask(datacenter::KindHistory, request);
    EXPECT_EQ(answer.first(16), request);
    EXPECT_EQ(TByteReader(QByteArrayView(answer).sliced(16)).I32(), 630);
    const auto bars = datacenter::ReadRecords<datacenter::TKLineBar>(
        datacenter::UnpackBlock(QByteArrayView(answer).sliced(20)).value());
    ASSERT_EQ(bars->size(), 120u);
    EXPECT_EQ(bars->at(118).Settlement, 50487);

    const QByteArray news = QByteArray::fromHex("ffffffff 02 ffffffff 32000000");
    EXPECT_EQ(replies->Ask(datacenter::KindNews, news).first(13), news);
    EXPECT_EQ(replies->AskQuotes(datacenter::KindAllQuotes).size(), 5u);
}

TEST_F(StandInExchangeTest, BreaksAndDelaysOnDemand) {
    const auto pushes = ConnectPushes();
    exchange_.delayAnswers(50);
    pushes->Send(datacenter::KindSubscribe, Indexes({0}));
    exchange_.advance(10);
    // The delayed answer has the quote at the time of the answer, so no change is missed.
    EXPECT_EQ(TWire::Quotes(pushes->Next(datacenter::KindSubscribe + datacenter::KindAnswer))[0].Last, 50540);
    exchange_.delayAnswers(0);

    exchange_.dropConnections();
    EXPECT_TRUE(WaitFor([&] { return pushes->IsClosed(); }));

    const TPorts ports = exchange_.ports();
    exchange_.stop();
    ASSERT_TRUE(exchange_.start(ports));
    const auto wrong = ConnectPushes();
    QString note;
    QObject::connect(&exchange_, &StandInExchange::noted, [&](const QString& line) { note = line; });
    wrong->Send(datacenter::KindAllQuotes);
    EXPECT_TRUE(WaitFor([&] { return wrong->IsClosed(); }));
    EXPECT_TRUE(note.contains("kind 4 on channel 0")) << note.toStdString();
}

TEST_F(StandInExchangeTest, TheClockCanRunByItself) {
    const auto spot = Connect(datacenter::PushChannel, EServerKind::Spot);
    exchange_.run(Morning + 1, 100);
    spot->Ask(datacenter::KindSubscribe, Indexes({0}));
    spot->Next(datacenter::KindPush);
    EXPECT_GT(exchange_.now(), Morning);
}
