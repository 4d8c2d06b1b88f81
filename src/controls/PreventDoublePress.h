#pragma once

class QAbstractButton;
class QWidget;

namespace controls {

/// Lets both Enter keys press a button, but only while it has the focus. By itself, Qt lets Enter press a
/// button from other fields as well, or never.
void PressByEnter(QAbstractButton& button);

/// Protects a button that orders, cancels or pays. Enter presses it as with `PressByEnter`. The second half
/// of a double click doesn't press it, nor does a click on a place where the button has just appeared: see
/// Clicks.h. Held keys press no button anyway: see dialogs/Application.h.
void PreventDoublePress(QAbstractButton& button);

/// Enables or disables a button while something is being sent. If the button has the focus, `next` gets it
/// then. By itself, Qt gives it to the button beside, which another Enter would press.
void EnableButton(QAbstractButton& button, bool isOn, QWidget& next);

}  // namespace controls
