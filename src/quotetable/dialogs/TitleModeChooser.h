#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// Layouts to choose from: the built-in ones, those of the list, and those of every market, each name once.
/// Where names meet, the list's layout counts.
TTitleModes CollectTitleModes(const TPriceGlobalData& model, const TTitleModes& own);

/// "抬头选择": which layouts a market keeps. False, and nothing changed, when the user cancelled or changed
/// nothing.
bool ShowTitleModeChooser(const TPriceGlobalData& model, TTitleModes& modes, QWidget* parent);

}  // namespace quotetable
