#include "details/RegisterPages.h"

#include "details/DealListPane.h"
#include "details/DetailPage.h"

namespace details {

void RegisterPages(pages::TPageRegistry& registry) {
    registry.Add(QStringLiteral("TAcceptListGraph"),
                 {.Create = [](QWidget* parent, datacenter::TMarketServices& services) -> QWidget* {
                     return new TAcceptListGraph(services, parent);
                 }});
    registry.Add(QStringLiteral("TDetailData"),
                 {.Create = [chart = registry.LastChart](QWidget* parent,
                                                         datacenter::TMarketServices& services) -> QWidget* {
                      return new TDetailData(services, chart, parent);
                  },
                  .ReloadOnCode = false});
}

}  // namespace details
