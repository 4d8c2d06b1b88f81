#pragma once

#include <functional>

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// "套利公式编辑": the user's spreads with their members and formulas. `saved` gets the code of each one that
/// was stored, once the code tables hold it.
void EditSpreads(TPriceGlobalData& model, QWidget* parent,
                 const std::function<void(const TPriceCode& code)>& saved);

}  // namespace quotetable
