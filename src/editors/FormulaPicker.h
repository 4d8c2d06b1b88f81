#pragma once

#include <QDomElement>
#include <QString>

class QWidget;

namespace editors {

/// Lets the user choose a formula of the catalogue. An empty text gets the formula with its name in front
/// ("MACD;"), another one gets it behind what is there, after a question. False when the user cancelled.
bool InsertFormula(const QDomElement& catalogueRoot, QString& text, QWidget* parent);

}  // namespace editors
