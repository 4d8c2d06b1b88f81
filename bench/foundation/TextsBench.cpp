// Compares the text functions for the cells of a quote table with those of Qt.

#include "foundation/Texts.h"
#include "foundation/Times.h"
#include "platform/Gbk.h"

#include <benchmark/benchmark.h>

#include <QStringEncoder>

using namespace foundation;

static void PriceText(benchmark::State& state) {
    qint64 price = 50540;
    for (auto _ : state)
        benchmark::DoNotOptimize(ScaledIntToText(++price, 2));
}
BENCHMARK(PriceText);

static void PriceTextByQt(benchmark::State& state) {
    qint64 price = 50540;
    for (auto _ : state)
        benchmark::DoNotOptimize(QString::number(double(++price) / 100, 'f', 2));
}
BENCHMARK(PriceTextByQt);

static void PercentText(benchmark::State& state) {
    double value = 0.10;
    for (auto _ : state)
        benchmark::DoNotOptimize(FixedText(value += 0.0137, 2));
}
BENCHMARK(PercentText);

static void PercentTextByQt(benchmark::State& state) {
    double value = 0.10;
    for (auto _ : state)
        benchmark::DoNotOptimize(QString::number(value += 0.0137, 'f', 2));
}
BENCHMARK(PercentTextByQt);

static void NameToGbk(benchmark::State& state) {
    const QString name = QStringLiteral("果品十二月合约");
    for (auto _ : state)
        benchmark::DoNotOptimize(platform::ToGbk(name));
}
BENCHMARK(NameToGbk);

static void NameToGbkByQt(benchmark::State& state) {
    const QString name = QStringLiteral("果品十二月合约");
    for (auto _ : state) {
        QStringEncoder encoder("GBK");
        benchmark::DoNotOptimize(QByteArray(encoder(name)));
    }
}
BENCHMARK(NameToGbkByQt);

static void Initials(benchmark::State& state) {
    const QString name = QStringLiteral("果品十二月合约");
    for (auto _ : state)
        benchmark::DoNotOptimize(TextToInitials(name));
}
BENCHMARK(Initials);

static void Clock(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(PcNow());
}
BENCHMARK(Clock);

static void TimeText(benchmark::State& state) {
    TSec1900 time = 3918622500u;
    for (auto _ : state)
        benchmark::DoNotOptimize(Sec1900ToText(++time, true));
}
BENCHMARK(TimeText);
