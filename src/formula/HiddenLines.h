#pragma once

#include <QDomElement>
#include <QStringList>

namespace formula {

/// Returns the lines that the user has hidden, by their names in the formula. The catalogue stores them by
/// their titles, which change with the parameters.
QStringList HiddenLines(const QDomElement& entry);
/// Hides these lines again after the entry was rewritten. Names that its formula no longer has are ignored.
void HideLines(QDomElement entry, const QStringList& names);

}  // namespace formula
