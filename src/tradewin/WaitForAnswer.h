#pragma once

#include "trading/CounterHub.h"

namespace tradewin {

/// Runs the request on another thread and waits for its answer, while quotes and windows are updated. Keys
/// and clicks are dropped: meant for windows that have changed since, they could confirm another order.
trading::TTradeAnswer WaitForAnswer(const trading::TTradeRequest& request);

}  // namespace tradewin
