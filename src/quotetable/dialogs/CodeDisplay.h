#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// "树形代码显示设置": the categories of a market, and whether it is shown by them. Every quote table
/// follows.
void ShowCodeDisplayDialog(TPriceGlobalData& model, TMarketHandle market, QWidget* parent);

}  // namespace quotetable
