#pragma once

class QAbstractButton;

namespace controls {

/// For a button that orders, cancels or pays: Enter of both kinds presses it too, and the second half of a
/// double click doesn't. Held keys press no button anyway: dialogs/Application.h.
void PressOnce(QAbstractButton& button);

}  // namespace controls
