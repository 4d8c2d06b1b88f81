#include "news/RegisterPages.h"

#include "news/list/NewsGraph.h"
#include "news/list/NewsPart.h"
#include "news/web/NewsF10.h"
#include "news/web/WebPanel.h"

namespace news {

void RegisterPages(pages::TPageRegistry& registry) {
    using datacenter::TMarketServices;
    registry.Add(QStringLiteral("TNewsGraph_new"),
                 {.Create = [](QWidget* parent, TMarketServices& services) -> QWidget* {
                     return new TNewsGraph_new(services, parent);
                 }});
    registry.Add(QStringLiteral("TNewsF10"),
                 {.Create = [](QWidget* parent, TMarketServices& services) -> QWidget* {
                     return new TNewsF10(services, parent);
                 }});
    registry.Add(QStringLiteral("TWebPanel"), {.Create = [](QWidget* parent, TMarketServices&) -> QWidget* {
                     return new TWebPanel(parent);
                 }});
}

void RegisterParts(pages::TPartRegistry& registry) {
    registry.Add([](pages::IPartHost& host) { return std::make_unique<TNewsPart>(host); });
}

}  // namespace news
