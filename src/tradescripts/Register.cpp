#include "tradescripts/Register.h"

#include "tradescripts/ScriptDesk.h"

namespace tradescripts {

void RegisterDesk(tradedesk::TDeskRegistry& registry) {
    registry.Add([](tradedesk::ITradeDesk& desk) { desk.AddService(std::make_unique<TScriptDesk>(desk)); });
}

}  // namespace tradescripts
