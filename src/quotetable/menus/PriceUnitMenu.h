#pragma once

#include <QMenu>

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// Currencies and weight units for the price that a note shows. False for a note that has none to choose.
bool FillPriceUnitItems(QMenu& menu, TPriceGlobalData& model, int note);

}  // namespace quotetable
