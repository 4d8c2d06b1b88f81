#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// Opens the window "持仓信息", a form for a position in this code. The position is neither stored nor sent,
/// so no menu opens the window. With `choosesContract`, the user chooses the contract himself.
void ShowPositionInfo(TPriceGlobalData& model, const datacenter::TQuoteCode& code, QWidget* parent,
                      bool choosesContract = false);

}  // namespace quotetable
