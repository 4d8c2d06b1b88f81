#pragma once

#include "tradedesk/TradeDesk.h"

namespace tradewin {

/// A page that changes the trading passwords of the accounts at the counters.
QWidget* MakePasswordPage(tradedesk::ITradeDesk& desk);
/// A page with the settlement bills of the accounts at the counters.
QWidget* MakeBillPage(tradedesk::ITradeDesk& desk);

}  // namespace tradewin
