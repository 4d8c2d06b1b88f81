#pragma once

#include <QString>

class QWidget;

namespace dialogs {

/// Asks for another name for a product. Returns the name without blanks around it, or an empty text if the
/// user cancels. No menu opens this window, as the board of quote labels that needs it isn't built.
QString AskNewProductName(QWidget* parent);

}  // namespace dialogs
