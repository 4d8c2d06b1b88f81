// Measures a visible quote table with the market of 5,000 codes.

#include <benchmark/benchmark.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QThread>

#include "BigMarket.h"
#include "quotetable/group/PriceManager.h"

namespace {

using namespace quotetable;

/// Counts the paints and other events of the grid.
class TWitness : public QObject {
public:
    explicit TWitness(TPriceGrid& grid) {
        grid.viewport()->installEventFilter(this);
        connect(&grid, &TPriceGrid::LayoutChanged, this, [this] { ++Layouts; });
        connect(&grid, &TPriceGrid::ContentsChanged, this, [this] { ++Refreshes; });
    }
    bool eventFilter(QObject*, QEvent* event) override {
        Paints += event->type() == QEvent::Paint;
        return false;
    }
    int Layouts = 0;
    int Paints = 0;
    int Refreshes = 0;
};

TZorvanPriceManager& Page() {
    static auto* page = [] {
        auto* created = new TZorvanPriceManager(Program().Data->Services());
        created->LoadSettings({});
        created->SetVisibleMarketsText(QStringLiteral("现货=82"));
        created->resize(1900, 1000);
        created->show();
        return created;
    }();
    return *page;
}

void WaitForPaint(const TWitness& witness) {
    for (const int before = witness.Paints; witness.Paints == before;)
        QApplication::processEvents();
}

/// Measures the time from the click on the market's tab to the painted rows.
void OpenMarket(benchmark::State& state) {
    TZorvanPriceManager& page = Page();
    TWitness witness(page.Grid());
    for (auto _ : state) {
        state.PauseTiming();
        page.MarketTabs().SetTabIndex(0);
        WaitForPaint(witness);
        witness.Layouts = witness.Paints = 0;
        state.ResumeTiming();
        page.MarketTabs().SetTabIndex(2);
        WaitForPaint(witness);
    }
    state.counters["layouts"] = witness.Layouts;
    state.counters["paints"] = witness.Paints;
    state.counters["codes"] = page.Grid().CodeCount();
}
BENCHMARK(OpenMarket)->Unit(benchmark::kMillisecond);

/// Sends 20,000 field changes in one second, a quarter of them for visible codes. Measures how busy the
/// window is, and how long a key press has to wait at most.
void FieldChanges(benchmark::State& state) {
    constexpr int changes = 20000;
    TZorvanPriceManager& page = Page();
    page.MarketTabs().SetTabIndex(2);
    TWitness witness(page.Grid());
    page.Grid().InvalidateGrid();
    WaitForPaint(witness);
    const TPriceCodes& codes = page.Grid().GetAllCodes();
    const int fields[]{datacenter::FieldLast, datacenter::FieldVolume, datacenter::FieldBid1,
                       datacenter::FieldAsk1};
    for (auto _ : state) {
        witness.Layouts = witness.Paints = witness.Refreshes = 0;
        qint64 longest = 0;
        QElapsedTimer time;
        time.start();
        for (int sent = 0; sent < changes;) {
            const qint64 before = time.nsecsElapsed();
            for (; sent < before / 50000 && sent < changes; ++sent) {
                datacenter::TDailyHQ change;
                const size_t shown = size_t(sent) % 32;
                change.Code = codes[sent % 4 == 0 ? shown : size_t(sent) % codes.size()].Code;
                change.Field = quint8(fields[sent / 4 % 4]);
                page.OnRealHQ(change);
            }
            QApplication::processEvents();
            longest = std::max(longest, time.nsecsElapsed() - before);
            QThread::usleep(500);  // leaves the rest of the processor time free
        }
        state.counters["longest_ms"] = double(longest) / 1e6;
        state.counters["seconds"] = double(time.elapsed()) / 1000;
    }
    state.counters["refreshes"] = witness.Refreshes;
    state.counters["layouts"] = witness.Layouts;
    state.counters["paints"] = witness.Paints;
}
BENCHMARK(FieldChanges)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Measures what a notification of one change costs in this page.
void OneChange(benchmark::State& state) {
    TZorvanPriceManager& page = Page();
    datacenter::TDailyHQ change;
    change.Code = page.Grid().GetAllCodes()[size_t(state.range(0))].Code;
    change.Field = datacenter::FieldLast;
    for (auto _ : state)
        page.OnRealHQ(change);
}
BENCHMARK(OneChange)->Arg(1)->Arg(4000);

}  // namespace
