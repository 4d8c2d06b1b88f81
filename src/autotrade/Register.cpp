#include "autotrade/Register.h"

namespace autotrade {

void RegisterDesk(tradedesk::TDeskRegistry&) {}

}  // namespace autotrade
