// Measures tables of trades, for a quiet day with 2,000 and a busy one with 200,000. Opening and sorting may
// take longer with more trades; painting and scrolling must not.

#include <benchmark/benchmark.h>

#include <QApplication>

#include "details/BlockTable.h"
#include "details/DealRows.h"
#include "details/OwnerDrawGrid.h"

namespace {

using namespace details;

std::vector<datacenter::TTickRecord> MakeTicks(int count) {
    std::vector<datacenter::TTickRecord> ticks(static_cast<size_t>(count) + 1);
    for (int i = 1; i <= count; ++i) {
        datacenter::TTickRecord& tick = ticks[static_cast<size_t>(i)];
        tick.Time = 3918585600u + static_cast<quint32>(i) * 86400 / static_cast<quint32>(count + 1);
        tick.Volume = ticks[static_cast<size_t>(i) - 1].Volume + 1 + static_cast<quint32>(i * 7919 % 97);
        tick.Last = 5000 + i * 31 % 211;
        tick.BidOffset = static_cast<qint16>(i % 3);
        tick.AskOffset = static_cast<qint16>(2 - i % 3);
        tick.BidVolume = tick.AskVolume = 10;
    }
    return ticks;
}

std::vector<pages::TDeal> MakeDeals(std::span<const datacenter::TTickRecord> ticks) {
    pages::TDealReader reader;
    std::vector<pages::TDeal> deals;
    deals.reserve(ticks.size());
    for (const datacenter::TTickRecord& tick : ticks)
        if (const auto deal = reader.Take(tick)) deals.push_back(*deal);
    return deals;
}

struct TList {
    explicit TList(const benchmark::State& state)
        : Deals(MakeDeals(MakeTicks(static_cast<int>(state.range(0))))), Rows(Deals, Texts) {}

    pages::TDealTexts Texts;
    std::vector<pages::TDeal> Deals;
    TDealRows Rows;
};

void Open(benchmark::State& state) {
    const auto ticks = MakeTicks(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        const std::vector<pages::TDeal> deals = MakeDeals(ticks);
        const pages::TDealTexts texts;
        const TDealRows rows(deals, texts);
        TOwnerDrawGrid grid;
        grid.SetColumns(DealColumns(), std::vector(11, 60));
        grid.SetRows(&rows);
        grid.resize(900, 600);
        benchmark::DoNotOptimize(grid.grab());
    }
}
BENCHMARK(Open)->Arg(2000)->Arg(200000)->Unit(benchmark::kMillisecond);

void SortByVolume(benchmark::State& state) {
    const TList list(state);
    TOwnerDrawGrid grid;
    grid.SetColumns(DealColumns(), std::vector(11, 60));
    grid.SetRows(&list.Rows);
    for (auto _ : state)
        grid.ClickHeading(6);
}
BENCHMARK(SortByVolume)->Arg(2000)->Arg(200000)->Unit(benchmark::kMillisecond);

void SortByArrow(benchmark::State& state) {
    const TList list(state);
    TOwnerDrawGrid grid;
    grid.SetColumns(DealColumns(), std::vector(11, 60));
    grid.SetRows(&list.Rows);
    for (auto _ : state)
        grid.ClickHeading(7);
}
BENCHMARK(SortByArrow)->Arg(2000)->Arg(200000)->Unit(benchmark::kMillisecond);

void ScrollAPage(benchmark::State& state) {
    const TList list(state);
    TBlockTable table;
    table.SetColumns(Choose(DealColumns(), {0, 1, 2, 3, 4, 5, 6, 7, 8, 9}));
    table.SetValid(true);
    table.SetRows(&list.Rows);
    table.resize(1600, 1000);
    table.ShowNewest();
    int key = Qt::Key_PageUp;
    for (auto _ : state) {
        table.MoveBy(key);
        if (table.FirstRow() == 0) key = Qt::Key_PageDown;
        benchmark::DoNotOptimize(table.grab());
    }
}
BENCHMARK(ScrollAPage)->Arg(2000)->Arg(200000)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
