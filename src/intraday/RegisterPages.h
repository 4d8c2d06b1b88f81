#pragma once

#include "pages/PageRegistry.h"

namespace intraday {

/// Registers the pages "分时走势", "分时小图" and "闪电图".
void RegisterPages(pages::TPageRegistry& registry);

}  // namespace intraday
