#pragma once

#include "pages/PageRegistry.h"
#include "pages/ProgramParts.h"

namespace news {

/// News titles, information about codes, and web pages.
void RegisterPages(pages::TPageRegistry& registry);
void RegisterParts(pages::TPartRegistry& registry);

}  // namespace news
