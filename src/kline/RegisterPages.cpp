#include "kline/RegisterPages.h"

#include "kline/page/ChartPanel.h"

namespace kline {

void RegisterPages(pages::TPageRegistry& registry) {
    for (const bool mini : {false, true})
        registry.Add(mini ? QStringLiteral("TMiniChartPanel") : QStringLiteral("TChartPanel"),
                     {.Create = [mini](QWidget* parent, datacenter::TMarketServices& services) -> QWidget* {
                          return new TChartPanel(services, parent, mini);
                      },
                      .SettingsFile = QStringLiteral("KLine.xml"),
                      .ReloadOnCode = false});
}

}  // namespace kline
