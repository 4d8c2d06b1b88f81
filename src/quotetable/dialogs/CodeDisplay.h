#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// Opens the window "树形代码显示设置" for the categories of a market, in which the user also sets whether it
/// is shown as a tree. Updates all quote tables.
void ShowCodeDisplayDialog(TPriceGlobalData& model, TMarketHandle market, QWidget* parent);

}  // namespace quotetable
