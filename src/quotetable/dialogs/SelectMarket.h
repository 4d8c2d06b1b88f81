#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// "选择板块": a sector of the user, read from its file where need be. None when there was no choice.
TMarketHandle ShowSelectMarketDialog(TPriceGlobalData& model, QWidget* parent);

}  // namespace quotetable
