#pragma once

class QAbstractButton;

namespace controls {

/// Protects a button that orders, cancels or pays. Both Enter keys press it, but only while it has the focus.
/// The second half of a double click doesn't press it, nor does a click on a place where the button has just
/// appeared: see Clicks.h. Held keys press no button anyway: see dialogs/Application.h.
void PreventDoublePress(QAbstractButton& button);

}  // namespace controls
