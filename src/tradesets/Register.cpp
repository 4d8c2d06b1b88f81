#include "tradesets/Register.h"

#include "tradesets/ZssPages.h"
#include "tradesets/ZyqPages.h"

namespace tradesets {

void RegisterDesk(tradedesk::TDeskRegistry& registry) {
    registry.Add([](tradedesk::ITradeDesk& desk) {
        for (const auto& [section, make] :
             {std::pair(ZssSection, &MakeZssPages), {ZyqSection, &MakeZyqPages}}) {
            if (desk.GetSession().Servers().ReadOption(section, QStringLiteral("Host")).isEmpty()) continue;
            TPageSetView* const pages = make(desk);
            desk.AddPages(pages->Account().Set().Caption, pages);
        }
    });
}

}  // namespace tradesets
