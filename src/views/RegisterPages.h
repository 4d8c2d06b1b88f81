#pragma once

#include "pages/PageRegistry.h"

namespace views {

/// Registers the pages for point-and-figure, years over each other, and trades by price.
void RegisterPages(pages::TPageRegistry& registry);

}  // namespace views
