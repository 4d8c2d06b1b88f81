#pragma once

#include "tradedesk/TradeDesk.h"

namespace tradewin {

/// The trading password of the accounts at the counters.
QWidget* MakePasswordPage(tradedesk::ITradeDesk& desk);
/// Their settlement bills.
QWidget* MakeBillPage(tradedesk::ITradeDesk& desk);

}  // namespace tradewin
