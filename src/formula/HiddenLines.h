#pragma once

#include <QDomElement>
#include <QStringList>

namespace formula {

/// The lines that the user hid, by their names in the formula: the titles, which the catalogue has for them,
/// change with the parameters.
QStringList HiddenLines(const QDomElement& entry);
/// After the entry was written anew. Names that its formula no longer has are left out.
void HideLines(QDomElement entry, const QStringList& names);

}  // namespace formula
