// Measures the window for choosing a code, with 17,000 codes.

#include <benchmark/benchmark.h>

#include <QApplication>
#include <QLineEdit>

#include "BigMarket.h"
#include "quotetable/dialogs/CodeChooser.h"

namespace {

using quotetable::TCodeChooser;

void OpenPicker(benchmark::State& state) {
    quotetable::TPriceGlobalData model(Program().Data->Services());
    for (auto _ : state) {
        TCodeChooser chooser(model, false);
        chooser.resize(600, 400);
        chooser.show();
        chooser.grab();
    }
}
BENCHMARK(OpenPicker)->Unit(benchmark::kMillisecond);

void TypeOneKey(benchmark::State& state) {
    quotetable::TPriceGlobalData model(Program().Data->Services());
    TCodeChooser chooser(model, false);
    chooser.show();
    auto& filter = *chooser.findChild<QLineEdit*>();
    for (auto _ : state) {
        filter.setText(QStringLiteral("8"));
        state.PauseTiming();
        filter.clear();
        state.ResumeTiming();
    }
}
BENCHMARK(TypeOneKey)->Unit(benchmark::kMillisecond);

}  // namespace
