#include "tradesets/Register.h"

namespace tradesets {

void RegisterDesk(tradedesk::TDeskRegistry&) {}

}  // namespace tradesets
