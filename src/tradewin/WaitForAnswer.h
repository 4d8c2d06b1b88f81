#pragma once

#include "trading/CounterHub.h"

namespace tradewin {

/// Runs the request on another thread while quotes go on and every window is painted. Keys and clicks of that
/// time are forgotten: they were meant for windows that have changed since, and could confirm another order.
trading::TTradeAnswer WaitForAnswer(const trading::TTradeRequest& request);

}  // namespace tradewin
