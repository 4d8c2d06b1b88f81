#pragma once

#include "quotetable/model/VisibleMarkets.h"

class QWidget;

namespace quotetable {

class TPriceGlobalData;

/// "自选板块设置": whole markets, sub-markets and single codes of the user's sectors. Opens at the sector;
/// one without a name lets the user choose, add and delete. Gives back the sector that was open last; false
/// when nothing changed.
bool ShowCustomMarketForm(TPriceGlobalData& model, TMarketName& sector, QWidget* parent);

}  // namespace quotetable
