#pragma once

#include "pages/PageRegistry.h"

namespace quotetable {

/// "TZorvanPriceManager".
void RegisterPages(pages::TPageRegistry& registry);

}  // namespace quotetable
