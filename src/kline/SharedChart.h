#pragma once

#include "pages/SharedState.h"

namespace kline {

using pages::SharedChart;
using pages::TSharedChart;

}  // namespace kline
