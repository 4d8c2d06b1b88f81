#pragma once

#include <functional>

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// Gets the code of each spread that is quoted from now on, once the code tables hold it, and the code that
/// it had before; empty for a new one.
using TSpreadSaved =
    std::function<void(const datacenter::TQuoteCode& code, const datacenter::TQuoteCode& former)>;

/// "套利公式编辑": the user's spreads with their members and formulas. It begins with the chosen one.
void EditSpreads(TPriceGlobalData& model, QWidget* parent, const datacenter::TQuoteCode& chosen,
                 const TSpreadSaved& saved);

}  // namespace quotetable
