// Measures the model of the quote table with a market of 5,000 codes and 12,000 other codes.

#include <benchmark/benchmark.h>

#include <QApplication>

#include "BigMarket.h"
#include "quotetable/model/MarketRows.h"
#include "quotetable/model/SortRows.h"

namespace {

using namespace quotetable;
TPriceGlobalData& Model() {
    static TPriceGlobalData model(Program().Data->Services());
    return model;
}

/// Opens the model and a market, up to the rows that a grid shows first.
void OpenModelAndMarket(benchmark::State& state) {
    datacenter::TMarketServices& services = Program().Data->Services();
    for (auto _ : state) {
        TPriceGlobalData model(services);
        benchmark::DoNotOptimize(BuildMarketRows(TProgram::Market(model), model.Data()));
    }
}
BENCHMARK(OpenModelAndMarket)->Unit(benchmark::kMillisecond);

void SwitchToMarket(benchmark::State& state) {
    TPriceGlobalData& model = Model();
    for (auto _ : state) {
        TMarketInfo& market = TProgram::Market(model);
        model.Markets().RecheckMarketCodes(market);
        benchmark::DoNotOptimize(BuildMarketRows(market, model.Data()));
    }
}
BENCHMARK(SwitchToMarket)->Unit(benchmark::kMillisecond);

void SortMarket(benchmark::State& state) {
    const int column = static_cast<int>(state.range(0));
    for (auto _ : state) {
        TPriceCodes rows = TProgram::Market(Model()).Codes;
        SortRowsByColumn(rows, column, ESortDirection::Descending, Model().Data());
        benchmark::DoNotOptimize(rows);
    }
}
BENCHMARK(SortMarket)->Arg(datacenter::FieldName)->Arg(datacenter::FieldLast)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
