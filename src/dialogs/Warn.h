#pragma once

#include <QString>

class QWidget;

namespace dialogs {

/// Tells the user what is wrong with his input, and leads him there, unless the window is gone by then.
/// `place` may be nullptr.
void Warn(const QString& text, QWidget* place);

}  // namespace dialogs
