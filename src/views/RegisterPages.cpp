#include "views/RegisterPages.h"

#include "views/ox/OXPanel.h"
#include "views/prices/DifferentPriceDraw.h"
#include "views/prices/PricesStats.h"
#include "views/years/MuchyearPanel.h"

namespace views {

namespace {

template <typename TPage>
void Add(pages::TPageRegistry& registry, const char16_t* name, const QString& settingsFile) {
    registry.Add(QString::fromUtf16(name),
                 {.Create = [](QWidget* parent, datacenter::TMarketServices& services) -> QWidget* {
                      return new TPage(services, parent);
                  },
                  .SettingsFile = settingsFile});
}

}  // namespace

void RegisterPages(pages::TPageRegistry& registry) {
    registry.Add(QStringLiteral("TOXPanel"),
                 {.Create = [](QWidget* parent, datacenter::TMarketServices& services) -> QWidget* {
                      return new TOXPanel(services, parent);
                  },
                  .SettingsFile = QStringLiteral("ox.xml"),
                  .SettingsNode =
                      [](const QDomDocument& document) {
                          return document.documentElement().firstChildElement(QStringLiteral("OXGraphic"));
                      }});
    const QString stats = QStringLiteral("PricesStats_Config.XML");
    Add<TPricesStats>(registry, u"TPricesStats", stats);
    Add<TPricesStats1>(registry, u"TPricesStats1", stats);
    Add<TDifferentPriceDraw>(registry, u"TDifferentPriceDraw", QStringLiteral("DifferentPriceDraw.xml"));
    Add<TMuchyearPanel>(registry, u"TMuchyearPanel", QStringLiteral("muchyears.XML"));
}

}  // namespace views
