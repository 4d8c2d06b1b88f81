// Measures how long it takes to pass one field change to every page.

#include <benchmark/benchmark.h>

#include "shell/ComponentList.h"

namespace {

/// A page that ignores the change, as pages do with codes that they don't show.
class TPage : public QObject, public pages::TPageComponent {
public:
    void OnRealHQ(const datacenter::TDailyHQ& change) override { seen_ += change.Field; }

private:
    quint64 seen_ = 0;
};

void HandOutChange(benchmark::State& state) {
    shell::TComponentList list;
    std::vector<std::unique_ptr<TPage>> pages(static_cast<size_t>(state.range(0)));
    for (auto& page : pages) {
        page = std::make_unique<TPage>();
        list.Add(page.get());
    }
    datacenter::TDailyHQ change{{1, QStringLiteral("cu03")}, {}, 10, 15, 0, 9, 50540};
    for (auto _ : state)
        list.OnRealHQ(change);
}
BENCHMARK(HandOutChange)->Arg(1)->Arg(10)->Arg(50);

}  // namespace
