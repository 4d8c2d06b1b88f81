#pragma once

#include "pages/PageRegistry.h"

namespace quotetable {

/// Registers the quote table as the page "TZorvanPriceManager", and the window in which other pages let the
/// user choose a code.
void RegisterPages(pages::TPageRegistry& registry);

}  // namespace quotetable
