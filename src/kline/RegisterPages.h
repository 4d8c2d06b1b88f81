#pragma once

#include "pages/PageRegistry.h"

namespace kline {

/// Registers the pages "TChartPanel" and its small variant "TMiniChartPanel".
void RegisterPages(pages::TPageRegistry& registry);

}  // namespace kline
