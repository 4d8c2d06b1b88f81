#pragma once

#include "quotetable/model/VisibleMarkets.h"

class QWidget;

namespace quotetable {

class TPriceGlobalData;

/// Opens the window "自选板块设置", in which the user chooses whole markets, sub-markets and single codes for
/// `sector`. If that has no name, he can also switch between sectors, add and delete them. Returns false if
/// nothing has changed, else `sector` is the one shown last.
bool ShowCustomMarketForm(TPriceGlobalData& model, TMarketName& sector, QWidget* parent);

}  // namespace quotetable
