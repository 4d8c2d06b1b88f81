#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// "挑选可见板块": which markets and sectors a price group offers as tabs, as TVisibleMarkets names them.
/// Deletes sectors too, after a question. False when nothing changed.
bool ShowVisibleMarketsDialog(TPriceGlobalData& model, QString& markets, QWidget* parent);

}  // namespace quotetable
