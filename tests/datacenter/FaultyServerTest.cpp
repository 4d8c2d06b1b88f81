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

class FaultyServerTest : public TProgramFolderTest, public testing::WithParamInterface<EFault> {};

}  // namespace

TEST_P(FaultyServerTest, IsReportedAndTriedAgainUntilItWorks) {
    TFaultyServer server(GetParam());
    TCodeTables tables;
    TMarketList markets;
    TCodeHandler codes(tables, markets);
    TQuotePrices prices(codes);
    TGDataCenter center(tables, markets, codes, prices);
    center.SetTimings(QuickTimings());
    TLoginAnswer login;
    login.Servers = {{0, QStringLiteral("期货"), QStringLiteral("127.0.0.1"), server.serverPort()}};

    const qsizetype lines = foundation::GetNetLog().size();
    center.Start(login);
    ASSERT_TRUE(WaitFor(
        [&] { return center.GetStatus()[0].Retries >= 2 || foundation::GetNetLog().size() > lines + 3; }));
    EXPECT_GT(foundation::GetNetLog().size(), lines);
    EXPECT_EQ(center.GetStatus()[0].HasBadTable, GetParam() == EFault::TableCutShort);
    server.Repair();
    ASSERT_TRUE(WaitFor([&] { return center.GetStatus()[0].State == ESessionState::Ready; }));
    EXPECT_EQ(prices.GetQuoteRecord({1, QStringLiteral("cu03")})->Last, 100);
}

INSTANTIATE_TEST_SUITE_P(Faults, FaultyServerTest,
                         testing::Values(EFault::HangsUp, EFault::StaysSilent, EFault::RefusesLogin,
                                         EFault::WrongFrameLength, EFault::HeaderCopyDiffers,
                                         EFault::BlockLiesAboutSize, EFault::TableCutShort,
                                         EFault::QuotesCutShort, EFault::PushCutShort));
