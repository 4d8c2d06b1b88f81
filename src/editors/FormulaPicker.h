#pragma once

#include <QDomElement>
#include <QString>

class QWidget;

namespace editors {

/// Lets the user choose a formula from the catalogue. If the text is empty, it becomes the formula with its
/// name in front ("MACD;"); otherwise the formula is added at its end, after a question. Refuses protected
/// formulas. Returns false if the user cancelled.
bool InsertFormula(const QDomElement& catalogueRoot, QString& text, QWidget* parent);

}  // namespace editors
