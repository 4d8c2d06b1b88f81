#pragma once

#include "pages/PageRegistry.h"

namespace details {

/// "TAcceptListGraph" and "TDetailData".
void RegisterPages(pages::TPageRegistry& registry);

}  // namespace details
