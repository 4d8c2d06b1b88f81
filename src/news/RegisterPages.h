#pragma once

#include "pages/PageRegistry.h"
#include "pages/ProgramParts.h"

namespace news {

/// Adds the pages for news titles, for information about codes, and for web pages.
void RegisterPages(pages::TPageRegistry& registry);
void RegisterParts(pages::TPartRegistry& registry);

}  // namespace news
