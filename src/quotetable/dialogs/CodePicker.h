#pragma once

#include "quotetable/model/QuoteModel.h"

/// Opens the window "选择商品". Pages outside this library use `pages::SelectQuoteCode`.
namespace quotetable {

/// Lets the user choose a code. Empty if he cancels.
TPriceCode SelectPriceCode(TPriceGlobalData& model, QWidget* parent);
/// Lets the user choose several codes, which are returned in the order of the list.
TPriceCodes SelectPriceCodes(TPriceGlobalData& model, QWidget* parent);

}  // namespace quotetable
