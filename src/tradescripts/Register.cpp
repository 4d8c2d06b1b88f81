#include "tradescripts/Register.h"

namespace tradescripts {

void RegisterDesk(tradedesk::TDeskRegistry&) {}

}  // namespace tradescripts
