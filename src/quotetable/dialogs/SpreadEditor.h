#pragma once

#include <functional>

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// Called for each spread that is quoted from now on, when the code tables have its code. `former` is the
/// code that it had before; empty for a new one.
using TSpreadSaved =
    std::function<void(const datacenter::TQuoteCode& code, const datacenter::TQuoteCode& former)>;

/// Opens the window "套利公式编辑" for the user's spreads, with their members and formulas. The spread
/// `chosen` is selected at first.
void EditSpreads(TPriceGlobalData& model, QWidget* parent, const datacenter::TQuoteCode& chosen,
                 const TSpreadSaved& saved);

}  // namespace quotetable
