#include <QTest>

#include "CodesFixture.h"
#include "datacenter/GDataCenter.h"
#include "datacenter/HistoryRequester.h"
#include "foundation/Log.h"
#include "platform/Clock.h"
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

/// A quote server for one code, with one fault until `Repair` is called.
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

/// A page that only wants the answer to its latest request.
struct TPage : QObject, IHistoryRequester {
    bool Wants(const TDataID&, const THisRequest& request) const override { return request.Count == Count; }
    int Count = 0;
};

class CenterTest : public TProgramFolderTest {
protected:
    void Start(const QTcpServer& server, const TSessionTimings& timings = QuickTimings()) {
        center_.SetTimings(timings);
        TLoginAnswer login;
        login.Servers = {{0, QStringLiteral("期货"), QStringLiteral("127.0.0.1"), server.serverPort()}};
        center_.Start(login);
    }
    bool IsReady() const { return center_.GetStatus()[0].State == ESessionState::Ready; }

    void Ask(TPage& page, int count) {
        page.Count = count;
        center_.RequestHisData(&page, {cu03_, EPeriodKind::Day, 1}, {2, -1, count});
    }

    const TQuoteCode cu03_{1, QStringLiteral("cu03")};
    TRecordingListener listener_;
    TCodeTables tables_;
    TMarketList markets_;
    TCodeHandler codes_{tables_, markets_};
    TQuotePrices prices_{codes_};
    TGDataCenter center_{tables_, markets_, codes_, prices_};
};

class FaultyServerTest : public CenterTest, public testing::WithParamInterface<EFault> {};

/// A server whose answers already include trades that it hasn't pushed yet.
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

/// A server that answers the first subscription without quotes.
class TIncompleteServer : public TScriptedServer {
public:
    TIncompleteServer()
        : TScriptedServer(MakeTable(5, {MakeCode(0, 1, QStringLiteral("cu03"))}),
                          QByteArray(TQuoteRecord::WireSize, '\0')) {}
    int Subscriptions = 0;
    void Push() {
        const QByteArray group = TByteWriter().U8(KindPush).U16(0).U32(1000).U8(1).U8(9).I32(7).Result();
        pushes_->write(EncodeFrame({PushChannel, 1000, group}));
    }

private:
    void Answer(QTcpSocket& socket, const TFrame& question) override {
        if (question.Channel == PushChannel) pushes_ = &socket;
        if (question.Payload[0] != KindSubscribe || ++Subscriptions > 1)
            return TScriptedServer::Answer(socket, question);
        const QByteArray none = TByteWriter().U8(KindSubscribe + KindAnswer).Bytes(PackBlock({})).Result();
        socket.write(EncodeFrame({PushChannel, 1000, none}));
    }

    QTcpSocket* pushes_ = nullptr;
};

/// A server that can hold back what it sends.
class TStallingServer : public TScriptedServer {
public:
    TStallingServer() : TScriptedServer(MakeTable(5, {MakeCode(0, 1, QStringLiteral("cu03"))}), {}) {}
    bool IsStalled = false;
    void Release() {
        IsStalled = false;
        for (const auto& send : std::exchange(held_, {}))
            send();
    }
    void Push(quint32 secondsAgo) { Send(*pushes_, PushChannel, QByteArray(1, char(KindPush)), secondsAgo); }

private:
    void Answer(QTcpSocket& socket, const TFrame& question) override {
        if (question.Channel == PushChannel) pushes_ = &socket;
        held_.push_back([this, &socket, question] { Send(socket, question.Channel, AnswerTo(question), 0); });
        if (!IsStalled) Release();
    }
    static void Send(QTcpSocket& socket, quint8 channel, const QByteArray& payload, quint32 secondsAgo) {
        const auto now = quint32(platform::ClockNow() / 1000);
        socket.write(EncodeFrame({channel, now - secondsAgo, payload}));
    }

    std::vector<std::function<void()>> held_;
    QTcpSocket* pushes_ = nullptr;
};

/// A server that never answers requests for history with one certain number of records.
class TForgetfulServer : public TScriptedServer {
public:
    TForgetfulServer() : TScriptedServer(MakeTable(5, {MakeCode(0, 1, QStringLiteral("cu03"))}), {}) {}
    static constexpr int Forgotten = 7;
    bool Forgets = true;
    int Unanswered = 0;

private:
    void Answer(QTcpSocket& socket, const TFrame& question) override {
        if (question.Payload[0] != KindHistory) return TScriptedServer::Answer(socket, question);
        const QByteArrayView asked = QByteArrayView(question.Payload).sliced(1);
        if (Forgets && asked.sliced(8, 4) == TByteWriter().I32(Forgotten).Result()) {
            ++Unanswered;
            return;
        }
        const QByteArray none = PackBlock({});
        socket.write(EncodeFrame(
            {question.Channel, 1000,
             TByteWriter().U8(KindHistory + KindAnswer).Bytes(asked).I32(0).Bytes(none).Result()}));
    }
};

}  // namespace

TEST_F(CenterTest, NobodyWaitsForAQuestionThatTheServerNeverAnswers) {
    TForgetfulServer server;
    Start(server);
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    center_.SetListener(&listener_);
    TPage stuck, other;
    Ask(stuck, server.Forgotten);
    ASSERT_TRUE(WaitFor([&] { return server.Unanswered == 2; })) << "once more by itself";

    constexpr int Questions = 20;
    QElapsedTimer time;
    time.start();
    for (int i = 1; i <= Questions; ++i) {
        Ask(stuck, server.Forgotten);  // the page still wants this answer
        Ask(other, 100 + i);
        ASSERT_TRUE(WaitFor([&] { return listener_.Answers.size() == size_t(i); })) << i;
    }
    EXPECT_LT(time.elapsed(), Questions * QuickTimings().Silence / 3);

    server.Forgets = false;
    Ask(stuck, server.Forgotten);
    EXPECT_TRUE(WaitFor([&] { return listener_.Answers.size() > Questions; }));
}

