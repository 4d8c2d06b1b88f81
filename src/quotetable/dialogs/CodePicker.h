#pragma once

#include "quotetable/model/QuoteModel.h"

/// The window "选择商品". Pages outside this library ask with pages::SelectQuoteCode.
namespace quotetable {

/// Empty when the user cancelled.
TPriceCode SelectPriceCode(TPriceGlobalData& model, QWidget* parent);
/// Several at once, in the order of their lines.
TPriceCodes SelectPriceCodes(TPriceGlobalData& model, QWidget* parent);

}  // namespace quotetable
