#pragma once

#include "pages/PageRegistry.h"

namespace views {

/// Point-and-figure, multi-year, trade statistics by price and price distribution pages.
void RegisterPages(pages::TPageRegistry& registry);

}  // namespace views
