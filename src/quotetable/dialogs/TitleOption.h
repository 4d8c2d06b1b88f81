#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// "抬头设置": the layouts of a market, or of its tree while it is shown as one, and their columns. Every
/// quote table follows.
void EditTitleModes(TPriceGlobalData& model, TMarketHandle market, QWidget* parent);

}  // namespace quotetable
