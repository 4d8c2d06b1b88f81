// Measures how many field changes per second one core can take from the socket to ten pages, and how long
// each stage takes. A server on another thread sends as fast as possible. Only the processor time of the
// receiving thread counts, so other load on the computer matters little.

#include <QCoreApplication>
#include <QTemporaryDir>
#include <QThread>

#include <cstdio>
#include <ctime>

#include "datacenter/GDataCenter.h"
#include "datacenter/ScriptedServer.h"
#include "platform/Paths.h"
#include "support/WaitFor.h"

using namespace datacenter;

namespace {

constexpr int CodeCount = 200;  // the cache has ticks and minutes of all
constexpr int PageCount = 10;
constexpr int GroupsPerFrame = 8;
constexpr int FrameCount = 70000;
constexpr foundation::TSec1900 Morning = 3918622500;  // 2024-03-05 10:15:00
constexpr quint8 TradeFields[] = {9, 10, 11, 12, 13, 14, 15, 16, 17};
constexpr double ChangeCount = double(FrameCount) * GroupsPerFrame * std::size(TradeFields);

double ThreadSeconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

template <typename TWork>
double Measure(TWork&& work) {
    const double start = ThreadSeconds();
    work();
    return ThreadSeconds() - start;
}

QByteArray MakeTable() {
    std::vector<TCodeFileRecord> records(CodeCount);
    for (int index = 0; index < CodeCount; ++index) {
        TCodeFileRecord& record = records[static_cast<size_t>(index)];
        record.LocalIndex = static_cast<quint16>(index);
        record.Market = 1;
        record.NumericCode = QStringLiteral("cu%1").arg(index, 4, 10, QLatin1Char('0'));
        record.InUse = true;
    }
    return TByteWriter()
        .U32(5)
        .U16(CodeCount)
        .Bytes(WriteRecords(std::span<const TCodeFileRecord>(records)))
        .Result();
}

QByteArray MakeQuotes() {
    std::vector<TQuoteRecord> records(CodeCount);
    for (int index = 0; index < CodeCount; ++index)
        records[static_cast<size_t>(index)].LocalIndex = static_cast<quint16>(index);
    return WriteRecords(std::span<const TQuoteRecord>(records));
}

/// Makes trades of one code after the other. Each changes nine fields.
QByteArray MakePushes() {
    QByteArray bytes;
    int trade = 0;
    for (int frame = 0; frame < FrameCount; ++frame) {
        TByteWriter payload;
        payload.U8(KindPush);
        for (int group = 0; group < GroupsPerFrame; ++group, ++trade) {
            const int round = trade / CodeCount + 1;
            payload.U16(static_cast<quint16>(trade % CodeCount))
                .U32(Morning + static_cast<quint32>(round))
                .U8(static_cast<quint8>(std::size(TradeFields)));
            for (const quint8 field : TradeFields)
                payload.U8(field).I32(field == FieldVolume ? round * 3 : 50000 + (round * 7 + field) % 50);
        }
        bytes += EncodeFrame({PushChannel, Morning, payload.Result()});
    }
    return bytes;
}

/// A page that does what pages do with most notifications: check the code and ignore them.
class TPage {
public:
    explicit TPage(const TQuoteCode& code) : code_(code) {}
    virtual ~TPage() = default;
    virtual void OnRealHQ(const TDailyHQ& change) {
        if (change.Code == code_ && change.Field == FieldLast) ++taken_;
        ++seen_;
    }
    qint64 Seen() const { return seen_; }

private:
    TQuoteCode code_;
    qint64 taken_ = 0, seen_ = 0;
};

/// Passes changes to the pages like the main window: the last page first, and each call with an exception
/// handler.
class TPages : public IMarketDataListener {
public:
    TPages() {
        for (int page = 0; page < PageCount; ++page)
            pages_.push_back(std::make_unique<TPage>(TQuoteCode{1, QStringLiteral("cu000%1").arg(page)}));
    }
    void OnRealHQ(const TDailyHQ& change) override {
        for (auto page = pages_.rbegin(); page != pages_.rend(); ++page) {
            try {
                (*page)->OnRealHQ(change);
            } catch (const std::exception&) {
            }
        }
    }
    void OnQuotesUpdated() override {}
    void OnHisData(const THisEventParam&) override {}
    void CodeReset(const TQuoteCode&) override {}
    void CodeTablesReloaded() override {}
    qint64 Seen() const { return pages_.front()->Seen(); }

private:
    std::vector<std::unique_ptr<TPage>> pages_;
};

/// A server that sends all pushes right after the answer to the subscription.
class TFloodServer : public TScriptedServer {
public:
    explicit TFloodServer(const QByteArray& pushes)
        : TScriptedServer(MakeTable(), MakeQuotes()), pushes_(pushes) {}

private:
    void Answer(QTcpSocket& socket, const TFrame& question) override {
        TScriptedServer::Answer(socket, question);
        if (question.Payload[0] == KindSubscribe) socket.write(pushes_);
    }
    const QByteArray pushes_;
};

/// The services without connections, to measure each stage separately.
struct TServices {
    TServices() {
        tables.SetTable(EServerKind::Futures, MakeTable());
        markets.SetDocument("<Markets><Market Id='1' Use='TRUE'/></Markets>");
    }
    void FillHistory() {
        for (const TCodeItem& item : tables.GetItems()) {
            for (const EPeriodKind kind : {EPeriodKind::Ticks, EPeriodKind::Minutes})
                history.Store({item.Code, kind, 0}, {}, -1, {}, foundation::Sec1900DayStart(Morning));
        }
    }