TEST_F(CenterTest, AQuestionIsAnsweredSoonAfterAStallInWhichNoneWas) {
    TForgetfulServer server;
    Start(server);
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    center_.SetListener(&listener_);
    TPage page;
    Ask(page, server.Forgotten);
    ASSERT_TRUE(WaitFor([&] { return server.Unanswered == 6; }));
    server.Forgets = false;
    EXPECT_TRUE(WaitFor([&] { return !listener_.Answers.empty(); }, 2 * QuickTimings().Silence));
}

TEST_F(CenterTest, WhatHasPiledUpIsNotOfNow) {
    TStallingServer server;
    TSessionTimings timings = QuickTimings();
    timings.Silence = 1000;
    Start(server, timings);
    ASSERT_TRUE(WaitFor([this] { return IsReady() && center_.IsCurrent(cu03_); }));
    center_.SetListener(&listener_);
    const auto isTold = [&] { return center_.IsCurrent(cu03_) && listener_.QuoteUpdates > 0; };

    server.Push(1);
    EXPECT_FALSE(WaitFor([&] { return !center_.IsCurrent(cu03_); }, 100));
    server.IsStalled = true;
    server.Push(6);
    EXPECT_TRUE(WaitFor([&] { return !center_.IsCurrent(cu03_); }));
    EXPECT_FALSE(WaitFor([&] { return center_.IsCurrent(cu03_); }, 100));
    server.Release();
    EXPECT_TRUE(WaitFor(isTold));

    // The same after the program itself was stalled.
    listener_.QuoteUpdates = 0;
    const auto endClock = qScopeGuard([] { platform::SetClockAhead(0); });
    platform::SetClockAhead(60000);
    EXPECT_FALSE(center_.IsCurrent(cu03_));
    EXPECT_TRUE(WaitFor(isTold));

    // A line that is always slow, with a server that doesn't answer.
    server.IsStalled = true;
    server.Push(6);
    EXPECT_TRUE(WaitFor([&] { return !center_.IsCurrent(cu03_); }));
    platform::SetClockAhead(60000 + timings.Silence);
    server.Push(6);
    EXPECT_TRUE(WaitFor([&] { return center_.IsCurrent(cu03_); }));
}

TEST_F(CenterTest, ARefreshThatFailsLeavesThePushesAlone) {
    TStallingServer server;
    Start(server);
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    server.close();  // only stops listening: open connections stay
    QTest::qWait(2 * QuickTimings().IdleClose);
    bool isDone = false;
    center_.RefreshQuotes({cu03_}, &center_, [&] { isDone = true; });
    EXPECT_TRUE(WaitFor([&] { return isDone; }));
    EXPECT_TRUE(IsReady());
    EXPECT_EQ(center_.GetStatus()[0].Retries, 0);
}

TEST_F(CenterTest, WhoeverLeavesSuchAQuestionWaitsOnlyAMoment) {
    TForgetfulServer server;
    TSessionTimings timings = QuickTimings();
    timings.Silence = 3000;
    Start(server, timings);
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    center_.SetListener(&listener_);
    TPage page;
    Ask(page, server.Forgotten);
    ASSERT_TRUE(WaitFor([&] { return server.Unanswered == 1; }));
    Ask(page, 1);
    EXPECT_TRUE(WaitFor([&] { return listener_.Answers.size() == 1; }, timings.Silence * 2 / 3));
}

// A snapshot that is newer than the pushes would make several trades appear as one in every list.
TEST_F(CenterTest, ASnapshotNeverOvertakesThePushes) {
    TEarlyServer server;
    center_.Subscribe({cu03_});
    Start(server);
    ASSERT_TRUE(WaitFor([&] { return center_.IsLive(cu03_); }));
    center_.SetListener(&listener_);
    server.Told = 30;
    center_.RefreshQuotes({cu03_}, &center_, [] {});
    const quint32& volume = prices_.GetQuoteRecord(cu03_)->Volume;
    ASSERT_TRUE(WaitFor([&] { return listener_.QuoteUpdates == 1; }));
    EXPECT_EQ(volume, 20u);
    EXPECT_TRUE(WaitFor([&] { return volume == 30; }));
}

TEST_F(CenterTest, ACodeWhoseQuoteIsMissingIsSubscribedAgainWhenItsPriceMoves) {
    TIncompleteServer server;
    center_.Subscribe({cu03_});
    center_.SetListener(&listener_);
    Start(server);
    ASSERT_TRUE(WaitFor([&] { return IsReady() && listener_.QuoteUpdates >= 2; }));
    EXPECT_FALSE(center_.IsLive(cu03_));
    listener_.OnChange = [&] { EXPECT_FALSE(center_.IsLive(cu03_)) << "its other fields may be old"; };
    for (int i = 0; i < 3; ++i)
        server.Push();
    EXPECT_TRUE(WaitFor([&] { return center_.IsLive(cu03_); }));
    EXPECT_EQ(listener_.Changes.size(), 3u);
    EXPECT_EQ(server.Subscriptions, 2);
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
