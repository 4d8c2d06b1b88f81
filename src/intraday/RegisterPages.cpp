#include "intraday/RegisterPages.h"

#include "intraday/page/DailyPanel.h"
#include "intraday/tick/TickPanel.h"

namespace intraday {

namespace {

template <typename TPage>
pages::TPageClass PageClass(const QString& settingsFile) {
    return {.Create = [](QWidget* parent, datacenter::TMarketServices& services) -> QWidget* {
                return new TPage(services, parent);
            },
            .SettingsFile = settingsFile,
            .SettingsNode =
                [](const QDomDocument& document) {
                    return document.documentElement().firstChildElement().firstChildElement();
                },
            .ReloadOnCode = false,  // `SetCode` already loads the data
            .ReloadOnRefresh = true};
}

}  // namespace

void RegisterPages(pages::TPageRegistry& registry) {
    registry.Add(QStringLiteral("TDailyPanel"), PageClass<TDailyPanel>(QStringLiteral("Daily.XML")));
    registry.Add(QStringLiteral("TMiniDailyPanel"), PageClass<TMiniDailyPanel>(QStringLiteral("Daily.XML")));
    pages::TPageClass tick = PageClass<TTickPanel2>(QStringLiteral("Tick2.xml"));
    tick.SettingsNode = {};
    registry.Add(QStringLiteral("TTickPanel2"), std::move(tick));
}

}  // namespace intraday
