#pragma once

class QAbstractButton;

namespace controls {

/// For a button that orders, cancels or pays: Enter of both kinds presses it where the focus is on it, and
/// from no other field. The second half of a double click doesn't, nor a click on a place to which the button
/// has just come by itself: Clicks.h. Held keys press no button anyway: dialogs/Application.h.
void PressOnce(QAbstractButton& button);

}  // namespace controls