    TCodeTables tables;
    TMarketList markets;
    TCodeHandler codes{tables, markets};
    TQuotePrices prices{codes};
    THistoryCache history;
    std::function<void(const TDailyHQ&)> dispatch = [](const TDailyHQ&) {};
    TPushFeed feed{codes, prices, history, [this](const TDailyHQ& change) { dispatch(change); }};
};

/// The last stage that is measured.
enum class EStage { Cut, Store, GrowHistory, Dispatch };

double MeasureUpTo(EStage stage, const QByteArray& pushes) {
    constexpr qsizetype readSize = 65536;
    TServices services;
    TPages pages;
    if (stage >= EStage::GrowHistory) services.FillHistory();
    if (stage == EStage::Dispatch)
        services.dispatch = [&pages](const TDailyHQ& change) { pages.OnRealHQ(change); };
    TFrameReader reader;
    return Measure([&] {
        for (qsizetype at = 0; at < pushes.size(); at += readSize) {
            reader.Append(QByteArrayView(pushes).sliced(at, std::min(readSize, pushes.size() - at)));
            while (const std::optional<TFrame> frame = reader.Next()) {
                if (stage == EStage::Cut) continue;
                services.feed.Apply(EServerKind::Futures, QByteArrayView(frame->Payload).sliced(1));
            }
        }
    });
}

/// Measures all stages together. The pages must get every change.
double MeasureAll(const QByteArray& pushes) {
    quint16 port = 0;
    QThread thread;
    QObject onThread;
    onThread.moveToThread(&thread);
    thread.start();
    std::unique_ptr<TFloodServer> server;
    QMetaObject::invokeMethod(
        &onThread,
        [&] {
            server = std::make_unique<TFloodServer>(pushes);
            port = server->serverPort();
        },
        Qt::BlockingQueuedConnection);

    TServices services;
    TGDataCenter center(services.tables, services.markets, services.codes, services.prices);
    TPages pages;
    center.SetListener(&pages);
    TLoginAnswer login;
    login.Servers = {{0, {}, QStringLiteral("127.0.0.1"), port}};
    center.Start(login);
    std::vector<TQuoteCode> codes;
    for (const TCodeItem& item : services.tables.GetItems())
        codes.push_back(item.Code);
    WaitFor([&] { return center.IsConnected(); });
    center.Subscribe(codes);
    bool complete = false;
    const double seconds = Measure(
        [&] { complete = WaitFor([&] { return pages.Seen() >= static_cast<qint64>(ChangeCount); }, 60000); });
    center.Stop();
    QMetaObject::invokeMethod(
        &onThread, [&] { server.reset(); }, Qt::BlockingQueuedConnection);
    thread.quit();
    thread.wait();
    return complete ? seconds : -1;
}

void Print(const char* stage, double seconds, double whole) {
    std::printf("  %-34s %6.1f ns a change  %5.1f %%\n", stage, seconds / ChangeCount * 1e9,
                seconds / whole * 100);
}

void MeasureTexts() {
    TServices services;
    for (int index = 0; index < CodeCount; ++index) {
        TQuoteRecord& quote = *services.prices.GetRecordByIndex(index);
        quote.Time = Morning;
        quote.PrevSettlement = 50000;
        quote.Last = 50000 + index;
        quote.Volume = quote.OpenInterest = 1000;
    }
    constexpr int rounds = 200;
    constexpr int fields[] = {0, 3, 9, 10, 37, 38};
    qsizetype length = 0;
    const double seconds = Measure([&] {
        for (int round = 0; round < rounds; ++round) {
            for (const TCodeItem& item : services.tables.GetItems()) {
                for (const int field : fields)
                    length += services.prices.GetFieldText(item.Code, field).Text.size();
            }
        }
    });
    std::printf("Texts of cells: %.0f ns each (%lld characters)\n",
                seconds / (rounds * CodeCount * double(std::size(fields))) * 1e9,
                static_cast<long long>(length));
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    platform::SetAppFolder(folder.path());

    const QByteArray pushes = MakePushes();
    MeasureUpTo(EStage::Dispatch, pushes);  // warms up the caches
    const double cutting = MeasureUpTo(EStage::Cut, pushes);
    const double storing = MeasureUpTo(EStage::Store, pushes);
    const double growing = MeasureUpTo(EStage::GrowHistory, pushes);
    const double dispatching = MeasureUpTo(EStage::Dispatch, pushes);
    const double whole = MeasureAll(pushes);
    if (whole < 0) {
        std::fprintf(stderr, "Not all changes reached the pages.\n");
        return 1;
    }

    std::printf("%.1f million field changes a second from the socket to the last of %d pages\n",
                ChangeCount / whole / 1e6, PageCount);
    Print("socket and event loop", whole - dispatching, whole);
    Print("frame cutting", cutting, whole);
    Print("decoding and storing", storing - cutting, whole);
    Print("cache growth", growing - storing, whole);
    Print("dispatch", dispatching - growing, whole);
    MeasureTexts();
    return 0;
}
