#pragma once

#include <QStringList>

class QComboBox;

namespace tradeprog {

/// New codes to choose from. What the user is typing stays as it is, with its selection.
void FillCodes(QComboBox& box, const QStringList& codes);

}  // namespace tradeprog
