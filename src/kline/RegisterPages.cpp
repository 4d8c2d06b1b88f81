#include "kline/RegisterPages.h"

#include "kline/page/ChartPanel.h"
#include "kline/page/ChartSettings.h"

namespace kline {

void RegisterPages(pages::TPageRegistry& registry) {
    const auto commons = std::make_shared<TChartCommons>();
    commons->Last = registry.LastChart;
    for (const bool mini : {false, true})
        registry.Add(
            mini ? QStringLiteral("TMiniChartPanel") : QStringLiteral("TChartPanel"),
            {.Create = [mini, commons](QWidget* parent, datacenter::TMarketServices& services) -> QWidget* {
                 ReadChartCommons(*commons);
                 return new TChartPanel(services, commons, parent, mini);
             },
             .SettingsFile = QStringLiteral("KLine.xml"),
             .ReloadOnCode = false,
             .ReloadOnRefresh = true});
}

}  // namespace kline
