// Measures a busy day with 200,000 trades, as a point-and-figure chart and as volumes by price, compared with
// only reading the trades.

#include <benchmark/benchmark.h>

#include <random>

#include "datacenter/TradingTimes.h"
#include "views/ox/Boxes.h"

namespace {

constexpr int Trades = 200000;

const std::vector<views::TOXPoint>& Day() {
    static const std::vector<views::TOXPoint> points = [] {
        std::mt19937 random(1);
        std::vector<views::TOXPoint> day;
        qint32 price = 50000;
        for (int i = 0; i < Trades; ++i) {
            price += qint32(random() % 5) - 2;
            day.push_back({foundation::TSec1900(i), price});
        }
        return day;
    }();
    return points;
}

void WalkOnly(benchmark::State& state) {
    for (auto _ : state) {
        qint64 sum = 0;
        for (const views::TOXPoint& point : Day())
            benchmark::DoNotOptimize(sum += point.Price);
    }
}
BENCHMARK(WalkOnly)->Unit(benchmark::kMillisecond);

void Columns(benchmark::State& state) {
    views::TOXBoxes boxes;
    for (auto _ : state) {
        boxes.Start(5, 2);
        for (const views::TOXPoint& point : Day())
            boxes.Add(point);
        benchmark::DoNotOptimize(boxes.ColumnCount());
    }
}
BENCHMARK(Columns)->Unit(benchmark::kMillisecond);

void VolumeByPrice(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<datacenter::TPriceStatRow> rows;
        for (const views::TOXPoint& point : Day())
            datacenter::AddPriceStat(rows, point.Price, 3, 1, point.Price % 3);
        benchmark::DoNotOptimize(rows);
    }
}
BENCHMARK(VolumeByPrice)->Unit(benchmark::kMillisecond);

}  // namespace
