#pragma once

#include <QMenu>

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// Fills the menu with currencies and weight units for the price that a note shows. Returns false if there is
/// nothing to choose.
bool FillPriceUnitItems(QMenu& menu, TPriceGlobalData& model, int note);

}  // namespace quotetable
