// Measures the time that a quote takes on the user-interface thread while 2,000 orders, triggers or rules for
// its code are armed, and none of them reacts.

#include <benchmark/benchmark.h>

#include "trading/AutoWorld.h"

using namespace trading;

namespace {

constexpr int Armed = 2000, ArmedSpreads = 1000;

void Quotes(benchmark::State& state, TAutoWorld& world) {
    double price = 100;
    for (auto _ : state) {
        price = price == 100 ? 101 : 100;
        world.Quote(CU, price, price + 1, price);
    }
    if (world.Sent.size() > size_t(Armed)) state.SkipWithError("something fired");
}

void NothingArmed(benchmark::State& state) {
    TAutoWorld world;
    Quotes(state, world);
}
BENCHMARK(NothingArmed);

void Stops(benchmark::State& state) {
    TAutoWorld world;
    for (int i = 0; i < Armed; ++i)
        world.Deal(world.Open(EBuySell::Buy, 5, {true, true, 10 + i * 0.01, 200 + i * 0.01, 0, 0}), 5);
    Quotes(state, world);
}
BENCHMARK(Stops)->Unit(benchmark::kMicrosecond);

void Triggers(benchmark::State& state) {
    TAutoWorld world;
    for (int i = 0; i < Armed; ++i) {
        TAutoEntry entry{EAutoKind::Trigger, {TAutoWorld::Leg(CU, EBuySell::Buy, 5)}};
        entry.Trigger.Kind = ETriggerKind::BuyLow;
        entry.Trigger.TriggerPrice = 10 + i * 0.01;
        world.Tables.Add(entry);
    }
    Quotes(state, world);
}
BENCHMARK(Triggers)->Unit(benchmark::kMicrosecond);

void Spreads(benchmark::State& state) {
    TAutoWorld world;
    for (int i = 0; i < ArmedSpreads; ++i) {
        TAutoEntry entry{EAutoKind::Spread,
                         {TAutoWorld::Leg(CU, EBuySell::Buy, 1), TAutoWorld::Leg(AL, EBuySell::Sell, 2),
                          TAutoWorld::Leg(ZN, EBuySell::Buy, 1)}};
        entry.Spread = {ESpreadKind::Bull, 1000.0 + i, 2000.0 + i, 0, 0};
        world.Tables.Add(entry);
    }
    world.Quote(AL, 1, 1, 50);
    world.Quote(ZN, 1, 1, 50);
    Quotes(state, world);
}
BENCHMARK(Spreads)->Unit(benchmark::kMicrosecond);

/// Measures the work for the same stops that is done every second. With `argument`, their price is reached,
/// but there are no buyers.
void Seconds(benchmark::State& state) {
    TAutoWorld world;
    for (int i = 0; i < Armed; ++i)
        world.Deal(world.Open(EBuySell::Buy, 5, {true, false, 90, 0, 0, 0}), 5);
    if (state.range(0) > 0) world.Quote(CU, 0, 81, 80);
    for (auto _ : state)
        world.Wait(1000);
    if (world.Sent.size() > size_t(Armed)) state.SkipWithError("something fired");
}
BENCHMARK(Seconds)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

/// All spreads have reached their closing value, but one leg can't be traded.
void HeldUpSpreads(benchmark::State& state) {
    TAutoWorld world;
    for (int i = 0; i < ArmedSpreads; ++i) {
        TAutoEntry entry{EAutoKind::Spread,
                         {TAutoWorld::Leg(CU, EBuySell::Buy, 1), TAutoWorld::Leg(AL, EBuySell::Sell, 1)}};
        entry.Spread = {ESpreadKind::Bull, 40, 60, 0, 0};
        world.Tables.Add(entry);
    }
    world.Quote(AL, 50, 51, 50);
    world.Quote(CU, 95, 96, 95);
    for (size_t i = 0; i < world.Sent.size(); ++i) {
        const QString no = QString::number(i + 1);
        world.Sent[i].Done({true, {}, EFate::Answered, {no}});
        world.Deal(no, 1);
    }
    world.Quote(AL, 50, 0, 30);
    Quotes(state, world);
}
BENCHMARK(HeldUpSpreads)->Unit(benchmark::kMicrosecond);

/// All stops react at once, including the counter's answers and deals.
void Crash(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        TAutoWorld world;
        for (int i = 0; i < Armed; ++i)
            world.Deal(world.Open(EBuySell::Buy, 5, {true, false, 90, 0, 0, 0}), 5);
        state.ResumeTiming();
        world.Quote(CU, 80, 81, 80);
        for (int i = 0; i < Armed; ++i) {
            const QString no = QString::number(Armed + i + 1);
            world.Sent[size_t(Armed + i)].Done({true, {}, EFate::Answered, {no}});
            world.Deal(no, 5);
        }
    }
}
BENCHMARK(Crash)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
