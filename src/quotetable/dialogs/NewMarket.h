#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// "增加新用户板块": a new sector with its first layouts, which the caller saves. None when the user
/// cancelled.
TMarketHandle ShowNewMarketDialog(TPriceGlobalData& model, QWidget* parent);

}  // namespace quotetable
