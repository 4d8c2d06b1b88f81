#include "CodesFixture.h"
#include "datacenter/GDataCenter.h"
#include "foundation/Log.h"
#include "ScriptedServer.h"

using namespace datacenter;

namespace {

enum class EFault {
    None,
    HangsUp,
    StaysSilent,
    RefusesLogin,
    WrongFrameLength,
    HeaderCopyDiffers,
    BlockLiesAboutSize,
    TableCutShort,
    QuotesCutShort,
    PushCutShort,
};

void PrintTo(EFault fault, std::ostream* out) {
    *out << "fault " << static_cast<int>(fault);
}

/// A quote server for one code that does one thing wrong until it is repaired.
class TFaultyServer : public TScriptedServer {
public:
    explicit TFaultyServer(EFault fault) : TScriptedServer(Table(), Quotes()), fault_(fault) {}
    void Repair() { fault_ = EFault::None; }

private:
    static QByteArray Table() { return MakeTable(5, {MakeCode(0, 1, QStringLiteral("cu03"))}); }
    static QByteArray Quotes() {
        TQuoteRecord quote;
        quote.Last = 100;
        return WriteRecords(std::span<const TQuoteRecord>(&quote, 1));
    }

    void Answer(QTcpSocket& socket, const TFrame& question) override {
        const auto kind = static_cast<quint8>(question.Payload[0]);
        if (fault_ == EFault::StaysSilent) return;
        if (fault_ == EFault::HangsUp) return socket.abort();
        QByteArray payload = AnswerTo(question);
        const bool hasQuotes = kind == KindAllQuotes || kind == KindSubscribe;
        if (fault_ == EFault::RefusesLogin && kind == KindLogin) payload[1] = 1;
        if (fault_ == EFault::BlockLiesAboutSize && hasQuotes) payload[1] = static_cast<char>(payload[1] + 1);
        if (fault_ == EFault::QuotesCutShort && hasQuotes)
            payload = payload.left(1) + PackBlock(Quotes().chopped(1));
        if (fault_ == EFault::TableCutShort && kind == KindFile && payload[1] == 0)
            payload = payload.left(6) + PackBlock(Table().chopped(9));

        QByteArray frame = EncodeFrame({question.Channel, 1000, payload});
        if (fault_ == EFault::WrongFrameLength) frame[3] = '\x7F';
        if (fault_ == EFault::HeaderCopyDiffers) frame[5] = '\x01';
        socket.write(frame);
        if (fault_ == EFault::PushCutShort && kind == KindHeartbeat) {
            const QByteArray group = TByteWriter().U8(KindPush).U16(0).U32(1000).U8(2).U8(9).I32(1).Result();
            socket.write(EncodeFrame({PushChannel, 1000, group}));
        }
    }

    EFault fault_;
};

class CenterTest : public TProgramFolderTest {
protected:
    void Start(const QTcpServer& server) {
        center_.SetTimings(QuickTimings());
        TLoginAnswer login;
        login.Servers = {{0, QStringLiteral("期货"), QStringLiteral("127.0.0.1"), server.serverPort()}};
        center_.Start(login);
    }
    bool IsReady() const { return center_.GetStatus()[0].State == ESessionState::Ready; }

    const TQuoteCode cu03_{1, QStringLiteral("cu03")};
    TCodeTables tables_;
    TMarketList markets_;
    TCodeHandler codes_{tables_, markets_};
    TQuotePrices prices_{codes_};
    TGDataCenter center_{tables_, markets_, codes_, prices_};
};

class FaultyServerTest : public CenterTest, public testing::WithParamInterface<EFault> {};

/// Each answer on the short connection knows of trades that the long one is still to tell.
class TEarlyServer : public TScriptedServer {
public:
    TEarlyServer() : TScriptedServer(MakeTable(5, {MakeCode(0, 1, QStringLiteral("cu03"))}), {}) {}
    quint32 Told = 20;

private:
    void Answer(QTcpSocket& socket, const TFrame& question) override {
        const auto kind = static_cast<quint8>(question.Payload[0]);
        if (kind != KindAllQuotes && kind != KindSubscribe) return TScriptedServer::Answer(socket, question);
        TQuoteRecord quote;
        quote.Volume = kind == KindAllQuotes ? Told + 5 : Told;
        const QByteArray records = WriteRecords(std::span<const TQuoteRecord>(&quote, 1));
        socket.write(EncodeFrame({question.Channel, 1000,
                                  TByteWriter().U8(kind + KindAnswer).Bytes(PackBlock(records)).Result()}));
    }
};

}  // namespace

// Or several trades would become one in every list.
TEST_F(CenterTest, ASnapshotNeverOvertakesThePushes) {
    TEarlyServer server;
    center_.Subscribe({cu03_});
    Start(server);
    ASSERT_TRUE(WaitFor([&] { return center_.IsLive(cu03_); }));
    TRecordingListener listener;
    center_.SetListener(&listener);
    server.Told = 30;
    std::optional<bool> fresh;
    center_.RefreshQuotes({cu03_}, &center_, [&](bool isFresh) { fresh = isFresh; });
    const quint32& volume = prices_.GetQuoteRecord(cu03_)->Volume;
    ASSERT_TRUE(WaitFor([&] { return listener.QuoteUpdates == 1; }));
    EXPECT_EQ(volume, 20u);
    EXPECT_FALSE(fresh);
    ASSERT_TRUE(WaitFor([&] { return fresh.has_value(); }));
    EXPECT_TRUE(*fresh);
    EXPECT_EQ(volume, 30u);
}

TEST_P(FaultyServerTest, IsReportedAndTriedAgainUntilItWorks) {
    TFaultyServer server(GetParam());
    const qsizetype lines = foundation::GetNetLog().size();
    Start(server);
    ASSERT_TRUE(WaitFor(
        [&] { return center_.GetStatus()[0].Retries >= 2 || foundation::GetNetLog().size() > lines + 3; }));
    EXPECT_GT(foundation::GetNetLog().size(), lines);
    EXPECT_EQ(center_.GetStatus()[0].HasBadTable, GetParam() == EFault::TableCutShort);
    server.Repair();
    ASSERT_TRUE(WaitFor([&] { return IsReady(); }));
    EXPECT_EQ(prices_.GetQuoteRecord(cu03_)->Last, 100);
}

INSTANTIATE_TEST_SUITE_P(Faults, FaultyServerTest,
                         testing::Values(EFault::HangsUp, EFault::StaysSilent, EFault::RefusesLogin,
                                         EFault::WrongFrameLength, EFault::HeaderCopyDiffers,
                                         EFault::BlockLiesAboutSize, EFault::TableCutShort,
                                         EFault::QuotesCutShort, EFault::PushCutShort));
