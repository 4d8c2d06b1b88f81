#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// Opens the window "挑选可见板块", in which the user chooses the markets and sectors that a price group
/// offers as tabs, and can also delete sectors. `markets` is a text of `TVisibleMarkets`. Returns false if
/// nothing has changed.
bool ShowVisibleMarketsDialog(TPriceGlobalData& model, QString& markets, QWidget* parent);

}  // namespace quotetable
