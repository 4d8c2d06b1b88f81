// Measures 100 spreads over 1,000 active codes for a second of market time; 100 ms mean a tenth of a core.
// Each code trades once a second, and sends a last price, a volume and a bid.

#include <benchmark/benchmark.h>

#include <QTemporaryDir>

#include "datacenter/Frames.h"
#include "datacenter/MarketData.h"
#include "platform/Paths.h"
#include "spreads/QYManager.h"

namespace {

using datacenter::TQuoteCode;

constexpr int Codes = 1000;
constexpr int Spreads = 100;
constexpr int ChangesPerSecond = 3 * Codes;

class TSilence : public datacenter::IMarketDataListener {
    void OnRealHQ(const datacenter::TDailyHQ&) override {}
    void OnQuotesUpdated() override {}
    void OnHisData(const datacenter::THisEventParam&) override {}
    void CodeReset(const TQuoteCode&) override {}
    void CodeTablesReloaded() override {}
};

TQuoteCode CodeAt(int index) {
    return {1, QStringLiteral("c%1").arg(index)};
}

/// Spreads with two codes each, and the four formulas of the delivered example.
class TWorld {
public:
    TWorld() {
        platform::SetAppFolder(folder_.path());
        datacenter::TByteWriter table;
        table.U32(1).U16(Codes);
        for (int i = 0; i < Codes; ++i) {
            const QString code = CodeAt(i).Code;
            const datacenter::TCodeFileRecord record{quint16(i), 1, 0, code, code, code, 2, true};
            QByteArray bytes(datacenter::TCodeFileRecord::WireSize, '\0');
            record.Write(bytes.data());
            table.Bytes(bytes);
        }
        platform::WriteFileSafely(platform::AppPath(QStringLiteral("FutureTable.dat")), table.Result());
        QString error;
        // Only uses names whose codes differ.
        for (int name = 0, made = 0; made < Spreads; ++name) {
            const TQuoteCode code = spreads::SpreadCode(QString::number(name));
            if (used_.contains(code)) continue;
            used_.insert(code);
            spreads::TTLItem item;
            item.Name = QString::number(name);
            item.Decimals = 2;
            item.Members = {{u'A', CodeAt(2 * made)}, {u'B', CodeAt(2 * made + 1)}};
            item.MainCode = CodeAt(2 * made);
            item.Formulas = {{6, QStringLiteral("B3-A3")},
                             {9, QStringLiteral("B6-A6")},
                             {14, QStringLiteral("B9-A10")},
                             {16, QStringLiteral("B10-A9")}};
            spreads::StoreSpread(
                {}, item, [](int field) { return QStringLiteral("F%1").arg(field); }, &error);
            ++made;
        }
        data_ = std::make_unique<datacenter::TMarketData>();
        for (int i = 0; i < Codes; ++i) {
            datacenter::TQuoteRecord& quote = *data_->Services().Prices.GetRecordByIndex(i);
            quote.Time = 1;
            quote.Last = quote.PrevSettlement = quote.Bid[0].Price = quote.Ask[0].Price = 1000 + i;
        }
        Book = std::make_unique<spreads::TQYManager>(data_->Services(), silence_);
    }
    ~TWorld() {
        Book.reset();
        platform::SetAppFolder({});
    }

    std::unique_ptr<spreads::TQYManager> Book;

private:
    QTemporaryDir folder_;
    QSet<TQuoteCode> used_;
    TSilence silence_;
    std::unique_ptr<datacenter::TMarketData> data_;
};

/// Handles all changes of a second. Every tenth run also recalculates all spreads.
void BusySecond(benchmark::State& state) {
    TWorld world;
    std::vector<datacenter::TDailyHQ> changes;
    for (int i = 0; i < ChangesPerSecond; ++i) {
        datacenter::TDailyHQ change;
        change.Code = CodeAt(i % Codes);
        change.Field = std::array<quint8, 3>{9, 10, 14}[size_t(i / Codes)];
        changes.push_back(change);
    }
    int run = 0;
    for (auto _ : state) {
        for (const datacenter::TDailyHQ& change : changes)
            for (const TQuoteCode& spread : world.Book->GetSpreadCodes(change.Code))
                benchmark::DoNotOptimize(world.Book->DeriveChanges(spread, change));
        if (run++ % 10 == 0) world.Book->ComputeAll();
    }
}
BENCHMARK(BusySecond)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
