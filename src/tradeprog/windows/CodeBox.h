#pragma once

#include <QStringList>

class QComboBox;

namespace tradeprog {

/// Replaces the codes that the combo box offers. The text that the user is typing stays, with its selection.
void FillCodes(QComboBox& box, const QStringList& codes);

}  // namespace tradeprog
