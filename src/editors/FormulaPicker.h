#pragma once

#include "formula/IndicatorEntry.h"

class QWidget;

namespace editors {

/// Lets the user choose a formula from the catalogue. If the text is empty, it becomes the formula with its
/// name in front ("MACD;"); otherwise the formula is added at its end, after a question. Refuses protected
/// formulas. Returns false if the user cancelled. `params` gets the parameters of the chosen formula.
bool InsertFormula(const QDomElement& catalogueRoot, QString& text, QWidget* parent,
                   std::vector<formula::TIndicatorParam>* params = nullptr);

}  // namespace editors
