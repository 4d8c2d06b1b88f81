// What it costs to hand one field change to every page.

#include <benchmark/benchmark.h>

#include "shell/ComponentList.h"

namespace {

/// Looks at the change and leaves it, as a page does with codes that it doesn't show.
class TPage : public QObject, public pages::IPageComponent {
public:
    void OnRealHQ(const datacenter::TDailyHQ& change) override { seen_ += change.Field; }
    void SetMainForm(pages::IMainFormV3*) override {}
    pages::IMainFormV3* GetMainForm() override { return nullptr; }
    QList<datacenter::TQuoteCode> GetCodes() override { return {}; }
    void SetCode(const datacenter::TQuoteCode&) override {}
    datacenter::TQuoteCode GetCode() override { return {}; }
    void OnQuotesUpdated() override {}
    void OnHisData(const datacenter::THisEventParam&) override {}
    void LoadSettings(QDomElement) override {}
    void Reload() override {}
    void SaveSettings(QDomElement) override {}
    void SetStyle(const QString&) override {}
    QString GetStyleFile() override { return {}; }
    void SetActive(bool) override {}
    void SetUseSelfCode(bool) override {}
    bool GetUseSelfCode() override { return false; }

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
