#pragma once

#include "pages/PageRegistry.h"

namespace views {

/// Registers the pages with point-and-figure charts, with the years of a code in one chart, and with the
/// volume traded at each price.
void RegisterPages(pages::TPageRegistry& registry);

}  // namespace views
