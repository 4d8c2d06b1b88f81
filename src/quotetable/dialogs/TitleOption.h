#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// Opens the window "抬头设置" for the layouts of a market and their columns. If the market is shown as a
/// tree, these are the tree's layouts. Updates all quote tables.
void EditTitleModes(TPriceGlobalData& model, TMarketHandle market, QWidget* parent);

}  // namespace quotetable
