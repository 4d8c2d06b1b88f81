#pragma once

#include "pages/PageRegistry.h"

namespace details {

/// Registers the pages "TAcceptListGraph" and "TDetailData".
void RegisterPages(pages::TPageRegistry& registry);

}  // namespace details
