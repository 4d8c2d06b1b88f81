#pragma once

#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// The layouts to choose from: the built-in ones, those in `own`, and those of all markets. Each name occurs
/// once; a layout in `own` comes before others of the same name.
TTitleModes CollectTitleModes(const TPriceGlobalData& model, const TTitleModes& own);

/// The question before layouts of the user are deleted.
QString DeleteModesQuestion(const QString& names);

/// Opens the window "抬头选择", in which the user chooses the layouts of a market. Returns false and changes
/// nothing if he cancels or leaves them as they are.
bool ShowTitleModeChooser(const TPriceGlobalData& model, TTitleModes& modes, QWidget* parent);

}  // namespace quotetable
